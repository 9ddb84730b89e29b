/*
 * Offers the menu of actions for a document and carries out the one that is chosen, for whichever
 * page lists it. An action first asks what it needs to know, stops without a change if the user
 * backs out, and then sends an event to the store. Uploading and saving a filled-in PDF share the
 * upload event but ask different questions. Actions that end with a navigation note where the user
 * is at the start, and skip it if the user has left by then.
 */
import { inject, Injectable, Injector, runInInjectionContext } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import type { DocumentRecord } from '../../data/entities/records';
import { FileService } from '../../data/files/file.service';
import { ShareIconService } from '../../data/files/share-icon.service';
import { DocumentActionMenuActions, DocumentDetailsInfoPageActions } from '../../store/documents/documents';
import type { DocumentVM } from '../../store/documents/document-views';
import { PermissionService } from '../../store/session/permission.service';
import { html } from '../../ui/components/html';
import { sender } from '../../ui/forms/send';
import type { MenuOption } from '../../ui/lists/menu-button';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { askCompletion } from './completion/ask-completion';
import { manageParticipants } from './public/manage-participants';
import { replaceFile, replacing } from './public/replace-file';
import { endedByFile, mayEndSignatures } from './public/ended-by-file';

/**
 * An id added here needs an entry in menuFor to be visible and a case in choose to have an effect.
 */
export type DocumentAction =
  | 'viewDetails'
  | 'uploadFile'
  | 'viewFile'
  | 'removeFile'
  | 'downloadFile'
  | 'manageParticipants'
  | 'renewDocument'
  | 'printDocument'
  | 'viewTemplateFile'
  | 'deleteDocument';

/** Where the pages of single documents stand: `['/residents', id, 'documents']`. */
export type DocumentsUrl = readonly unknown[];

interface Upload {
  file?: File;
  /** Asks for the status, too. Without it, the file completes the document. */
  includeStatuses?: boolean;
  /**
   * Lets the caller decide which of the two upload events reaches the store; without it, the one
   * of the action menu is sent.
   */
  event?: typeof DocumentActionMenuActions.uploadFile | typeof DocumentDetailsInfoPageActions.uploadFile;
}

/** A PDF that was filled in, and what sends it: the same for every attempt while the PDF is open. */
type Filled = [file: Blob, send: ReturnType<typeof sender>];

const events = DocumentActionMenuActions;
const update = 'document.documents.update';

/** All that can be done with a document, wherever it is listed. */
@Injectable({ providedIn: 'root' })
export class DocumentActions {
  private readonly canPrint = inject(ShareIconService).canPrint;
  private readonly files = inject(FileService);
  private readonly ft = inject(FacilityTimeService);
  /**
   * Kept for showFile, which creates a sender long after construction, when there is no injection
   * context by itself.
   */
  private readonly injector = inject(Injector);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly send = sender();

  /**
   * Drops only the excluded entries. Whether an entry is hidden, needs a permission or depends on
   * a feature flag is stated on the option and left to the menu that receives it.
   */
  menuFor({ fileId, file, documentTemplateFileId, isLocked }: DocumentVM, exclude: readonly DocumentAction[] = []) {
    const options: readonly MenuOption<DocumentAction>[] = [
      { id: 'viewDetails', label: 'View Details', icon: 'information-outline' },
      { id: 'uploadFile', label: 'Upload File', icon: 'file-upload-outline', hide: !!fileId, permission: update },
      { id: 'viewFile', label: 'View File', icon: 'file-eye', hide: !fileId },
      {
        id: 'removeFile',
        label: 'Remove File',
        icon: 'file-remove-outline',
        danger: true,
        hide: !fileId || isLocked,
        permission: update,
      },
      { id: 'downloadFile', label: 'Download File', icon: 'download', hide: !fileId },
      {
        id: 'manageParticipants',
        label: 'Manage Participants',
        icon: 'account-multiple-plus',
        permission: update,
        featureFlag: 'documents-forms',
      },
      { id: 'renewDocument', label: 'Renew Document', icon: 'file-document-plus-outline', permission: update },
      {
        id: 'printDocument',
        label: 'Print Document',
        icon: 'printer-outline',
        hide: !this.canPrint || file?.contentType !== 'application/pdf',
      },
      {
        id: 'viewTemplateFile',
        label: 'View Blank Template File',
        icon: 'file-eye-outline',
        hide: !documentTemplateFileId,
      },
      {
        id: 'deleteDocument',
        label: 'Delete Document',
        icon: 'delete',
        danger: true,
        permission: 'document.documents.delete',
      },
    ];
    return options.filter(({ id }) => !exclude.includes(id));
  }

  /** `deleted` runs when the document is gone, if the user is still there. */
  async choose(action: DocumentAction, document: DocumentVM, url: DocumentsUrl, deleted?: () => unknown) {
    const { fileId } = document;
    switch (action) {
      case 'viewDetails':
        return this.open(document, url);
      case 'uploadFile':
        return this.upload(document);
      case 'viewFile':
        return this.viewFile(document);
      case 'viewTemplateFile':
        return this.viewTemplateFile(document);
      case 'removeFile':
        return this.removeFile(document);
      case 'downloadFile':
        // The other file actions handle their outcome in methods of their own; a failed download
        // is reported here, so the promise does not reject because of it.
        return this.files.download(fileId).catch((error) => this.fileFailed(error));
      case 'printDocument':
        return this.print(document);
      case 'manageParticipants':
        return this.manageParticipants([document]);
      case 'renewDocument':
        return this.renew(document, url);
      case 'deleteDocument':
        return this.delete(document, deleted);
    }
  }

  /**
   * The id is appended to the given base, so ['/residents', 7, 'documents'] and document d1 lead
   * to /residents/7/documents/d1.
   */
  open({ id }: Pick<DocumentRecord, 'id'>, url: DocumentsUrl, replaceUrl = false) {
    return this.router.navigate([...url, id], { replaceUrl });
  }

  /** Adds a file, which completes the document unless the user says otherwise. True once it is stored. */
  async upload(document: DocumentVM, { file, includeStatuses, event = events.uploadFile }: Upload = {}) {
    // A file that was dropped on a page is used directly; from a menu, the user picks one first.
    const chosen = file ?? (await this.pickFile());
    if (!chosen) return false;
    const { overlay, ft } = this;
    // Comes before the completion questions, so that nobody answers them for an upload that is
    // then called off because of the signatures.
    if (!(await mayEndSignatures(document, overlay))) return false;
    const changes = await askCompletion(document, { overlay, ft, includeStatuses });
    if (!changes) return false;
    // The sender supplies the params for the event. Its result is turned into a boolean, so that
    // callers learn whether the file was stored and not what the reply was.
    return !!(await this.send((params) => event({ id: document.id, changes, file: chosen, params }), {
      loading: 'Uploading file...',
    }));
  }

  /** The document's own file. What is filled in there takes its place. */
  viewFile(document: DocumentVM) {
    // The viewer hands back the filled-in PDF together with its sender, and both go on to
    // saveFilledIn.
    return this.showFile(document.fileId, document, (...filled) => this.saveFilledIn(document, ...filled));
  }

  manageParticipants(documents: readonly DocumentVM[]) {
    return manageParticipants(this.overlay, documents);
  }

  private viewTemplateFile(document: DocumentVM) {
    const question =
      'This document already has a file. Do you want to replace it with the form that you have filled in?';
    // The blank form opens even if the document has a file. The question comes when the result is
    // saved, and just when there is a file to replace; a refusal gives false, and nothing is sent.
    return this.showFile(
      document.documentTemplateFileId,
      document,
      async (...filled) =>
        (!document.fileId || (await this.overlay.mayGoOn(question, replacing))) &&
        this.saveFilledIn(document, ...filled),
    );
  }

  private showFile(fileId: string | null, { isLocked }: DocumentVM, store: (...filled: Filled) => Promise<boolean>) {
    // One sender for as long as the viewer is open: a second attempt after a failure uses the same
    // one, which is why it is not created inside save.
    const send = runInInjectionContext(this.injector, () => sender({ ofForm: true }));
    const save = (filled: Blob) => store(filled, send);
    const load = () => import('../../ui/files/file-viewer.modal');
    // A locked document can still be viewed, but not saved, whatever the user's permissions are.
    const maySave = !isLocked && this.permissions.hasPermission(update);
    // Spreading false adds nothing, so without the right to save the viewer gets no save function
    // at all.
    return this.overlay.showModal(load, { fileId, ...(maySave && { save }) }, { size: 'xl' });
  }

  private saveFilledIn(document: DocumentVM, ...[filled, send]: Filled) {
    const { id, status } = document;
    const file = new File([filled], 'document-file.pdf', { type: filled.type });
    // A new document moves on to the data status with its first saved form. In any other status,
    // no status is sent from here.
    const changes: Partial<DocumentRecord> = status === 'new' ? { status: 'data' } : {};
    // The options from replaceFile are spread first, so the loading text given here wins over one
    // of theirs.
    return replaceFile(document, this.overlay, (more) =>
      send((params) => events.uploadFile({ id, changes, file, params }), { ...more, loading: 'Saving file...' }),
    );
  }

  private async pickFile() {
    const load = () => import('../../ui/files/file-dropbox.modal');
    const inputs = { accept: '.pdf, image, word, excel, powerpoint', hideDropboxOnDrop: true, showCameraButton: true };
    // Undefined if the dialog is closed without a file. Of several files, the first one counts.
    return (await this.overlay.showModal<readonly File[]>(load, inputs))?.[0];
  }

  private async removeFile(document: DocumentVM) {
    const { id, fileId } = document;
    // The first part may be empty, in which case trim removes the space that would lead the
    // message.
    const message = `${endedByFile(document)} The file will be permanently deleted. Do you want to proceed?`.trim();
    // Without a file there is nothing to ask or to remove. The file's id is sent along with the
    // document's, so the event names the very file that the user was asked about.
    if (fileId && (await this.overlay.mayGoOn(message, { title: 'Delete file?', goOn: 'Delete', goBack: 'Keep' })))
      this.store.dispatch(events.removeFile({ id, fileId }));
  }

  private async print({ fileId }: DocumentVM) {
    const end = this.overlay.busy('Loading PDF...');
    try {
      // The address and the PDF code are fetched at the same time, as neither depends on the
      // other.
      const [url, { PdfFile }] = await Promise.all([this.files.getUrl(fileId), import('../../ui/files/pdf/pdf-file')]);
      const pdf = await PdfFile.open(url!);
      // Takes the loading notice away before the print dialog opens. The call in the finally block
      // covers failures before this point, so after a success end runs twice.
      end();
      await pdf.print();
      await pdf.close();
    } catch (error) {
      logger.error('Failed to load pdf viewer', { error });
      await this.fileFailed(error);
    } finally {
      end();
    }
  }

  private fileFailed(error: unknown) {
    return this.overlay.showErrorMessage(error, { title: 'The file could not be loaded' });
  }

  private async renew({ id, formData, isCurrentVersion }: DocumentVM, url: DocumentsUrl) {
    // Noted before the first question, since the user may move to another page while the request
    // is running.
    const isHere = this.overlay.here();
    const hasAnswers = !!formData && Object.keys(formData).length > 0;
    const question = 'Do you want to copy the form data to the new document?';
    // Three outcomes: true copies the answers, false renews without them, and undefined means that
    // the question was dismissed. An empty form gives false without asking.
    const copyFormData = hasAnswers && (await this.overlay.ask(question, 'Copy Form Data?'));
    // Compares with undefined, because a plain falsy check would also stop a renewal without
    // copied data.
    if (copyFormData === undefined) return;
    // a colleague may have renewed it in the meantime
    const query = { $actions: [{ renewDocument: { copyFormData } }], $seen: { [id]: { isCurrentVersion } } };
    const done = await this.send((params) => events.renewDocument({ id, changes: {}, params }), {
      query,
      loading: 'Renewing document...',
      errorMessages: { title: 'The document was not renewed' },
    });
    // Opens the document from the reply and replaces the current history entry, so going back does
    // not return to the version that was just renewed.
    if (done && isHere()) await this.open(done.reply as DocumentRecord, url, true);
  }

  private async delete({ id, displayName }: DocumentVM, deleted?: () => unknown) {
    const isHere = this.overlay.here();
    // The name is put in through the html tag instead of being joined to a string, as it is text
    // that belongs inside markup.
    const message = html`<b>${displayName}</b> will be deleted permanently`;
    if (!(await this.overlay.confirm(message, { title: 'Delete document?', danger: true }))) return;
    const done = await this.send((params) => events.deleteDocument({ id, params }), {
      loading: 'Deleting document...',
    });
    // The callback waits for a completed deletion. After a failure, or once the user has gone
    // elsewhere, it does not run, so it cannot pull anybody away from another page.
    if (done && isHere()) await deleted?.();
  }
}
