/*
 * Lists the items that wait for destruction and the records that group them, and offers what the
 * user may do with each. Both lists come from the store and are filled by their own loaders.
 * Selected items are gathered into a new record, which is then destroyed by one person and
 * witnessed by another through the step form. Permissions, the record's status and its performer
 * decide which step and menu options appear. Changes go out as store actions or through modals,
 * and the lists follow the store.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import { lookupValue } from '../../../core/lookups/lookups';
import { MedicationDestruction, MedicationDestructionItem } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import {
  DashboardMedicationDestructionPageActions,
  MedicationDestructionItemsSelectors,
  MedicationDestructionsSelectors,
} from '../../../store/medication-administration/destructions';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { countBy } from '../../../store/shared/selector-helpers';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { MenuOption } from '../../../ui/lists/menu-button';
import { VrmMultiSelectHeaderComponent } from '../../../ui/lists/selection-bar';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmPillComponent } from '../../../ui/states/pill';
import { openDestructionItem } from '../../medications/public/open-inventory';
import { VrmMedicationsArea } from '../public/medications-area';
import type { DestructionStep } from './destruction-step.form';
import { amountOf, itemName, reasonOf } from '../public/destruction-texts';

type Item = MedicationDestructionItem;
type Destruction = MedicationDestruction;
const events = DashboardMedicationDestructionPageActions;

/** Items that wait for destruction, and the destruction records. One person destroys, another one witnesses. */
@Component({
  selector: 'vrm-dashboard-medication-destruction-page',
  imports: [
    FacilityDateTimePipe,
    VrmAddButton,
    VrmCalloutComponent,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmMedicationsArea,
    VrmMultiSelectHeaderComponent,
    VrmPermissionDirective,
    VrmPillComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './destructions.page.html',
  styles: `
    .next {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vrm-2);
      align-items: center;
    }
    .next .button {
      margin-left: auto;
    }
    span[row-end] {
      font: var(--vrm-small);
      text-align: end;
      white-space: nowrap;
      pointer-events: none;
    }
  `,
})
export default class VrmDashboardMedicationDestructionPage {
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly items = this.store.selectSignal(MedicationDestructionItemsSelectors.selectAll);
  private readonly all = this.store.selectSignal(MedicationDestructionsSelectors.selectAll);

  protected readonly itemsLoader = loader('destruction items', () => events.loadMedicationDestructionItems());
  protected readonly recordsLoader = loader('destruction records', () => events.loadMedicationDestructions());
  protected readonly itemName = itemName;
  /**
   * Items with another status drop out of this list but remain in `items`, where the counts per
   * record still need them.
   */
  protected readonly pending = computed(() => this.items().filter(({ status }) => status === 'ready-for-destruction'));
  /**
   * Receives a function instead of an array, so the current pending items can be read at any later
   * time and not just those at construction.
   */
  protected readonly selections = new Selections<Item>(() => this.pending());
  /** Records that haven't been completed come first. */
  protected readonly records = computed(() => [
    ...this.all().filter(({ performedAt }) => !performedAt),
    ...this.all().filter(({ performedAt }) => performedAt),
  ]);
  /**
   * Groups the items once per change of the list, which leaves each record row a simple lookup.
   * Three items with the record id 'r1' give a count of 3 under 'r1'.
   */
  private readonly counts = computed(() => countBy(this.items(), (item) => item.medicationDestructionId ?? ''));

  protected readonly itemOptions: readonly MenuOption<'select' | 'edit' | 'delete'>[] = [
    {
      id: 'select',
      label: 'Select for Destruction',
      icon: 'check-circle-outline',
      permission: 'medication.destructions.create',
    },
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'medication.destructions.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'medication.destructions.delete' },
  ];

  /** "Expired - Quantity: 30". The number stays on one line with its label. */
  protected summaryOf(item: Item) {
    const { label, text } = amountOf(item);
    return `${reasonOf(item)} - ${label}:\u00a0${text}`;
  }

  protected countOf({ id }: Destruction) {
    // Records and items load separately, so a record can be on screen before its items. A neutral
    // title avoids showing a count of 0 that would soon change.
    if (this.itemsLoader.state() !== 'ready') return 'Destruction Record';
    // A record that no loaded item refers to has no entry in the counts, hence the fallback to 0.
    return counted(this.counts()[id] ?? 0, 'Item');
  }

  /**
   * A status without a lookup entry gives an empty text, so the template never has to deal with
   * undefined.
   */
  protected statusOf({ status }: Destruction) {
    return lookupValue('medicationDestructionStatuses', status) ?? '';
  }

  /** The next step that this user may take. Whoever destroyed the items can't be the witness. */
  protected stepOf({ status, performedBy }: Destruction): DestructionStep | undefined {
    // Suppose Ann destroyed the items. With the update permission, Ben gets 'witness' for the
    // waiting record, while Ann gets undefined despite having the same permission. The comparison
    // with `me` is what keeps the two signatures apart on this page.
    const mayWitness = this.permissions.hasPermission('medication.destructions.update');
    if (status === 'waiting-for-witness') return mayWitness && performedBy !== this.me() ? 'witness' : undefined;
    // Destroying accepts either permission, witnessing needs the update permission. The waiting
    // status has already returned above, so a record that is 'ready-for-destruction' gives
    // 'destroy' and a 'destroyed' one gives undefined.
    const mayDestroy = mayWitness || this.permissions.hasPermission('medication.destructions.create');
    return mayDestroy && status !== 'destroyed' ? 'destroy' : undefined;
  }

  /**
   * Both options end with the status 'destroyed'. Before that, editing is open to anyone with the
   * permission while nobody has signed, and afterwards just to the person who did: a colleague
   * mustn't change a method that somebody else signed for. Deleting doesn't depend on the signer.
   */
  protected recordOptions({ status, performedBy }: Destruction): MenuOption<'edit' | 'delete'>[] {
    return [
      {
        id: 'edit',
        label: 'Edit',
        icon: 'pencil',
        permission: 'medication.destructions.update',
        hide: status === 'destroyed' || (!!performedBy && performedBy !== this.me()),
      },
      {
        id: 'delete',
        label: 'Delete',
        icon: 'delete',
        danger: true,
        permission: 'medication.destructions.delete',
        hide: status === 'destroyed',
      },
    ];
  }

  /**
   * Sends ids, not whole items. The new record starts as 'ready-for-destruction', the status for
   * which stepOf offers 'destroy' next.
   */
  protected gather() {
    const items = this.selections.selected().map(({ id }) => id);
    this.store.dispatch(
      events.createMedicationDestruction({
        medicationDestruction: { items, status: 'ready-for-destruction' },
        params: {
          loading: 'Creating Medication Destruction...',
          toast: 'Medication Destruction created successfully.',
          // Cleared on success and not right after dispatching, so a failed request leaves the
          // selection in place for another try.
          onSuccess: () => this.selections.clear(),
        },
      }),
    );
  }

  /**
   * Without an item the same form serves for adding a new one.
   */
  protected openForm(item?: Item) {
    return openDestructionItem(this.overlay, item);
  }

  /**
   * The form is imported when it is first opened. Its step type comes in through `import type`,
   * which leaves no import at runtime; a normal import of the module would pull the form into this
   * page's bundle.
   */
  protected take(step: DestructionStep, medicationDestruction: Destruction) {
    const load = () => import('./destruction-step.form');
    return this.overlay.showModal(load, { medicationDestruction, step }, { size: 'md-tall' });
  }

  protected showItem(medicationDestructionItem: Item) {
    // The module holds the modals for items and for records as named exports, so the right class
    // has to be picked from it, unlike the step form with its default export.
    const load = () =>
      import('./destruction-info.modals').then((modals) => modals.VrmMedicationDestructionItemInfoModal);
    return this.overlay.showModal(load, { medicationDestructionItem }, { size: 'md' });
  }

  protected showRecord(medicationDestruction: Destruction) {
    const load = () => import('./destruction-info.modals').then((modals) => modals.VrmMedicationDestructionInfoModal);
    return this.overlay.showModal(load, { medicationDestruction }, { size: 'md-tall' });
  }

  /**
   * Selecting toggles, so choosing it again for a selected item takes it out. Whatever is neither
   * 'select' nor 'edit' falls through to deletion, so a new menu option needs its own branch
   * before the last return.
   */
  protected chooseForItem(choice: 'select' | 'edit' | 'delete', item: Item) {
    if (choice === 'select') return this.selections.toggle(item);
    if (choice === 'edit') return this.openForm(item);
    return this.delete(events.deleteMedicationDestructionItem, item, {
      title: 'Delete Destruction Item?',
      message: 'The destruction item will be permanently deleted.',
    });
  }

  /**
   * Editing reuses the step form with the 'edit' step, which corrects the method and leaves the
   * status alone.
   */
  protected chooseForRecord(choice: 'edit' | 'delete', record: Destruction) {
    if (choice === 'edit') return this.take('edit', record);
    return this.delete(events.deleteMedicationDestruction, record, {
      title: 'Delete Destruction Record?',
      message: 'The destruction record will be permanently deleted. Its items will wait for destruction again.',
    });
  }

  /**
   * Serves items and records alike, because both actions take just an id. The caller supplies the
   * matching action and texts.
   */
  private async delete(
    event: typeof events.deleteMedicationDestruction | typeof events.deleteMedicationDestructionItem,
    { id }: { id: string },
    { message, title }: { message: string; title: string },
  ) {
    // Nothing is dispatched when the user declines.
    if (await this.overlay.confirm(message, { title, danger: true })) this.store.dispatch(event({ id }));
  }
}
