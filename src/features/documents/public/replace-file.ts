import type { DocumentRecord } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { outdatedBy } from '../../../data/server/service';
import type { DocumentVM } from '../../../store/documents/document-views';
import { html } from '../../../ui/components/html';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import { mayEndSignatures } from './ended-by-file';

export const replacing = { title: 'Replace File?', goOn: 'Replace', goBack: 'Keep' };

/**
 * Stores a file in place of the one that was opened. If somebody has signed the document, or stored another file since, the
 * user decides. Resolves to true once it is stored.
 */
export async function replaceFile(
  document: DocumentVM,
  overlay: OverlayService,
  upload: (params: RequestParams) => Promise<unknown>,
): Promise<boolean> {
  return (await mayEndSignatures(document, overlay)) && store(document, overlay, upload);
}

async function store(
  { id, fileId }: Pick<DocumentRecord, 'id' | 'fileId'>,
  overlay: OverlayService,
  upload: (params: RequestParams) => Promise<unknown>,
): Promise<boolean> {
  let newer: DocumentRecord | undefined;
  let reason = '';
  const done = await upload({
    query: { $seen: { [id]: { fileId } } },
    onError: (error) => {
      [newer] = outdatedBy(error) as DocumentRecord[];
      reason = (error as Error).message;
    },
    errorMessages: { title: 'The file was not saved', skip: () => !!newer },
  });
  if (done || !newer) return !!done;
  const question = html`${reason} Do you want to replace that file with yours?`;
  return (await overlay.mayGoOn(question, replacing)) && store(newer, overlay, upload);
}
