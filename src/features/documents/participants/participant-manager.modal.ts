/*
 * Lets the user change the participants of one or more documents and sends the differences
 * together. The store's copy of the documents is turned into stored lists, and the sections edit a
 * working copy of them, lists, through two-way binding. participantActions compares the two, and
 * its result decides whether there is anything to save, what the save button says and whether the
 * input counts as unsaved. When the store changes while the dialog is open, the working copy is
 * merged with the new state instead of being reset.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { keepInput } from '../../../core/device/unsaved-input';
import { DocumentParticipantManagerPageActions } from '../../../store/documents/documents';
import { DocumentVM, DocumentVMSelectors } from '../../../store/documents/document-views';
import { VrmLoadState } from '../../../ui/components/load-state';
import { sender } from '../../../ui/forms/send';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { newTemplates } from '../public/new-templates';
import { participantActions } from './participant-changes';
import { followStored, ParticipantLists, storedItems } from './participant-lists';
import { VrmParticipantSection } from './participant-section';

/** Who fills in, signs and is emailed about documents. Nothing changes before it is saved. */
@Component({
  selector: 'vrm-document-participant-manager',
  imports: [VrmLoadState, VrmModalFrame, VrmParticipantSection, VrmToggleItemComponent],
  template: `
    <vrm-modal-frame title="Manage Participants" [busy]="isSaving()" (closeClicked)="frame.close()">
      <div class="column">
        @if (current().length > 1) {
          <vrm-toggle-item button class="card" [(checked)]="documentBreakdown">Breakdown By Document</vrm-toggle-item>
        }
        <p class="soft">
          Choose a role, then search for a person. Anyone with an email address can take part, even without a Verimo
          account.
        </p>
        <vrm-load-state [loader]="templates" />
        @for (section of sections(); track section.name) {
          @if (section.name) {
            <h2>{{ section.name }}</h2>
          }
          <vrm-participant-section [documents]="section.documents" [(lists)]="lists" />
        }
      </div>
      <button frame-action type="button" class="button button-outline" [disabled]="isSaving()" (click)="frame.leave()">
        Cancel
      </button>
      <button frame-action type="button" class="button button-main" [disabled]="isSaving()" (click)="save()">
        {{ notifies() ? 'Save & Notify' : 'Save' }}
      </button>
    </vrm-modal-frame>
  `,
  styles: `
    .column {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
      padding-bottom: var(--vrm-4);
    }
    .soft {
      margin-bottom: var(--vrm-2);
    }
    h2 {
      margin-top: var(--vrm-2);
      font: var(--vrm-title);
    }
  `,
})
export default class DocumentParticipantManager {
  /**
   * Must hold at least one document, because actions reads the subject of the first. Apart from
   * that subject only the ids are used; the contents come from the store.
   */
  readonly documents = input.required<readonly DocumentVM[]>();

  private readonly all = inject(Store).selectSignal(DocumentVMSelectors.selectDocumentVMs);
  private readonly send = sender({ ofForm: true });
  protected readonly frame = inject(VerimoModal);
  protected readonly isSaving = signal(false);
  protected readonly documentBreakdown = signal(false);

  /** As they are now. One that a colleague has deleted is gone. */
  protected readonly current = computed(() => {
    const ids = new Set(this.documents().map(({ id }) => id));
    return this.all().filter(({ id }) => ids.has(id));
  });
  private readonly stored = computed((): ParticipantLists =>
    Object.fromEntries(this.current().map((document) => [document.id, storedItems(document)])),
  );
  protected readonly lists = linkedSignal<ParticipantLists, ParticipantLists>({
    source: this.stored,
    // Merges three lists per document: the user's, the stored one it was based on, and the stored
    // one now. On the first run, or for a document that newly appears, there is no earlier value,
    // so items serves as all three and the list starts unchanged. The loop walks the ids in
    // stored, so edits to a deleted document go with it.
    computation: (stored, before) =>
      Object.fromEntries(
        Object.entries(stored).map(([id, items]) => [
          id,
          followStored(before?.value[id] ?? items, before?.source[id] ?? items, items),
        ]),
      ),
  });
  protected readonly templates = newTemplates(this.current);
  protected readonly sections = computed(() => {
    // only the templates say which roles there are
    if (this.templates.state() !== 'ready') return [];
    const documents = this.current();
    // One unnamed section covers all documents unless there are at least two and the breakdown is
    // on. Three documents give three sections with the switch on and one section of three with it
    // off. If none are left there is no section, since a section needs at least one document.
    if (documents.length < 2 || !this.documentBreakdown()) return documents.length ? [{ name: '', documents }] : [];
    return documents.map((document) => ({ name: document.displayName, documents: [document] }));
  });
  private readonly actions = computed(() => {
    // Read from the input and not from current, so it is still there when all the documents have
    // been deleted. The first document's subject is used for the whole request, so the documents
    // must share it.
    const { type: scope, id: entityId } = this.documents()[0]!.subject;
    return participantActions(this.stored(), this.lists(), { scope, entityId });
  });
  /** A renewed link is emailed, too. */
  protected readonly notifies = computed(() =>
    this.actions().some((action) => 'notifyParticipants' in action || 'renewSigningToken' in action),
  );

  constructor() {
    // Counts differences, not clicks: edits that cancel each other out leave no actions and so no
    // unsaved input.
    keepInput(() => this.actions().length > 0);
  }

  protected async save() {
    // Read once before the wait, so a store update during the save cannot alter what is being
    // sent.
    const $actions = this.actions();
    if (!$actions.length) return this.frame.close();
    this.isSaving.set(true);
    const done = await this.send(
      (params) => DocumentParticipantManagerPageActions.updateDocumentParticipants({ params }),
      { query: { $actions }, loading: 'Updating document participants...' },
    );
    // The buttons come back whether or not the save worked. Without success the dialog stays open
    // and the edits are kept for another try.
    this.isSaving.set(false);
    if (done) this.frame.close();
  }
}
