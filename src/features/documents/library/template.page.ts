/*
 * Shows one document template, found by the `documentTemplateId` of the route, with its facts, its
 * blank file and the documents made from it. The loader asks the server for the template and its
 * relations, while the displayed records are read from the store through computed signals and so
 * follow later changes there. Editing and deleting go through `TemplateActions`, an upload through
 * `send`, and the removal of a file is dispatched after a confirmation. Some of the signals and
 * methods take the template for granted, so they must not be used before it is in the store.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { lookupValue } from '../../../core/lookups/lookups';
import { entitySelectors } from '../../../data/entities/slice';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import {
  DocumentTemplateDetailsPageActions,
  DocumentTemplatesSelectors,
} from '../../../store/documents/document-templates';
import { DocumentVMSelectors } from '../../../store/documents/document-views';
import { PermissionService } from '../../../store/session/permission.service';
import { selectByParam } from '../../../store/shared/route-selectors';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { VrmFileItemComponent } from '../../../ui/files/file-item';
import { sender } from '../../../ui/forms/send';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmVirtualRows } from '../../../ui/lists/virtual-rows';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { ExtractFileNameFromPathPipe } from '../../../ui/pipes/text-pipes';
import { VrmDocumentRow } from '../row/document-row';
import { TemplateActions } from './template-actions';

const events = DocumentTemplateDetailsPageActions;

/** A template: for whom it is, how often it is renewed, its blank file, and the documents made from it. */
@Component({
  selector: 'vrm-document-template-details-page',
  imports: [
    ExtractFileNameFromPathPipe,
    FacilityDateTimePipe,
    VrmDocumentRow,
    VrmFileDropboxComponent,
    VrmFileItemComponent,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmPage,
    VrmPlaceholder,
    VrmVirtualRows,
  ],
  host: { class: 'ion-page' },
  templateUrl: './template.page.html',
  styles: `
    vrm-file-dropbox {
      margin: 0 var(--vrm-4) var(--vrm-4);
    }
    .none {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
  `,
})
export default class VrmDocumentTemplateDetailsPage {
  private readonly actions = inject(TemplateActions);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly viewer = inject(ImageViewerService);
  private readonly id = pageParam('documentTemplateId');
  /**
   * Holds the documents of other templates too; `documents` narrows them down by `id`.
   */
  private readonly all = this.store.selectSignal(DocumentVMSelectors.selectDocumentVMs);
  private readonly library = this.store.selectSignal(entitySelectors('libraryDocumentTemplates').selectEntities);
  private readonly files = this.store.selectSignal(entitySelectors('files').selectEntities);

  protected readonly documentName = documentName;
  protected readonly template = this.store.selectSignal(
    selectByParam(DocumentTemplatesSelectors.selectEntities, 'documentTemplateId'),
  );
  protected readonly loader = loader('document template', ({ params: { documentTemplateId: id } }) => {
    // `resident` and `facilityUser` are needed by the filter in `documents`: a person without a
    // loaded status counts as active there, so people who have left would show up. The library
    // template comes with its file because `fileId` falls back to it.
    const $eager = {
      libraryDocumentTemplate: { file: true },
      // without its participants, a signed form would look open
      documents: { resident: true, facilityUser: true, file: true, participants: true },
      packetTemplates: { packet: true },
      file: true,
    };
    return events.fetchDocumentTemplate({ id: id!, params: { query: { $eager } } });
  });
  /** Those of people who are here. */
  protected readonly documents = computed(() =>
    this.all().filter(
      ({ documentTemplateId, resident, facilityUser }) =>
        documentTemplateId === this.id() &&
        (resident?.statusId ?? 'active') === 'active' &&
        (facilityUser?.employmentStatus ?? 'active') === 'active',
    ),
  );
  protected readonly url = computed(() => ['/documents/library', this.id(), 'documents']);
  /**
   * Kept apart from `template`, because a file that comes from here can be viewed but not removed.
   */
  protected readonly origin = computed(() => this.library()[this.template()?.libraryDocumentTemplateId ?? '']);
  /** The template's own file, else that of the library. */
  protected readonly fileId = computed(() => this.template()?.fileId ?? this.origin()?.fileId);
  /**
   * Follows whichever id `fileId` settles on. Once the template in the store loses its own file,
   * the library's file takes its place without further code.
   */
  protected readonly file = computed(() => this.files()[this.fileId() ?? '']);

  /**
   * Destructures the template without a check, so reading this before the template is in the store
   * throws.
   */
  protected readonly facts = computed(() => {
    const { type, scope, requirement, residentStage, schedule } = this.template()!;
    // The stage applies to residents alone: scope 'res' gives seven rows, another scope six. A
    // template may have no schedule, hence the optional access; only the anchor then gets a text
    // of its own, 'N/A'.
    return [
      { label: 'Document Type', text: lookupValue('documentTypes', type) },
      { label: 'Intended For', text: lookupValue('documentScopes', scope) },
      { label: 'Required For', text: lookupValue('documentRequirements', requirement) },
      ...(scope === 'res' ? [{ label: 'Stage', text: lookupValue('residentStages', residentStage) }] : []),
      { label: 'Renewal Schedule', text: lookupValue('documentRenewalIntervals', schedule?.renewalInterval) },
      { label: 'Due Date Schedule', text: lookupValue('documentDeadlineIntervals', schedule?.deadlineInterval) },
      { label: 'Based On', text: lookupValue('documentScheduleAnchors', schedule?.anchor) ?? 'N/A' },
    ];
  });
  protected readonly level = computed(() => lookupValue('documentLevels', this.template()?.scope));

  protected readonly menu = computed((): MenuOption<'edit' | 'delete'>[] => [
    { id: 'edit', label: 'Edit Document Template', icon: 'pencil', permission: 'document.documents.update' },
    {
      id: 'delete',
      label: 'Delete Document Template',
      icon: 'delete',
      danger: true,
      permission: 'document.documents.delete',
      // it could not be installed again
      hide: !!this.template()?.libraryDocumentTemplateId,
    },
  ]);
  /**
   * With a `fileId` of its own, the template offers removal as an enabled, dangerous choice. With
   * only the library's file, viewing still works, but removal is disabled and the description says
   * why.
   */
  protected readonly fileMenu = computed((): MenuOption<'view' | 'remove'>[] => {
    // Asks the template itself and not `this.fileId()`, which is also set when the file is the
    // library's.
    const isOwn = !!this.template()?.fileId;
    const description = isOwn ? undefined : "This file is set from the community library and can't be removed.";
    return [
      { id: 'view', label: 'View Template File', icon: 'file-eye' },
      {
        id: 'remove',
        label: 'Remove Template File',
        description,
        disabled: !isOwn,
        icon: 'file-remove-outline',
        danger: isOwn,
        permission: 'document.documents.update',
      },
    ];
  });

  /**
   * The same permission guards 'edit' in `menu` and 'remove' in `fileMenu`; change them together,
   * or a user could replace a file but not remove it.
   */
  protected mayUpdate() {
    return this.permissions.hasPermission('document.documents.update');
  }

  /**
   * Expects a loaded template. Deleting passes a redirect along, since this page has nothing left
   * to show once its template is gone.
   */
  protected choose(choice: 'edit' | 'delete') {
    const template = this.template()!;
    return choice === 'edit'
      ? this.actions.edit({ template, scope: template.scope })
      : this.actions.delete(template, events.deleteDocumentTemplate, { redirect: '/documents/library' });
  }

  protected chooseForFile(choice: 'view' | 'remove') {
    return choice === 'view' ? this.viewFile() : this.removeFile();
  }

  /**
   * Without a file there is nothing to send, so the method ends before it builds an action.
   */
  protected async upload(file: File | undefined) {
    if (!file) return;
    await this.send((params) => events.uploadFile({ id: this.id()!, file, params }));
  }

  /**
   * Opens the template's own file or the library's, as `fileId` decides. Call it only when one of
   * them exists.
   */
  protected viewFile() {
    return this.viewer.openFileWithId(this.fileId()!);
  }

  private async removeFile() {
    // Both ids are read before the dialog opens, so the action names the file the user was asked
    // about, even if the store changes while the dialog waits. This `fileId` is the template's
    // own, never the library's.
    const { id, fileId } = this.template()!;
    const message = 'The file associated with this template will be deleted.';
    // The id is tested first: a template without its own file neither opens the dialog nor
    // dispatches anything.
    if (fileId && (await this.overlay.confirm(message, { title: 'Remove template file?', danger: true })))
      this.store.dispatch(events.removeFile({ id, fileId }));
  }
}
