/*
 * Shows one package with its counts and lets the user edit it, mark it empty or not empty, make it
 * the current one or delete it. The page parameter gives the id: `loader` requests the package
 * with its relations, and `item` reads it from the store, so a change that reaches the store shows
 * up without another request. What is displayed is derived from `item`. Changes are dispatched as
 * actions, directly or through the date service, except for editing, which opens the form in an
 * overlay.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { Exact } from '../../../core/doses/exact';
import { formatDose, formatNumber, formatOwnStrength } from '../../../core/doses/texts';
import { lookupValue } from '../../../core/lookups/lookups';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { WithheldRecords } from '../../../data/loading/withheld';
import { InventoryItemDetailPageActions } from '../../../store/medications/inventory-pages';
import { InventoryItemVM, inventoryItemVMSelectors, ledgerOfPackage } from '../../../store/medications/inventory-views';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmFeatureFlagDirective, VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { MedIconPipe } from '../../../ui/pipes/medication-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmCountsCard } from '../counts/counts-card';
import { VrmMedicationTitle } from '../public/medication-title';
import { InventoryEmptyDateService } from '../public/empty-date.service';
import { openInventoryItemForm } from '../public/open-inventory';
import { dosageFormName } from '../public/dosage-form-name';
import { VrmEditedBy } from '../../../ui/people/edited-by';

const events = InventoryItemDetailPageActions;

/** One package of a medication, with its counts. */
@Component({
  selector: 'vrm-inventory-item-detail',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    MedIconPipe,
    PersonNamePipe,
    VrmCountsCard,
    VrmFeatureFlagDirective,
    VrmIcon,
    VrmInfoCardItemComponent,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmMedicationTitle,
    VrmMenuButtonComponent,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmPlaceholder,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './inventory-item.page.html',
  styleUrl: '../detail/medication-info.page.css',
})
export default class VrmInventoryItemDetailPage {
  /**
   * Also the place to go after the package has been deleted.
   */
  readonly defaultHref = input.required<string>();

  private readonly dates = inject(InventoryEmptyDateService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  protected readonly withheld = inject(WithheldRecords);
  private readonly id = pageParam('inventoryItemId');
  private readonly byId = this.store.selectSignal(inventoryItemVMSelectors.selectViewModelsById);

  /**
   * Undefined as long as the store has no package with this id, so whatever derives from it has to
   * allow for that.
   */
  protected readonly item = computed(() => this.byId()[this.id()]);
  protected readonly loader = loader('inventory item', ({ params: { inventoryItemId: id } }) => {
    // The spread comes first: a relation named below replaces one of the same name from
    // `ledgerOfPackage` and isn't merged with it. `delete` relies on the ledger being loaded here.
    const $eager = {
      ...ledgerOfPackage,
      medication: { resident: true },
      counts: { counter: true, witness: true, resolver: true },
      pharmacy: true,
      prescriber: true,
      facilityUser: true,
    };
    return events.fetchMedicationInventoryItem({ id: id!, params: { query: { $eager } } });
  });
  /**
   * The strength can only be formatted with the measurement and form of the medication. Without
   * the medication the result is undefined.
   */
  protected readonly strength = computed(() => {
    const { medication, strength } = this.item() ?? {};
    return medication && formatOwnStrength(strength, medication.measurementId, medication.formId);
  });
  protected readonly form = computed(() => lookupValue('medicationForms', this.item()?.medication?.formId));

  /** "120 Tablets", "480 mL" */
  protected amountOf({ amount, amountTypeId, amountMeasurementId, medication }: InventoryItemVM) {
    // Falsy unless the package is counted in pieces and its amount can be read as a number. A
    // 'qty' of '120' takes the first branch below, while 480 mL, or a quantity that isn't a
    // number, goes to `formatDose`.
    const number = amountTypeId === 'qty' && Exact.from(amount);
    const form = medication?.formId;
    // The non-breaking space keeps the number and its unit on one line.
    return number
      ? `${formatNumber(number)}\u00a0${dosageFormName(form, amount)}`
      : formatDose(amount, amountMeasurementId, form);
  }

  /**
   * Returns a row for every date, even one that isn't set. Then `at` is empty, and the template
   * decides what to show.
   */
  protected datesOf({ fillDate, expireDate, startDate, endDate, emptyOn }: InventoryItemVM) {
    return [
      { label: 'Fill Date', at: fillDate },
      { label: 'Expiration Date', at: expireDate },
      { label: 'Start Date', at: startDate },
      { label: 'End Date', at: endDate },
      { label: 'Date Emptied', at: emptyOn },
    ];
  }

  /**
   * The current package can't be made current again. The option stays in the menu but is disabled,
   * so the menu keeps its shape.
   */
  protected optionsOf({ isCurrent }: InventoryItemVM): MenuOption<'change' | 'delete'>[] {
    return [
      {
        id: 'change',
        label: 'Set as current',
        icon: 'swap-horizontal',
        permission: 'medication.inventory.update',
        disabled: isCurrent,
      },
      { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'medication.inventory.delete' },
    ];
  }

  /**
   * Making a package current sends a change for this one only. Nothing is dispatched here for the
   * package that was current before.
   */
  protected choose(choice: 'change' | 'delete', item: InventoryItemVM) {
    if (choice === 'delete') return this.delete(item);
    return this.store.dispatch(events.changeCurrentInventory({ id: item.id, changes: { isCurrent: true } }));
  }

  /**
   * Passes on the medication that was loaded with the package, which may be an earlier version.
   * The form looks up today's version by its batch. Without a medication nothing opens.
   */
  protected edit(medicationInventoryItem: InventoryItemVM) {
    const { medication } = medicationInventoryItem;
    if (medication) return openInventoryItemForm(this.overlay, { medication, medicationInventoryItem });
    return undefined;
  }

  /**
   * `emptyOn` alone decides the direction. The service gets the action creator to use, so that it
   * can serve several pages that each have their own events.
   */
  protected toggleEmpty(item: InventoryItemVM) {
    return item.emptyOn
      ? this.dates.markNotEmpty(item, events.markInventoryNotEmpty)
      : this.dates.markEmpty(item, events.markInventoryEmpty);
  }

  /**
   * Nothing is deleted unless `mayDelete` agrees. It can be asked straight away, because the page
   * has loaded the ledger of the package, whereas the list of packages has to fetch it first.
   */
  private async delete(item: InventoryItemVM) {
    if (!(await this.dates.mayDelete(item, events.markInventoryEmpty))) return;
    // The page would have nothing left to show, so the action carries the way back with it.
    const redirect = { pathSegments: [this.defaultHref()] };
    this.store.dispatch(events.deleteMedicationInventoryItem({ id: item.id, params: { redirect } }));
  }
}
