/*
 * Lists the documents of the person in the URL, grouped by status, and creates new ones for them.
 * The loader requests documents and templates into the store; from there, computed signals pick
 * the owner's documents, reduce them to the latest versions, then sort and group them for the
 * list. Creating takes the other direction: a menu option leads to create, which may first ask for
 * a template, sends the request and opens the document from the reply. The owner from the URL ties
 * both together, as the query's filter and as the new document's subject.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { sortByCodeThenName } from '../../../core/helpers/sorting';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { DocumentRecord } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { DocumentTrackingPageActions } from '../../../store/documents/documents';
import { groupDocumentsByStatus, latestDocumentVersions } from '../../../store/documents/document-groups';
import { DocumentVMSelectors, subjectField } from '../../../store/documents/document-views';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { sender } from '../../../ui/forms/send';
import { VrmGroupedListComponent, VrmGroupItem } from '../../../ui/lists/grouped-list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { DocumentActions } from '../document-actions';
import { newTemplates } from '../public/new-templates';
import { VrmDocumentRow } from '../row/document-row';
import { lookAhead } from '../public/look-ahead';
import { documentOwner, ownerInUrl, VrmPersonDocumentsFrame } from './person-frame';

const events = DocumentTrackingPageActions;
/**
 * The placeholder in the template spells out the same permission, since Angular templates can't
 * read constants of the module. Change both together.
 */
const permission = 'document.documents.create';

/** All documents of a resident or a member of staff, by urgency. */
@Component({
  selector: 'vrm-document-tracking-page',
  imports: [
    VrmDocumentRow,
    VrmGroupedListComponent,
    VrmGroupItem,
    VrmMenuButtonComponent,
    VrmPersonDocumentsFrame,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-person-documents-frame current="Tracking">
      <vrm-grouped-list
        searchPlaceholder="Search Document Name or Code"
        [loader]="loader"
        [searchFields]="['code', 'name']"
      >
        <ng-template #header let-group>{{ group.name }}</ng-template>
        <vrm-document-row *vrmGroupItem="let document of groups()" [document]="document" [url]="owner().url" />
        <vrm-placeholder
          icon="file-document-outline"
          permission="document.documents.create"
          title="This person has no documents... yet!"
        >
          Tap the + button to create one. Verimo creates documents automatically from templates in your facility's
          Document Library whose "Auto-create For" says so.
        </vrm-placeholder>
      </vrm-grouped-list>
      <vrm-menu-button
        page-floating
        icon="plus"
        label="Add document"
        [floating]="true"
        [options]="additions"
        (optionSelected)="create($event)"
      />
    </vrm-person-documents-frame>
  `,
})
export default class VrmDocumentTrackingPage {
  private readonly actions = inject(DocumentActions);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly weeks = lookAhead();
  private readonly all = this.store.selectSignal(DocumentVMSelectors.selectDocumentVMs);
  protected readonly owner = ownerInUrl();
  /**
   * The id of the chosen option arrives in create as its argument, so a new option needs a branch
   * there as well.
   */
  protected readonly additions: readonly MenuOption<'scratch' | 'template'>[] = [
    { id: 'scratch', label: 'Create Document From Scratch', icon: 'file-document-outline', permission },
    { id: 'template', label: 'Create Document From Template', icon: 'file-document-plus-outline', permission },
  ];

  protected readonly loader = loader('documents', ({ params }) => {
    const $eager = {
      template: { file: true, libraryDocumentTemplate: true },
      file: true,
      participants: { facilityUser: true },
    };
    // The owner's record serves as the filter: for resident 'r1' the query holds residentId 'r1'
    // next to $eager. Templates are requested here too, because chooseTemplate reads them from the
    // store and sends no request of its own.
    return [
      events.loadDocuments({ params: { query: { ...documentOwner(params).record, $eager } } }),
      events.getDocumentTemplates(),
    ];
  });
  /**
   * The store may hold documents of other people as well, so the owner's are picked first, by the
   * field that subjectField gives for the scope. Only then are they reduced to their latest
   * versions.
   */
  private readonly documents = computed(() => {
    const { scope, id } = this.owner();
    return latestDocumentVersions(this.all().filter((document) => document[subjectField(scope)] === id));
  });
  /**
   * Has to stand below documents: fields are initialized in order, and the signal is handed over
   * right here. Further up, it would still be undefined.
   */
  protected readonly templates = newTemplates(this.documents);
  protected readonly groups = computed(() => {
    this.ft.today(); // from midnight on, other documents are urgent
    // The look-ahead in weeks is read as a signal, so a changed facility setting regroups the
    // list. Each group's name doubles as its id and therefore has to be unique.
    return groupDocumentsByStatus(sortByCodeThenName(this.documents()), this.weeks()).map((group) => ({
      ...group,
      id: group.name,
    }));
  });

  protected async create(from: 'scratch' | 'template') {
    // Read before anything is awaited, so the document belongs to the person shown when the option
    // was chosen, even if the URL changes while the prompt is open.
    const { record, url } = this.owner();
    const templateId = from === 'template' ? await this.chooseTemplate() : undefined;
    // No template id means that the prompt brought no choice or that there was nothing to choose
    // from. Without this return, the code below would take the missing id for a document from
    // scratch.
    if (from === 'template' && !templateId) return;
    // Both ways send the owner's record. From scratch, it is joined by an empty name and the
    // status 'new'; from template 't1', the document holds the record alone and the query's
    // $actions carry templateId 't1'.
    const done = await this.send(
      (params) =>
        templateId
          ? events.createDocumentFromTemplate({ document: record, params })
          : events.createDocument({ document: { ...record, name: '', status: 'new' }, params }),
      templateId ? { query: { $actions: [{ createDocumentFromTemplate: { templateId } }] } } : {},
    );
    // A falsy result means that there is no reply to open, so the user stays on the list.
    if (done) await this.actions.open(done.reply as DocumentRecord, url);
  }

  private async chooseTemplate() {
    const { scope, id } = this.owner();
    // The selector is made for this owner and its signal read once, so the options are those of
    // this moment and don't change while the prompt is open.
    const templates = this.store.selectSignal(DocumentVMSelectors.selectUnusedDocumentTemplates(scope, id))();
    const title = 'Create From Template';
    // The void turns the alert's result into undefined, which create treats like a prompt without
    // a choice. The alert isn't awaited.
    if (!templates.length)
      return void this.overlay.showAlert('This person already has a document from every template.', { title });
    const options = templates.map((template) => ({ value: template.id, label: documentName(template) }));
    return this.overlay.prompt<string>({ title, config: { type: 'radio', options }, size: 'sm-tall' });
  }
}
