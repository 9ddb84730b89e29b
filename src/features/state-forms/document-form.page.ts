/*
 * Shows the form of one document to staff. The loader fetches the document, and once
 * `initialFormData` is there the template hands it to the form, together with `requests` for
 * fetching and saving and `around` for what the forms must know of user and facility. The
 * constructor watches the number of signatures and loads again when it changes.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { hasScreenForm } from '../../core/documents/digital-forms';
import { loader } from '../../data/loading/loader';
import { DocumentDetailsFormPageActions, DocumentDetailsInfoPageActions } from '../../store/documents/documents';
import type { DocumentVM } from '../../store/documents/document-views';
import { CurrentFacility } from '../../store/session/current-facility';
import { PermissionService } from '../../store/session/permission.service';
import { VrmLoadState } from '../../ui/components/load-state';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { documentPlace, VrmDocumentFrame } from '../documents/public/document-frame';
import { manageParticipants } from '../documents/public/manage-participants';
import type { FormRequests } from './form-editor';
import { keptDocument } from './kept-document';
import type { Surroundings } from './forms/shared-fields';
import { VrmStateForm } from './state-form';

/**
 * Used by the loader and by `requests.fetch`, so a document that the form fetches again comes with
 * the same relations as at first.
 */
const query = {
  $eager: {
    resident: true,
    template: { libraryDocumentTemplate: true },
    participants: { facilityUser: true },
  },
  $actions: [{ resolveFormData: true }],
};

/** The form of a document, for staff. */
@Component({
  selector: 'vrm-document-form-page',
  imports: [VrmDocumentFrame, VrmLoadState, VrmPlaceholder, VrmStateForm],
  host: { class: 'ion-page' },
  template: `
    <vrm-document-frame current="Form" fill [document]="document()" [place]="place">
      <!-- of an open form that was deleted, the form itself says so -->
      @if (!isLoaded() || !loader.isMissing()) {
        <vrm-load-state [hasRecords]="isLoaded()" [loader]="loader" />
      }
      @if (isLoaded()) {
        @for (shown of [document()!]; track shown.id) {
          @if (hasForm(shown.formConfig)) {
            <vrm-state-form
              [around]="around"
              [canInvite]="mayUpdate()"
              [document]="shown"
              [readOnly]="!mayUpdate() && !isInvited(shown)"
              [requests]="requests"
              (invited)="invite(shown)"
            />
          } @else {
            <div class="column">
              <vrm-placeholder icon="file-document-outline" title="This document has no form" />
            </div>
          }
        }
      } @else if (loader.state() === 'ready') {
        <div class="column">
          <vrm-placeholder icon="delete" title="This document was deleted or belongs to another facility" />
        </div>
      }
    </vrm-document-frame>
  `,
})
export default class VrmDocumentFormPage {
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  protected readonly place = documentPlace();
  protected readonly document = keptDocument();
  /** Before that, a form would start without what is known already. */
  protected readonly isLoaded = computed(() => !!this.document()?.initialFormData);

  protected readonly loader = loader('form', ({ params: { documentId: id } }) =>
    DocumentDetailsInfoPageActions.fetchDocument({ id: id!, params: { query } }),
  );
  /**
   * In `fetch`, `query` comes last and replaces one from the caller. `update` passes the caller's
   * parameters on unchanged, because the editor sends `$seen` and `$actions` in their query.
   */
  protected readonly requests: FormRequests = {
    fetch: (id, params) => DocumentDetailsInfoPageActions.fetchDocument({ id, params: { ...params, query } }),
    update: (id, changes, params) => DocumentDetailsFormPageActions.updateDocumentForm({ id, changes, params }),
  };
  /**
   * Read once when the page is created: permissions or settings that change later don't reach a
   * form that is already open.
   */
  protected readonly around = surroundings();

  constructor() {
    // Undefined until the form is loaded, so that the first count is only remembered and not taken
    // for a new signature.
    const signedCount = computed(() => (this.isLoaded() ? this.document()?.signedCount : undefined));
    let known: number | undefined;
    // live events tell that somebody has signed, without the image
    effect(() => {
      const count = signedCount();
      // The counts undefined, 1, 1, 2 lead to a single refresh, at 2. Without `untracked`, signals
      // read while refreshing would become dependencies of this effect and could run it again.
      if (known !== undefined && count !== undefined && count !== known) untracked(() => this.loader.refresh());
      // Set on each run, also to undefined: if the document goes away and comes back, counting
      // starts afresh.
      known = count;
    });
  }

  protected readonly hasForm = hasScreenForm;

  protected mayUpdate() {
    return this.permissions.hasPermission('document.documents.update');
  }

  /**
   * Somebody who takes part may fill in the form without the permission to update documents. The
   * form is read-only only if both are missing.
   */
  protected isInvited({ participants }: DocumentVM) {
    return participants.some(({ isUser }) => isUser);
  }

  protected invite(document: DocumentVM) {
    return manageParticipants(this.overlay, [document]);
  }
}

/**
 * Injects its services, so it has to be called in an injection context, such as the field
 * initializer above.
 */
function surroundings(): Surroundings {
  const { me, record, settings } = inject(CurrentFacility);
  const permissions = inject(PermissionService);
  // Sharing with agencies takes two permissions at once. An empty report address becomes null like
  // a missing one, so the forms have one case to check.
  return {
    me: me(),
    mayRecordForOthers: permissions.hasPermission('facilityUser.general.overrideRecordedBy'),
    mayShareWithAgencies:
      permissions.hasPermission('document.settings.shareWithAgencies') &&
      permissions.hasPermission('document.documents.update'),
    maySeeNumbers: permissions.hasPermission('resident.residents.viewPrivate'),
    facilityType: record()?.type ?? null,
    facilityState: record()?.state ?? null,
    deathReportAddress: settings()['general.communication.deathReportSubmissionEmail']?.value || null,
  };
}
