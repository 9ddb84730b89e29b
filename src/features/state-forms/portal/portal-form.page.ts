/*
 * Lets a visitor fill in a form, complete a PDF or upload a paper for the document in the URL. The
 * loader asks the server for the visitor and the document, keptDocument picks the record from the
 * store, and `document` holds it back until both are known. Screen forms get `requests` to load
 * and save themselves. PDFs and papers go through `save`, which `finish` and the guard against
 * lost input share. The token of the link goes along with these requests.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { keepInput } from '../../../core/device/unsaved-input';
import { hasScreenForm } from '../../../core/documents/digital-forms';
import type { DocumentRecord } from '../../../data/entities/records';
import { DocumentsPortalFormShellPageActions } from '../../../store/documents/documents';
import type { DocumentVM } from '../../../store/documents/document-views';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { PdfViewerComponent } from '../../../ui/files/pdf/pdf-viewer';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { replaceFile } from '../../documents/public/replace-file';
import type { FormRequests } from '../form-editor';
import type { Surroundings } from '../forms/shared-fields';
import { keptDocument } from '../kept-document';
import { VrmStateForm } from '../state-form';
import { VrmLinkExpired } from './link-expired';
import { portalLoader } from './portal-loader';
import { accepted, closedReason, mayReplace, uploadQuery } from './upload';

const events = DocumentsPortalFormShellPageActions;
const overview = '/documents-portal/overview';

/** A document that a visitor fills in and signs: a form, a PDF with fields, or a paper to upload. */
@Component({
  selector: 'vrm-documents-portal-form-shell',
  imports: [
    PdfViewerComponent,
    VrmCalloutComponent,
    VrmFileDropboxComponent,
    VrmLinkExpired,
    VrmLoadState,
    VrmPage,
    VrmStateForm,
  ],
  host: { class: 'ion-page' },
  templateUrl: './portal-form.page.html',
  styleUrl: './portal-form.page.css',
})
export default class PortalFormPage {
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly send = sender({ ofForm: true });
  /**
   * `finish`, `saveNow` and `hasFile` take a viewer in here to mean that the visitor fills in a
   * PDF, rather than uploads a paper.
   */
  protected readonly pdf = signal<PdfViewerComponent | undefined>(undefined);
  protected readonly file = signal<File | undefined>(undefined);
  protected readonly isSaving = signal(false);
  /**
   * The save that is running, if there is one; `save` hands it to later callers and `keepInput`
   * can wait for it.
   */
  private saving?: Promise<boolean>;
  protected readonly accepted = accepted;
  protected readonly closedReason = closedReason;

  /**
   * The loader's own query is spread in, not replaced, since it holds the access token.
   */
  protected readonly portal = portalLoader('document', ({ query, ...params }, id) =>
    events.fetchDocument({ id, params: { ...params, query: { ...query, $actions: [{ resolveFormData: true }] } } }),
  );
  private readonly current = keptDocument();
  /** Only once the visitor is known: some answers are not theirs to give. */
  protected readonly document = computed(() => {
    const document = this.current();
    return document?.initialFormData && document.participants.some(({ isUser }) => isUser) ? document : undefined;
  });
  /**
   * The token has to be added by hand, as a new URL tree starts without the current query and the
   * overview's guard turns away a visitor without one.
   */
  protected readonly back = computed(() =>
    this.router.createUrlTree([overview], { queryParams: { token: this.portal.token() } }),
  );
  /**
   * Type and state are null as long as there is no document, or if it has no facility. The
   * permissions stay off for whoever opens the link.
   */
  protected readonly around = computed((): Surroundings => {
    const { type = null, state = null } = this.document()?.facility ?? {};
    return {
      me: null,
      mayRecordForOthers: false,
      mayShareWithAgencies: false,
      maySeeNumbers: false,
      facilityType: type,
      facilityState: state,
      deathReportAddress: null,
    };
  });
  /**
   * In `update` the token is written after the query that was passed in, so it wins over an
   * accessToken in there.
   */
  protected readonly requests: FormRequests = {
    fetch: (id, params) => {
      const query = { accessToken: this.portal.token(), $actions: [{ resolveFormData: true }] };
      return events.fetchDocument({ id, params: { ...params, query } });
    },
    update: (id, changes, params) => {
      const query = { ...params.query, accessToken: this.portal.token() };
      return events.updateDocumentForm({ id, changes, params: { ...params, query } });
    },
  };

  constructor() {
    // `name` and `save` read the document with `!`, so they rely on one being loaded whenever
    // `hasFile` is true.
    keepInput(() => this.hasFile(), {
      name: () => this.document()!.displayName,
      save: () => this.save(this.document()!),
      finish: () => this.saving,
    });
  }

  /**
   * A screen form comes first. Otherwise the uploaded file outranks the template: a Word file on a
   * document with a PDF template gives 'upload', not 'pdf'.
   */
  protected kindOf({ formConfig, file, templateFile }: DocumentVM) {
    if (hasScreenForm(formConfig)) return 'form';
    return (file ?? templateFile)?.contentType === 'application/pdf' ? 'pdf' : 'upload';
  }

  /**
   * Whether a PDF is open is noted before the wait, since the viewer may change meanwhile. After a
   * paper was uploaded the page closes a second later; a filled-in PDF stays open.
   */
  protected async finish(document: DocumentVM) {
    const isFilledIn = !!this.pdf();
    if ((await this.save(document)) && !isFilledIn) this.leaveAfter(1000);
  }

  /** Leaves time to see that it worked. */
  protected leaveAfter(milliseconds: number) {
    // Taken now and asked when the time is up, so that a visitor who has moved on by then is not
    // pulled back to the overview.
    const isHere = this.overlay.here();
    setTimeout(() => void (isHere() && this.router.navigateByUrl(this.back())), milliseconds);
  }

  /** The uploaded paper, or the PDF with what was filled in. Resolves to true once the server has it. */
  private save(document: DocumentVM) {
    // A second call during a save gets the promise of the first, so the file is not sent twice. It
    // is cleared on success and on failure, or no later save could start.
    return (this.saving ??= this.saveNow(document).finally(() => (this.saving = undefined)));
  }

  private async saveNow(document: DocumentVM) {
    this.isSaving.set(true);
    try {
      const filled = await this.pdf()?.save();
      const file = filled ? new File([filled], 'document-file.pdf', { type: filled.type }) : this.file();
      // A filled-in PDF is sent without a question, whereas a paper asks before it replaces a
      // file. Without a file, or after a no, the result is false and `finally` still ends the
      // saving state.
      if (!file || !(filled || (await mayReplace(document, this.overlay)))) return false;
      const { id, status } = document;
      // A paper moves the document to 'review'. A filled-in PDF moves it from 'new' to 'data';
      // with another status, such as 'review', `next` is undefined and no status is sent.
      const next: DocumentRecord['status'] | undefined = !filled ? 'review' : status === 'new' ? 'data' : undefined;
      const query = await uploadQuery(this.portal.token(), document, file);
      const changes = next ? { status: next } : {};
      const done = await replaceFile(document, this.overlay, (more) =>
        this.send((params) => events.uploadDocumentFile({ id, changes, params }), {
          ...more,
          query: { ...more.query, ...query },
          loading: filled ? 'Saving file...' : 'Uploading file...',
          toast: filled ? 'File saved successfully!' : 'File uploaded successfully!',
        }),
      );
      // Forgotten only after success: a paper that failed to upload stays chosen, can be sent
      // again and still counts as unsaved input.
      if (done) this.file.set(undefined);
      return done;
    } finally {
      this.isSaving.set(false);
    }
  }

  private hasFile() {
    return !!this.file() || !!this.pdf()?.hasChanged;
  }
}
