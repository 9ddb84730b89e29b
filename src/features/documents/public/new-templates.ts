import { loader } from '../../../data/loading/loader';
import { DocumentParticipantManagerPageActions } from '../../../store/documents/documents';
import type { DocumentVM } from '../../../store/documents/document-views';

const isMissing = ({ documentTemplateId, template, libraryDocumentTemplate }: DocumentVM) =>
  !!documentTemplateId && (!template || (!!template.libraryDocumentTemplateId && !libraryDocumentTemplate));

/**
 * Loads the templates of documents that have just been created, here or by a colleague: they arrive alone. Without their
 * templates, nobody knows who has to sign them. Use it for a field of a page or a modal with documents.
 */
export const newTemplates = (documents: () => readonly DocumentVM[]) =>
  loader('document templates', () => {
    const ids = [...new Set(documents().flatMap((one) => (isMissing(one) ? one.documentTemplateId! : [])))].sort();
    const query = { id: { $in: ids }, $eager: { libraryDocumentTemplate: { file: true }, file: true } };
    return ids.length ? DocumentParticipantManagerPageActions.loadDocumentTemplates({ params: { query } }) : [];
  });
