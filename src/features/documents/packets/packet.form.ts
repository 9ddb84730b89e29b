/*
 * Builds the form for two kinds of packets: with an `owner` it edits a packet of that person's
 * documents, without one a packet template for a `scope`. In both cases the chosen items are held
 * as `itemIds` in the form but aren't stored as a field of the packet. Before saving, `linking`
 * compares them with the links in the store and turns the difference into actions in the query,
 * while `create` and `toStored` strip them from the record. For packet templates, a changed
 * creation rule may first bring up a question about packets that already exist.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { addedRecords } from '../../../core/helpers/diff';
import { sortByCodeThenName } from '../../../core/helpers/sorting';
import { without } from '../../../core/helpers/without';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import type { DocumentPacket, DocumentTemplatePacket } from '../../../data/entities/records';
import {
  DocumentTemplatePacketFormPageActions,
  DocumentTemplatesSelectors,
} from '../../../store/documents/document-templates';
import {
  DocumentPacketDocumentsSelectors,
  DocumentPacketFormPageActions,
  DocumentsSelectors,
} from '../../../store/documents/documents';
import { DocumentScope, subjectField } from '../../../store/documents/document-views';
import { TemplatePacketItem } from '../../../store/documents/packet-views';
import { html } from '../../../ui/components/html';
import { fields, multiSelect, note, select, text, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm, Save } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { DocumentOwner } from '../person/person-frame';

/** `itemIds` are batches of documents in a person's packet, and templates in a packet template. */
type Packet = Pick<DocumentTemplatePacket, 'name' | 'description' | 'creationRule'> & { itemIds: string[] };
type Rule = DocumentTemplatePacket['creationRule'];

/** Who got a packet by the old rule, and no longer should. */
const leavesPacketsBehind = (before: Rule, after: Rule) =>
  before !== after && (before === 'always' || (before.startsWith('resident') && after.startsWith('resident')));

/** A packet of one person's documents, or a packet template of the facility's library. */
@Component({
  selector: 'vrm-packet-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [record]="record()" />',
})
export default class VrmPacketForm {
  /**
   * Either this or `scope` is expected, as `PacketFormInputs` lays down; its presence decides
   * which form is built and where the options come from.
   */
  readonly owner = input<DocumentOwner>();
  readonly scope = input<DocumentScope>();
  /**
   * Left out for a new packet.
   */
  readonly packet = input<DocumentPacket | TemplatePacketItem>();

  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly documents = this.store.selectSignal(DocumentsSelectors.selectAllCurrent);
  private readonly links = this.store.selectSignal(DocumentPacketDocumentsSelectors.selectAll);
  private readonly templates = this.store.selectSignal(DocumentTemplatesSelectors.selectAll);

  /**
   * A person's documents are offered under their `batchId` and not their own id, in line with
   * `itemIds`; with a mismatch, the form could not find the chosen items among the options.
   * Templates keep their id.
   */
  private readonly options = computed(() => {
    const owner = this.owner();
    const items = owner
      ? this.documents()
          .filter((document) => document[subjectField(owner.scope)] === owner.id)
          .map(({ batchId: id, code, name }) => ({ id, code, name }))
      : this.templates().filter(({ scope }) => scope === this.scope());
    return sortByCodeThenName(items).map((item) => ({ id: item.id, name: documentName(item) }));
  });
  private readonly itemIds = computed(() => {
    const packet = this.packet();
    // Only a packet template carries its `templates`, which tells the two kinds apart at runtime.
    if (packet && 'templates' in packet) return packet.templates.map(({ id }) => id);
    // Links name single documents, while the form works with batches, so this takes two steps. If
    // packet p1 is linked to document d1, `own` holds d1; if d1 belongs to batch b7, the result is
    // ['b7'].
    const own = new Set(this.links().flatMap((link) => (link.documentPacketId === packet?.id ? link.documentId : [])));
    // Only current documents are searched, so a link to any other document adds nothing here.
    return this.documents().flatMap(({ id, batchId }) => (own.has(id) ? batchId : []));
  });
  /**
   * Undefined for a new packet. A person's packet has no creation rule of its own, so 'optional'
   * fills the field that `Packet` requires.
   */
  protected readonly record = computed(() => {
    const packet = this.packet();
    const { creationRule = 'optional' as const } = (packet ?? {}) as Partial<DocumentTemplatePacket>;
    return packet && { ...packet, creationRule, itemIds: this.itemIds() };
  });

  protected readonly form = computed(() => (this.owner() ? this.personForm(this.owner()!) : this.templateForm()));

  /**
   * The `record` of the owner holds the fields that tie a new packet to the person. A packet made
   * from a template shows a note instead of name and description, and only its documents can be
   * chosen.
   */
  private personForm({ record }: DocumentOwner) {
    const { createDocumentPacket, updateDocumentPacket } = DocumentPacketFormPageActions;
    const packet = this.packet() as DocumentPacket | undefined;
    // The options are passed as a function, so they are read when needed and can follow documents
    // that arrive after the form was built.
    const items = { itemIds: multiSelect<string, Packet>('Documents', () => this.options()) };
    return recordForm<Packet>({
      title: ['New Document Packet', 'Edit Document Packet'],
      permissionArea: 'document.documents',
      fields: packet?.documentTemplatePacketId
        ? fields<Packet>(
            note(
              'This packet was created from a packet template. Its name, description and templates are changed there.',
            ),
            items,
          )
        : fields<Packet>(this.names(), items),
      beforeSave: (save) => ({ query: this.linking(save, 'Documents', 'documentBatchIds') }),
      // The fields of the owner are spread last, so they win over fields of the same name in the
      // form.
      create: (packet, params) =>
        createDocumentPacket({ documentPacket: { ...without(packet, 'itemIds'), ...record }, params }),
      // The items already travel as actions in the query, so they must not be sent as changed
      // fields of the packet too.
      toStored: (changes) => without(changes, 'itemIds'),
      update: updateDocumentPacket,
    });
  }

  private templateForm() {
    const { createDocumentTemplatePacket, updateDocumentTemplatePacket } = DocumentTemplatePacketFormPageActions;
    const scope = this.scope()!;
    // Offers only rules meant for this scope. The cast widens the type of the list, as `includes`
    // would otherwise accept nothing but its literal values.
    const rules = lookups.documentTemplatePacketCreationRules.filter(({ scopes }) =>
      (scopes as readonly string[]).includes(scope),
    );
    return recordForm<Packet>({
      title: ['New Packet Template', 'Edit Packet Template'],
      subtitle: `For: ${lookupValue('documentScopes', scope)}`,
      permissionArea: 'document.documents',
      saving: ['Creating packet template...', 'Updating packet template...'],
      fields: fields<Packet>(this.names(), {
        creationRule: select('Auto-create for', rules, { required: true, defaultValue: 'optional', detailed: true }),
        itemIds: multiSelect('Document Templates', () => this.options()),
      }),
      // The question comes before the query is built, as its answer may add an action. An empty
      // list is truthy in JavaScript, so 'nothing to remove' goes on to `linking`, while `false`
      // is returned as it is.
      beforeSave: async (save) => {
        const removal = await this.askRemoval(save);
        return removal && { query: this.linking(save, 'DocumentTemplates', 'documentTemplateIds', removal) };
      },
      // The scope isn't a field of the form, so it is added here; an update doesn't touch it.
      create: (packet, params) =>
        createDocumentTemplatePacket({ documentTemplatePacket: { ...without(packet, 'itemIds'), scope }, params }),
      toStored: (changes) => without(changes, 'itemIds'),
      update: updateDocumentTemplatePacket,
    });
  }

  private names() {
    return {
      name: text<Packet>('Packet Name', { required: true, maxLength: 255 }),
      description: textarea<Packet>('Description', { lines: 1 }),
    };
  }

  /** What joins the packet and what leaves it, compared with what the server holds now. */
  private linking({ record }: Save<Packet>, what: string, ids: string, more: readonly object[] = []) {
    // A new packet has no links yet, so all chosen items count as added.
    const before = this.packet() ? this.itemIds() : [];
    const after = record.itemIds;
    // The same helper serves both ways, with its arguments swapped. Before [a, b] and after [b, c]
    // give added [c] and removed [a]; b needs no action.
    const added = addedRecords(before, after);
    const removed = addedRecords(after, before);
    // The names of the actions are put together from `what`: 'Documents' with c added gives
    // `linkDocumentsToPacket: { documentBatchIds: [c] }`, and removals give
    // `unlinkDocumentsFromPacket`. The server has to know these names, so a search for the full
    // name won't find this place.
    const $actions = [
      ...(added.length ? [{ [`link${what}ToPacket`]: { [ids]: added } }] : []),
      ...(removed.length ? [{ [`unlink${what}FromPacket`]: { [ids]: removed } }] : []),
      ...more,
    ];
    // Without any action the key is left out altogether, rather than sent with an empty list.
    return $actions.length ? { $actions } : {};
  }

  /** A new rule leaves packets behind that the old one has created. `false` when the user doesn't decide. */
  private async askRemoval({ record, isNew }: Save<Packet>) {
    const before = this.record()?.creationRule;
    // From 'always' to 'optional' asks, and so does a switch between two rules that start with
    // 'resident'. From 'optional' to 'always', or from a 'resident' rule to 'always', nobody is
    // asked and the empty list lets the save go on.
    if (isNew || !before || !leavesPacketsBehind(before, record.creationRule)) return [];
    const [from, to] = [before, record.creationRule].map((rule) =>
      lookupValue('documentTemplatePacketCreationRules', rule),
    );
    const message = html`<p>You are changing the auto-create rule from <b>${from!}</b> to <b>${to!}</b>.</p>
      <p>
        For residents that had packets auto-created for them previously because of that rule, you can either keep those
        packets as they are or have Verimo auto-remove them? Note that if you made additional customization to those
        packets, those customizations will be lost when they are removed.
      </p>
      <p>Which option would you prefer?</p>`;
    const options = [
      { value: 'keep', label: 'Keep existing document packets as they are' },
      { value: 'remove', label: 'Remove any document packets that were previously auto-created' },
    ];
    // 'keep' is preselected, so removing packets takes a deliberate choice.
    const config = { type: 'radio', selected: 'keep', options } as const;
    const choice = await this.overlay.prompt<string>({ message, config, size: 'sm-tall' });
    // Three outcomes: 'remove' gives one action, 'keep' an empty list, and a closed prompt without
    // a choice `false`. The last two must stay distinct, as `beforeSave` tells them apart by
    // truthiness.
    return choice ? (choice === 'remove' ? [{ removeDocumentPackets: true }] : []) : false;
  }
}
