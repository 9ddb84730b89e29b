/*
 * Sets aside amounts from packages that were picked beforehand, all of one medication. The inputs
 * provide the medication and the packages; each package becomes a row without an amount, and on
 * saving each row becomes a record of its own. The rows are made from the packages as they were
 * passed in, while itemOf looks up their current state in the store for display and checks. Before
 * anything is created, mayEmpty can ask the user about packages that would be marked as empty.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { Medication } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { InventoryItemDestructionModalActions } from '../../../store/medication-administration/destructions';
import { InventoryItemVM, inventoryItemVMSelectors } from '../../../store/medications/inventory-views';
import { fields, note } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmMedicationNameComponent } from '../public/medication-name';
import { seesLedger } from '../public/count-steps';
import { VrmInventoryInfoComponent } from '../public/inventory-info';
import { mayEmpty, portionOf, recordsOf, SetAside, setAsideFields } from './set-aside';

const EXPLAINED =
  'For each inventory item below, enter the quantity that you are setting aside to be destroyed. Each will appear ' +
  'as a separate line item on the destruction record, once destroyed.';

/** Sets amounts of a medication aside for destruction. */
@Component({
  selector: 'vrm-inventory-item-destruction-modal',
  imports: [VrmFormModal, VrmInventoryInfoComponent, VrmMedicationNameComponent, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()">
      <ng-template vrmFormTemplate="medication">
        <!-- each package has its own strength -->
        <vrm-medication-name [hideStrength]="true" [hideVersion]="true" [medication]="medication()" />
      </ng-template>
      <ng-template vrmFormTemplate="medicationInventoryItemId" let-control>
        <b><vrm-inventory-info [inventoryItem]="itemOf(control().value())" [medication]="medication()" /></b>
      </ng-template>
    </vrm-form-modal>
  `,
  styles: `
    vrm-medication-name {
      font: var(--vrm-medication);
    }
  `,
})
export default class VrmInventoryItemDestructionModal {
  /**
   * Required inputs can't be read during construction. The values that depend on them are
   * therefore computed signals or functions that run later.
   */
  readonly medication = input.required<Medication>();
  /**
   * Only the source of the rows. Quantities are read through itemOf, since these objects may be
   * older than the store.
   */
  readonly inventoryItems = input.required<readonly InventoryItemVM[]>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly seesLedger = seesLedger();
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly pharmacies = this.store.selectSignal(entitySelectors('pharmacies').selectEntities);
  /**
   * Keyed by id, because a row knows just the id of its package.
   */
  private readonly packages = this.store.selectSignal(inventoryItemVMSelectors.selectViewModelsById);

  /** Follows the store, because colleagues go on giving doses. */
  protected readonly itemOf = (id: string | null) => this.packages()[id ?? ''];
  /**
   * The amounts start empty, unlike the 1 in the form for single items: several packages are
   * listed at once, and an amount nobody entered would look like a count.
   */
  protected readonly initialValues = computed(() => ({
    destructionItems: this.inventoryItems().map((item) => portionOf(item, '')),
  }));

  /**
   * Computed because the resident's id is read from the medication while the form is built. A
   * different medication produces a new form.
   */
  protected readonly form = computed(() =>
    recordForm<SetAside>({
      title: 'Create Destruction Items',
      residentId: this.medication().residentId,
      submit: 'Submit',
      permissionArea: 'medication.destructions',
      invalid: { title: 'Form field invalid' },
      saved: 'Destruction items created',
      request: { loading: 'Creating destruction items...' },
      fields: [
        ...fields<SetAside>(note(EXPLAINED, { tone: 'info' })),
        ...setAsideFields({
          medication: this.medication,
          itemOf: this.itemOf,
          emptyOnDestroy: { defaultValue: false },
        }),
      ],
      // Reads the medication and the packages at the moment of saving, so doses given while the
      // form was open are included.
      beforeSave: ({ record }) => mayEmpty(this.overlay, record, this.medication(), this.itemOf, this.seesLedger()),
      // All rows go out in one request. Resident, medication and pharmacy are looked up now, and a
      // pharmacy that isn't in the store leaves its name undefined.
      create: (setAside, params) =>
        InventoryItemDestructionModalActions.createMedicationDestructionItems({
          data: recordsOf(setAside, {
            resident: this.residents()[this.medication().residentId],
            medication: this.medication(),
            pharmacy: this.pharmacies()[this.medication().pharmacyId ?? '']?.name,
            // Days are converted with the time of the facility, which may be in another time zone
            // than the browser.
            startOfDay: (day) => this.ft.createDate(day),
          }),
          params,
        }),
    }),
  );
}
