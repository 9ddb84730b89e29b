/*
 * Shows one version of a document and lets the user edit it, change its status, upload a file or
 * act on its other versions. The loader fetches the document named in the route, and the computed
 * values read it back from the store, so what is displayed follows the store. Edits leave as
 * dispatched or saved update events, while uploads and menu choices go through the shared document
 * actions. Dates are edited as facility days and converted to the ends of those days on saving.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { relevantParticipants } from '../../../core/documents/signing';
import { lookups } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { DocumentRecord } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { DocumentDetailsInfoPageActions } from '../../../store/documents/documents';
import { statusOf } from '../../../store/documents/document-groups';
import { DocumentVM, DocumentVMSelectors } from '../../../store/documents/document-views';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { VrmFileItemComponent } from '../../../ui/files/file-item';
import { AutoSaveForm, VrmAutoSaveFields } from '../../../ui/forms/auto-save-fields';
import { facilityDate, fields, text, textarea } from '../../../ui/forms/fields';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { ExtractFileNameFromPathPipe } from '../../../ui/pipes/text-pipes';
import { VrmDateStatusBadgeComponent } from '../../../ui/states/date-status-badge';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmStateButtonComponent } from '../../../ui/states/state-button';
import type { StateOption } from '../../../ui/states/state-picker';
import { askCompletion, endOfDay } from '../completion/ask-completion';
import { DocumentAction, DocumentActions } from '../document-actions';
import { VrmDocumentParticipantChip } from './participant-chip';
import { documentPlace, listOf, VrmDocumentFrame } from '../public/document-frame';

const events = DocumentDetailsInfoPageActions;
const COLORS = { new: 'medium-dark', complete: 'success' } as const;
/**
 * Built once from the lookup table. Statuses without an entry in COLORS fall back to the warning
 * color, so a status added to the lookup still gets a color.
 */
const STATES = lookups.documentStatuses.map(({ id, name, icon }): StateOption<DocumentRecord['status']> => ({
  id,
  icon,
  label: name,
  color: id === 'new' || id === 'complete' ? COLORS[id] : 'warning',
  outlined: id === 'new',
}));

/**
 * The fields that the form edits and saves by itself. The status is left out because completing a
 * document asks further questions first.
 */
type Details = Pick<DocumentRecord, 'code' | 'name' | 'description' | 'expiresAt' | 'dueAt'>;

/** One version of a document: what it is, when it is due, who takes part, its file and its other versions. */
@Component({
  selector: 'vrm-document-details-info',
  imports: [
    ExtractFileNameFromPathPipe,
    FacilityDateTimePipe,
    LookupPipe,
    VrmAutoSaveFields,
    VrmDateStatusBadgeComponent,
    VrmDocumentFrame,
    VrmDocumentParticipantChip,
    VrmFileDropboxComponent,
    VrmFileItemComponent,
    VrmGeneralListItemComponent,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmItem,
    VrmList,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmPillComponent,
    VrmPlaceholder,
    VrmStateButtonComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './document-info.page.html',
  styleUrl: './document-info.page.css',
})
export default class VrmDocumentDetailsInfoPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly details = this.store.selectSignal(DocumentVMSelectors.selectDocumentDetails);
  /**
   * Undefined while the template shows no dropbox, hence the optional call after an upload.
   */
  private readonly dropbox = viewChild(VrmFileDropboxComponent);
  protected readonly actions = inject(DocumentActions);
  protected readonly place = documentPlace();
  protected readonly states = STATES;
  protected readonly statusOf = statusOf;
  protected readonly document = computed(() => this.details().currentDocument);
  /**
   * Works on a reversed copy, as the array in the store must not be changed in place.
   */
  protected readonly versions = computed(() => this.details().versions.toReversed());
  /**
   * Also runs before a document is there; it then passes on an undefined form configuration and an
   * empty list.
   */
  protected readonly participants = computed(() => {
    const { formConfig, participants = [] } = this.document() ?? {};
    return relevantParticipants(formConfig, participants);
  });

  protected readonly loader = loader('document', ({ params: { documentId: id } }) => {
    const file = { file: true };
    const $eager = {
      template: { ...file, libraryDocumentTemplate: file },
      participants: { facilityUser: true },
      resident: true,
      facilityUser: true,
      file: true,
      batchDocuments: true,
    };
    // The related batch documents are loaded without the document itself, which would otherwise be
    // able to turn up among its own relatives.
    return events.fetchDocument({
      id: id!,
      params: { query: { $eager, $modifyEager: { batchDocuments: { id: { $ne: id } } } } },
    });
  });

  /**
   * Calculated once when the page is created: opened on 2025-03-10, it lets dates be picked from
   * 2015-03-10 to 2035-03-10.
   */
  private readonly range = [-10, 10].map((years) => this.ft.createDate().plus({ years }).toUTC().toISO()!);
  /** The dates are days here, and saved as the ends of those days. */
  protected readonly record = computed((): Partial<Details> => {
    // There must be a document by now, so the template may read the record and the form only after
    // loading.
    const document = this.document()!;
    // A date that is not set stays null instead of turning into a day.
    const dayOf = (date: string | null) => (date ? this.ft.createDate(date).toUTC().toISO() : null);
    return { ...document, expiresAt: dayOf(document.expiresAt), dueAt: dayOf(document.dueAt) };
  });
  /**
   * Takes the id when the form is built, so its saves go to the document that it was built for. It
   * is built anew when the document in the store changes.
   */
  protected readonly form = computed((): AutoSaveForm<Details> => {
    const { id } = this.document()!;
    const [earliest, latest] = this.range;
    return {
      fields: fields<Details>({
        code: text('Class Code', { maxLength: 255, defaultValue: null, placeholder: 'e.g. LIC 601' }),
        name: textarea('Name', { required: true, maxLength: 255, lines: 1 }),
        description: textarea('Description', { maxLength: 1000, lines: 1 }),
        expiresAt: facilityDate('Expiration Date', { earliest, latest, half: true }),
        dueAt: facilityDate('Due Date', { earliest, latest, half: true }),
      }),
      save: (changes, params) => {
        // Looks for the key and not for a value, so a date that was cleared to null is converted
        // too, while a date that was not touched is not sent at all.
        const dates = (['expiresAt', 'dueAt'] as const)
          .filter((name) => name in changes)
          .map((name) => [name, endOfDay(changes[name]!, this.ft)]);
        // The converted dates are spread last, so that they replace the raw days from the form.
        // Due on March 10 is thus saved as the end of March 10 at the facility.
        return events.updateDocument({ id, changes: { ...changes, ...Object.fromEntries(dates) }, params });
      },
    };
  });

  protected mayUpdate() {
    return this.permissions.hasPermission('document.documents.update');
  }

  /**
   * Needs the feature flag on top of the right to update documents.
   */
  protected mayManageParticipants() {
    return this.mayUpdate() && this.permissions.hasFeatureFlags('documents-forms');
  }

  /**
   * Completing a document first asks for the details that belong to it, such as its expiry; any
   * other status is saved as it is.
   */
  protected async changeStatus(document: DocumentVM, status: DocumentRecord['status']) {
    const { ft, overlay } = this;
    const changes = status === 'complete' ? await askCompletion(document, { ft, overlay }) : { status };
    // No changes means that the completion was not confirmed, and the document keeps its status.
    if (changes) this.store.dispatch(events.updateDocument({ id: document.id, changes }));
  }

  protected async upload(document: DocumentVM, file: File | undefined) {
    if (!file) return;
    // Passes this page's own event in place of the default one of the shared actions, and has the
    // status asked for along with the upload.
    await this.actions.upload(document, { file, includeStatuses: true, event: events.uploadFile });
    // Runs after a cancelled upload as well, so the same file can be dropped again.
    this.dropbox()?.clearFiles();
  }

  protected fileOptions(document: DocumentVM) {
    return this.actions.menuFor(document, ['viewDetails', 'manageParticipants', 'renewDocument', 'deleteDocument']);
  }

  /**
   * Unlike the menu of the file, this one keeps the entries for renewing and deleting.
   */
  protected versionOptions(document: DocumentVM) {
    return this.actions.menuFor(document, ['viewDetails', 'manageParticipants']);
  }

  /** Whoever deletes the version that is shown goes back to the list. */
  protected choose(action: DocumentAction, document: DocumentVM) {
    // Decided before the action starts, because the current document in the store may be a
    // different one after a deletion. The same goes for the list's address below.
    const isShown = document.id === this.document()?.id;
    const list = listOf(this.place, document);
    // Deleting another version leaves the user on this page. Otherwise the list replaces the page
    // in the browser history, so that going back does not lead to a document that is gone.
    const back = () => isShown && this.router.navigateByUrl(list, { replaceUrl: true });
    return this.actions.choose(action, document, this.place.url, back);
  }
}
