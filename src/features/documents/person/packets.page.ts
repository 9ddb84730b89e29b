/*
 * Lists the document packets of one person and lets the user create, edit and delete them or add a
 * missing document from a template. The owner comes from the URL and limits what is loaded, which
 * packets are selected and whom new records belong to. Packets, documents and template packets are
 * requested together, and the page then reads them from the store through signals. Changes are
 * dispatched as store actions or handed to a dialog, so the list follows the store and not the
 * result of a click.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { toggled } from '../../../core/helpers/toggled';
import type { DocumentTemplate } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { DocumentTemplatePacketsSelectors } from '../../../store/documents/document-templates';
import { CreatePacketFromTemplateModalActions, DocumentPacketsPageActions } from '../../../store/documents/documents';
import { DocumentPacketVM, selectPacketsOf } from '../../../store/documents/packet-views';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { DocumentActions } from '../document-actions';
import { openPacketForm } from '../packets/open-packet-form';
import { newTemplates } from '../public/new-templates';
import { VrmDocumentRow } from '../row/document-row';
import { documentOwner, ownerInUrl, VrmPersonDocumentsFrame } from './person-frame';

const events = DocumentPacketsPageActions;
const permission = 'document.documents.create';
type Choice = 'participants' | 'edit' | 'delete';

/** Documents of one person that belong together, such as all that is needed for an admission. */
@Component({
  selector: 'vrm-document-packets-page',
  imports: [
    VrmCalloutComponent,
    VrmDocumentRow,
    VrmExpander,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmPersonDocumentsFrame,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  templateUrl: './packets.page.html',
  styleUrl: './packets.page.css',
})
export default class VrmDocumentPacketsPage {
  private readonly actions = inject(DocumentActions);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly templatePackets = this.store.selectSignal(DocumentTemplatePacketsSelectors.selectAll);
  protected readonly owner = ownerInUrl();
  protected readonly documentName = documentName;
  /**
   * Ids of the opened packets. toggle puts a new set in place, since a signal does not notice a
   * change made inside the same set.
   */
  protected readonly open = signal<ReadonlySet<string>>(new Set());

  protected readonly loader = loader('document packets', ({ params }) => {
    const { record } = documentOwner(params);
    const template = { libraryDocumentTemplate: { file: true }, file: true };
    // The packets bring their links to documents and to their template packet, while the details
    // of the documents come with the second query. Both are limited by the same owner record.
    const links = { documentPacketDocuments: true, documentTemplatePacket: { packetTemplates: { template: true } } };
    const $eager = { participants: { facilityUser: true }, file: true, template };
    return [
      events.getDocumentPackets({ params: { query: { ...record, $eager: links } } }),
      events.getDocuments({ params: { query: { ...record, $eager } } }),
      CreatePacketFromTemplateModalActions.getDocumentTemplatePackets(),
    ];
  });
  /** Only then can it be said what a packet lacks. */
  protected readonly isKnown = computed(() => this.loader.state() === 'ready' && !this.loader.failure());
  /**
   * Yields a signal, not the packets themselves. The selector depends on the owner, so another
   * person in the URL leads to another signal, while a change in the store does not make a new
   * one.
   */
  private readonly selected = computed(() => {
    const { scope, id } = this.owner();
    return this.store.selectSignal(selectPacketsOf(scope, id));
  });
  /**
   * The first call gets the signal for the present owner and the second reads its packets.
   */
  protected readonly packets = computed(() => this.selected()());
  protected readonly templates = newTemplates(() => this.packets().flatMap(({ documents }) => documents));

  protected readonly additions: readonly MenuOption<'scratch' | 'template'>[] = [
    { id: 'scratch', label: 'Create Packet From Scratch', icon: 'file-document-multiple-outline', permission },
    { id: 'template', label: 'Create Packet From Template', icon: 'file-document-plus-outline', permission },
  ];
  protected readonly templateMenu: readonly MenuOption[] = [
    { id: 'create', label: 'Create Document', icon: 'file-document-plus-outline', permission },
  ];

  /**
   * An empty packet has no documents to pass on to manageParticipants, so that entry is disabled
   * for it.
   */
  protected menuFor({ documents }: DocumentPacketVM): MenuOption<Choice>[] {
    return [
      {
        id: 'participants',
        label: 'Manage Participants',
        icon: 'account-multiple-plus',
        disabled: !documents.length,
        permission: 'document.documents.update',
        featureFlag: 'documents-forms',
      },
      { id: 'edit', label: 'Edit Packet', icon: 'pencil', permission: 'document.documents.update' },
      {
        id: 'delete',
        label: 'Delete Packet',
        icon: 'delete',
        danger: true,
        permission: 'document.documents.delete',
      },
    ];
  }

  /**
   * The first two choices return early, so whatever reaches the last line is a deletion.
   */
  protected choose(choice: Choice, item: DocumentPacketVM) {
    if (choice === 'participants') return this.actions.manageParticipants(item.documents);
    if (choice === 'edit') return openPacketForm(this.overlay, { owner: this.owner(), packet: item.packet });
    return this.delete(item);
  }

  protected toggle(id: string) {
    this.open.update((open) => toggled(open, id));
  }

  protected create(from: 'scratch' | 'template') {
    return from === 'scratch' ? openPacketForm(this.overlay, { owner: this.owner() }) : this.createFromTemplate();
  }

  protected createDocument({ id: templateId }: DocumentTemplate) {
    const query = { $actions: [{ createDocumentFromTemplate: { templateId } }] };
    const params = { query, loading: 'Creating document from template...' };
    // The owner's record, which also filters the queries, is sent along as the document and ties
    // the new one to this person.
    this.store.dispatch(events.createDocumentFromTemplate({ document: this.owner().record, params }));
  }

  private async createFromTemplate() {
    const { scope, record } = this.owner();
    // A template counts as used when one of this person's packets carries its id. With templates
    // A, B and C in this scope and a packet made from B, A and C are offered.
    const used = new Set(this.packets().map(({ packet }) => packet.documentTemplatePacketId));
    const offered = this.templatePackets().filter((packet) => packet.scope === scope && !used.has(packet.id));
    const title = 'Create From Template';
    // Stops before the prompt, which would otherwise open without a single option.
    if (!offered.length)
      return this.overlay.showAlert('There are no packet templates that are not in use yet.', { title });
    const options = offered.map(({ id, name }) => ({ value: id, label: name }));
    const ids = await this.overlay.prompt<string[]>({ title, config: { type: 'checkbox', options }, size: 'sm-tall' });
    // ids may be missing when the prompt ends without an answer; then nothing matches and the list
    // stays empty. Going through offered keeps its order, not the order of ticking. The template's
    // id is stored with the new packet, which is what takes that template off the next offer.
    const documentPackets = offered
      .filter(({ id }) => ids?.includes(id))
      .map(({ id, name, description }) => ({ ...record, name, description, documentTemplatePacketId: id }));
    // Covers both a prompt without an answer and one in which nothing was ticked, so no empty
    // request is sent.
    if (!documentPackets.length) return;
    const params = { loading: 'Creating Document Packets...' };
    this.store.dispatch(CreatePacketFromTemplateModalActions.createDocumentPackets({ documentPackets, params }));
  }

  private async delete({ packet: { id, name } }: DocumentPacketVM) {
    const message = html`"${name}" will be deleted, but the documents within it will remain unaffected.`;
    // Dispatches only after the user has confirmed. The action carries the packet's id and none of
    // its documents.
    if (await this.overlay.confirm(message, { title: 'Delete Document Packet?', danger: true }))
      this.store.dispatch(events.deleteDocumentPacket({ id, params: { loading: 'Deleting Document Packet...' } }));
  }
}
