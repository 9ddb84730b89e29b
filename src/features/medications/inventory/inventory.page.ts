/*
 * Lists the packages of one medication and carries out what the user chooses for one of them or
 * for a selection. `loader` brings the prescription's versions and the packages into the store,
 * and `items` picks out those of the batch in the page parameter, so the list follows the store. A
 * menu choice goes through `choose` to its handler. Destroying and deleting first pass through
 * `withDoses`, because the list is loaded without the doses that these steps depend on.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { MedicationDetailInventoryPageActions } from '../../../store/medications/inventory-pages';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmFeatureFlagDirective, VrmPermissionDirective } from '../../../ui/directives/permission';
import { sender } from '../../../ui/forms/send';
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
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { medicationSegments } from '../public/segments';
import { InventoryEmptyDateService } from '../public/empty-date.service';
import { VrmInventoryInfoComponent } from '../public/inventory-info';
import { openDestruction, openInventoryItemForm } from '../public/open-inventory';

const events = MedicationDetailInventoryPageActions;
/**
 * The ids of the menu options. `choose` needs a handler for each of them, so an id added here
 * without one doesn't compile.
 */
type Choice = 'select' | 'edit' | 'change' | 'empty' | 'notEmpty' | 'destroy' | 'delete';

/** The packages of one medication, the newest first. */
@Component({
  selector: 'vrm-medication-detail-inventory-page',
  imports: [
    FacilityDateTimePipe,
    VrmAddButton,
    VrmCalloutComponent,
    VrmFeatureFlagDirective,
    VrmGeneralListItemComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmInventoryInfoComponent,
    VrmItem,
    VrmList,
    VrmMultiSelectHeaderComponent,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './inventory.page.html',
})
export default class VrmMedicationDetailInventoryPage {
  readonly defaultHref = input.required<string>();

  private readonly dates = inject(InventoryEmptyDateService);
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly batchId = pageParam('medicationBatchId');
  /**
   * Holds the packages in the store whatever their medication. `items` narrows them down.
   */
  private readonly all = this.store.selectSignal(inventoryItemVMSelectors.selectViewModels);

  protected readonly segments = medicationSegments;
  protected readonly shownName = shownName;
  private readonly prescription = this.store.selectSignal(PrescriptionsSelectors.selectFromUrl);
  /**
   * Undefined until the prescription is in the store. Until then `openForm` and `destroy` do
   * nothing.
   */
  protected readonly medication = computed(() => this.prescription()?.version);
  protected readonly loader = loader('inventory', ({ params: { medicationBatchId: batchId } }) => {
    // What a row of the list needs. The ledger is missing on purpose: it is loaded later, for
    // chosen packages only.
    const item = {
      medicationDestructionItems: true,
      pharmacy: true,
      prescriber: true,
      facilityUser: true,
      medication: true,
    };
    const ofAll = {
      ...WITH_SCHEDULES,
      batchInventoryItems: item,
      resident: { residentMedicalProfessionals: true, medicalProfessionals: true },
    };
    return [
      events.getMedicationVersions({ params: { query: { batchId, $eager: WITH_SCHEDULES } } }),
      // the packages belong to all versions: one brings them
      events.fetchMedicationDetailPageInfo({ params: { query: { batchId, active: true, $limit: 1, $eager: ofAll } } }),
    ];
  });
  /**
   * Worked out again whenever the store or the page parameter changes, so a package that is added,
   * changed or removed needs no reload of the list.
   */
  protected readonly items = computed(() => {
    const batchId = this.batchId();
    // `sort` works in place, which is fine here because `filter` has already made a new array.
    // Without that step it would reorder the array that the store's selector returned. Numbers 1,
    // 2 and 3 end up as 3, 2, 1.
    return this.all()
      .filter(({ medicationBatchId }) => medicationBatchId === batchId)
      .sort((a, b) => b.itemNumber - a.itemNumber);
  });
  /**
   * Gets a function instead of the array, so that it can read the list as it is at that moment.
   */
  protected readonly selections = new Selections(() => this.items());

  /**
   * 'empty' and 'notEmpty' hide on opposite conditions, so a package is offered one of the two.
   * 'Set as current' stays visible for the current package but is disabled.
   */
  protected optionsOf({ isCurrent, emptyOn }: InventoryItemVM): MenuOption<Choice>[] {
    const permission = 'medication.inventory.update';
    return [
      { id: 'select', label: 'Select Item', icon: 'check-circle-outline' },
      { id: 'edit', label: 'Edit', icon: 'pencil', permission },
      { id: 'change', label: 'Set as current', icon: 'swap-horizontal', permission, disabled: isCurrent },
      { id: 'empty', label: 'Mark as empty', icon: 'numeric-0-box-outline', permission, hide: !!emptyOn },
      { id: 'notEmpty', label: 'Mark not empty', icon: 'numeric-1-box-outline', permission, hide: !emptyOn },
      {
        id: 'destroy',
        label: 'Add to Destruction',
        icon: 'pill-x',
        permission: 'medication.destructions.create',
        featureFlag: 'medication-destruction',
      },
      { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'medication.inventory.delete' },
    ];
  }

  protected choose(choice: Choice, item: InventoryItemVM) {
    const { id } = item;
    // The entries are functions, so building the table runs none of them. Only the chosen one is
    // called below, and its result, which may be a promise, is returned.
    const does: Record<Choice, () => unknown> = {
      select: () => this.selections.toggle(item),
      edit: () => this.openForm(item),
      change: () => this.store.dispatch(events.changeCurrentInventory({ id, changes: { isCurrent: true } })),
      empty: () => this.dates.markEmpty(item, events.markInventoryEmpty),
      notEmpty: () => this.dates.markNotEmpty(item, events.markInventoryNotEmpty),
      destroy: () => this.destroy([item]),
      delete: () => this.delete(item),
    };
    return does[choice]();
  }

  /**
   * Without an argument the form adds a package, with one it edits that package. Both use the
   * version that applies to the prescription on this page, not the one that the package was loaded
   * with.
   */
  protected openForm(medicationInventoryItem?: InventoryItemVM) {
    const medication = this.medication();
    if (medication) return openInventoryItemForm(this.overlay, { medication, medicationInventoryItem });
    return undefined;
  }

  /**
   * Serves a single package from the menu as well as a whole selection. The packages are handed
   * over with the lowest `itemNumber` first, the reverse of the list. It stops if the medication
   * isn't known or no package came back with its doses.
   */
  protected async destroy(items: readonly InventoryItemVM[]) {
    const medication = this.medication();
    const inventoryItems = (await this.withDoses(items)).toSorted((a, b) => a.itemNumber - b.itemNumber);
    if (!medication || !inventoryItems.length) return;
    // The selection is cleared only after the overlay reports a result. If the user cancels, it
    // stays for another try.
    if (await openDestruction(this.overlay, { medication, inventoryItems })) this.selections.clear();
  }

  /**
   * What was taken from a package says what is left in it, and whether it may be deleted. There can be years of doses, so
   * only those of the chosen packages are loaded. Without a response there are none.
   */
  private async withDoses(items: readonly InventoryItemVM[]) {
    const ids = items.map(({ id }) => id);
    // Waits for the response, because the callers need the doses in the store. The response itself
    // only tells whether loading worked.
    const loaded = await this.send((params) => events.getMedicationInventoryItems({ params }), {
      query: { id: { $in: ids }, $eager: ledgerOfPackage },
      loading: 'Loading doses...',
    });
    // Read from `items` again, since the objects passed in were built before the doses arrived.
    // The result has the order of the list, not of the argument, and a package that has left the
    // list in the meantime drops out.
    return loaded ? this.items().filter(({ id }) => ids.includes(id)) : [];
  }

  /**
   * Goes on with the reloaded package instead of `chosen`, which has no doses to judge by.
   */
  private async delete(chosen: InventoryItemVM) {
    const [item] = await this.withDoses([chosen]);
    // If the doses couldn't be loaded there is no item, and nothing is deleted on incomplete
    // knowledge.
    if (!item) return;
    // Unlike on the page of a single package, no redirect is sent along: the list stays open and
    // follows the store.
    if (await this.dates.mayDelete(item, events.markInventoryEmpty))
      this.store.dispatch(events.deleteMedicationInventoryItem({ id: item.id }));
  }
}
