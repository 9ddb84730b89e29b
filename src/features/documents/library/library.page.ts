/*
 * Lists a facility's document templates and template packets, one scope at a time, and starts
 * everything that can be done with them. The loader fills the store, a selector joins the records,
 * and a computed value narrows them to the chosen tab and the typed text. Changes go back as
 * dispatched events, so the lists follow the store and are never edited here. Work on single
 * templates is left to TemplateActions, packets are edited in their own form, and collections are
 * picked in a modal whose result is installed from here.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { documentName } from '../../../core/documents/document-name';
import { toggled } from '../../../core/helpers/toggled';
import type { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { lookupValue } from '../../../core/lookups/lookups';
import { counted } from '../../../core/helpers/plural';
import { textFinder } from '../../../core/matcher/contains-text';
import { loader } from '../../../data/loading/loader';
import { FacilityLibraryPageActions } from '../../../store/documents/document-templates';
import {
  selectFacilityLibraryResources,
  TemplateItem,
  TemplatePacketItem,
} from '../../../store/documents/packet-views';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmSearch } from '../../../ui/lists/search';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPillComponent } from '../../../ui/states/pill';
import { openPacketForm } from '../packets/open-packet-form';
import { TemplateActions } from './template-actions';

const events = FacilityLibraryPageActions;
const create = 'document.documents.create';

/**
 * Ties each tab to the scope its records carry and to the feature flag it depends on. The
 * satisfies clause checks the flags while the literal types are kept, so that scope stays 'res',
 * 'emp' or 'fac' and not just a string.
 */
const TABS = {
  resident: { name: 'Resident', scope: 'res', flag: 'documents-resident' },
  staff: { name: 'Staff', scope: 'emp', flag: 'documents-staff' },
  facility: { name: 'Facility', scope: 'fac', flag: 'documents-facility' },
} as const satisfies Record<string, { flag: FeatureFlagId; [field: string]: string }>;
type Tab = keyof typeof TABS;

/** The facility's templates, and packets of them: all that documents are made from. */
@Component({
  selector: 'vrm-facility-document-library',
  imports: [
    VrmExpander,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmItem,
    VrmList,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
    VrmSearch,
    VrmSegment,
  ],
  host: { class: 'ion-page' },
  templateUrl: './library.page.html',
  styleUrl: './library.page.css',
})
export default class VrmFacilityDocumentLibraryPage {
  private readonly actions = inject(TemplateActions);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly resources = this.store.selectSignal(selectFacilityLibraryResources);

  /**
   * Object.keys returns plain strings, hence the cast. The order of the tabs is that of the keys
   * in TABS. A tab without its flag is still listed, but disabled.
   */
  protected readonly tabs = computed(() =>
    (Object.keys(TABS) as Tab[]).map((id) => {
      const { name, flag } = TABS[id];
      return { id, name, disabled: !this.permissions.hasFeatureFlags('documents', flag) };
    }),
  );
  protected readonly tab = signal<Tab>('resident');
  /**
   * Filters the lists and is also the scope that a new template or packet starts with, so whatever
   * is added belongs to the tab it was added from.
   */
  private readonly scope = computed(() => TABS[this.tab()].scope);
  protected readonly typed = signal('');
  protected readonly open = signal<ReadonlySet<string>>(new Set());
  protected readonly counted = counted;
  protected readonly documentName = documentName;
  protected readonly loader = loader('document library', () => {
    // The packet of a link is requested together with its own library packet. Templates and
    // packets come in two requests, and the selector brings them together.
    const packet = { libraryDocumentTemplatePacket: true };
    const $eager = { file: true, libraryDocumentTemplate: true, packetTemplates: { packet } };
    return [
      events.loadDocumentTemplates({ params: { query: { $eager } } }),
      events.getDocumentTemplatePackets({ params: { query: {} } }),
    ];
  });

  /** Of the chosen tab, as far as they fit what is searched for. */
  protected readonly shown = computed(() => {
    // Scope and search text are read once for each computation, not for each record, and the
    // finder is built only once as well.
    const scope = this.scope();
    const fits = textFinder(this.typed());
    // Asks only for the fields that templates and packets have in common, so one test serves both
    // lists. The code is put before the name, so a template with code 'LIC 601' and name 'Badge'
    // is searched as 'LIC 601 Badge'. A missing code becomes empty text; otherwise a search for
    // 'null' would find it.
    const isShown = (one: { scope: string; name: string; code?: string | null }) =>
      one.scope === scope && fits(`${one.code ?? ''} ${one.name}`);
    const { packets, templates } = this.resources();
    return { packets: packets.filter(isShown), templates: templates.filter(isShown) };
  });

  protected readonly additions: readonly MenuOption<'template' | 'packet' | 'library'>[] = [
    { id: 'template', label: 'Create Template', icon: 'file-document-plus-outline', permission: create },
    { id: 'packet', label: 'Create Template Packet', icon: 'file-document-multiple-outline', permission: create },
    { id: 'library', label: 'Add From Community Library', icon: 'bookshelf', permission: create },
  ];
  protected readonly packetMenu: readonly MenuOption<'edit' | 'delete'>[] = [
    { id: 'edit', label: 'Edit Packet', icon: 'pencil', permission: 'document.documents.update' },
    { id: 'delete', label: 'Delete Packet', icon: 'delete', danger: true, permission: 'document.documents.delete' },
  ];

  /**
   * Built for each template, unlike the packet menu, because whether deletion is offered depends
   * on where the template comes from.
   */
  protected menuOf({ libraryDocumentTemplateId }: TemplateItem): MenuOption<'move' | 'delete'>[] {
    return [
      {
        id: 'move',
        label: 'Move Documents',
        description: 'Move documents to another template',
        icon: 'file-document-arrow-right-outline',
        permission: 'document.documents.update',
      },
      {
        id: 'delete',
        label: 'Delete Template',
        description: 'Permanently delete a template with no documents',
        icon: 'delete',
        danger: true,
        permission: 'document.documents.delete',
        // it could not be installed again
        hide: !!libraryDocumentTemplateId,
      },
    ];
  }

  protected requirementOf({ requirement, source }: TemplateItem) {
    // A requirement that the lookup doesn't know, or that is missing, is shown as optional. A
    // custom template with 'always' gives 'Auto-create: Everyone'; any other source is added after
    // a dot.
    const rule = `Auto-create: ${lookupValue('documentRequirements', requirement) ?? 'Nobody (Optional)'}`;
    return source === 'Custom' ? rule : `${rule} · ${source}`;
  }

  protected toggle(id: string) {
    this.open.update((open) => toggled(open, id));
  }

  /**
   * Without a template or packet among the inputs, both forms create a new record. Installing from
   * the library takes no scope, since a collection may hold templates of several.
   */
  protected add(what: 'template' | 'packet' | 'library') {
    const scope = this.scope();
    if (what === 'template') return this.actions.edit({ scope });
    return what === 'packet' ? openPacketForm(this.overlay, { scope }) : this.install();
  }

  protected choosePacket(choice: 'edit' | 'delete', packet: TemplatePacketItem) {
    // Passes the packet's own scope and not that of the tab, so the form fits the record whatever
    // is shown behind it.
    return choice === 'edit'
      ? openPacketForm(this.overlay, { scope: packet.scope, packet })
      : this.deletePacket(packet);
  }

  private async deletePacket(packet: TemplatePacketItem) {
    const message = 'Are you sure you want to delete this packet?';
    // Nothing is dispatched unless the question is answered with yes. The packet is only named in
    // the title.
    if (await this.overlay.confirm(message, { title: `Delete ${packet.name}?`, danger: true }))
      this.store.dispatch(
        events.deleteDocumentTemplatePacket({ id: packet.id, params: { loading: 'Deleting packet template...' } }),
      );
  }

  /**
   * Both choices ask the user something further before anything is sent. The deletion event is
   * this page's own; the toast is added to the loading text that TemplateActions supplies.
   */
  protected chooseTemplate(choice: 'move' | 'delete', template: TemplateItem) {
    if (choice === 'move') return this.actions.moveDocuments(template);
    const toast = 'Document template deleted successfully';
    return this.actions.delete(template, events.deleteDocumentTemplate, { toast });
  }

  private async install() {
    // The modal's code is fetched only when it is opened.
    const load = () => import('./collections.modal');
    const collectionIds = await this.overlay.showModal<readonly string[]>(load, {}, { size: 'md-tall' });
    // Covers both a modal closed without a result and one closed with nothing chosen, so no empty
    // installation is requested.
    if (!collectionIds?.length) return;
    const params = { loading: 'Installing collections from library...' };
    // All chosen collections go into one request, and at facility level, which is also the level
    // the template form gives to new templates.
    this.store.dispatch(events.installLibraryCollections({ data: { collectionIds, level: 'fac' }, params }));
  }
}
