import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationName } from '../../../core/doses/texts';
import { countedIn } from '../../../core/doses/units';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { Medication, MedicationDestructionItem } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { InventoryItemDestructionModalActions } from '../../../store/medication-logs/destructions';
import { InventoryItemVM } from '../../../store/medication-logs/inventory-views';
import { area, check, choice, fields, note, own, place, rows, select, text } from '../../../ui/forms/fields';
import { VrmOwn } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { VrmMedicationTitle } from '../frame/medication-title';
import { measurementOptions } from '../dose/measurements';
import { piecesOf } from '../public/pieces';
import { VrmInventoryInfoComponent } from './inventory-info';
import { plainNumber } from './inventory-item.fields';

interface Portion {
  medicationInventoryItemId: string;
  amountTypeId: LookupId<'amountTypes'>;
  amount: string;
  strength: string | null;
  measurementId: LookupId<'measurements'> | null;
}
interface Destruction {
  reason: LookupId<'medicationDestructionItemReasons'>;
  emptyOnDestroy: boolean;
  destructionItems: Portion[];
  notes: string;
}

const EXPLAINED =
  'For each inventory item below, enter the quantity that you are setting aside to be destroyed. Each will appear ' +
  'as a separate line item on the destruction record, once destroyed.';

/** Sets aside parts of a medication that leave use, to be destroyed before a witness. */
@Component({
  selector: 'vrm-inventory-item-destruction-modal',
  imports: [VrmFormModal, VrmInventoryInfoComponent, VrmMedicationTitle, VrmOwn],
  template: `
    <vrm-form-modal [form]="form()" [given]="given()">
      <ng-template vrmOwn="medication">
        <vrm-medication-title [medication]="medication()" />
      </ng-template>
      <ng-template vrmOwn="medicationInventoryItemId" let-control>
        <b><vrm-inventory-info [inventoryItem]="itemOf(control().value())" [medication]="medication()" /></b>
      </ng-template>
    </vrm-form-modal>
  `,
})
export class VrmInventoryItemDestructionModal {
  readonly medication = input.required<Medication>();
  readonly inventoryItems = input.required<readonly InventoryItemVM[]>();

  private readonly ft = inject(FacilityTimeService);
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly pharmacies = this.store.selectSignal(entitySelectors('pharmacies').selectEntities);

  protected readonly given = computed(() => ({
    destructionItems: this.inventoryItems().map((item): Portion => ({
      medicationInventoryItemId: item.id,
      amountTypeId: item.amountTypeId ?? 'qty',
      amount: '',
      strength: item.strength,
      measurementId: item.amountMeasurementId,
    })),
  }));

  protected readonly form = computed(() =>
    recordForm<Destruction>({
      title: 'Create Destruction Items',
      submit: 'Submit',
      may: 'medication.destructions',
      invalid: { title: 'Form field invalid' },
      saved: 'Destruction items created',
      request: { loading: 'Creating destruction items...' },
      fields: fields<Destruction>(
        note(EXPLAINED, { tone: 'info' }),
        {
          reason: select('Reason for Destruction', lookups.medicationDestructionItemReasons, { needed: true }),
          emptyOnDestroy: check('Set inventory items to empty after destruction', { start: true }),
        },
        place('medication'),
        {
          destructionItems: rows<Portion, Destruction>('Item', this.portion(), { closed: true }),
          notes: area('Notes'),
        },
      ),
      create: (destruction, params) =>
        InventoryItemDestructionModalActions.createMedicationDestructionItems({
          data: destruction.destructionItems.map((portion) => this.recordOf(portion, destruction)),
          params,
        }),
      update: () => {
        throw new Error('What is set aside is not changed here');
      },
    }),
  );

  protected itemOf(id: string) {
    return this.inventoryItems().find((item) => item.id === id);
  }

  /** What the item says of itself is not asked again. */
  private portion() {
    const { formId } = this.medication(),
      itemOf = ({ medicationInventoryItemId }: Portion) => this.itemOf(medicationInventoryItemId),
      unitOf = ({ amountTypeId, measurementId, amount }: Portion) =>
        amountTypeId === 'qty' || measurementId === 'unit'
          ? piecesOf(formId, amount)
          : (lookupValue('measurements', countedIn(measurementId), 'abbreviation') ?? '');
    return fields<Portion>({
      medicationInventoryItemId: own('Item'),
      amountTypeId: choice('Amount Type', lookups.amountTypes, { needed: true }),
      amount: text(({ amountTypeId }) => (amountTypeId === 'qty' ? 'Quantity' : 'Total'), {
        needed: true,
        half: true,
        rule: plainNumber,
        unit: unitOf,
      }),
      measurementId: select('Measurement', measurementOptions, {
        half: true,
        fixed: (portion) => itemOf(portion)?.amountMeasurementId ?? undefined,
      }),
      strength: text('Unit Strength', {
        start: null,
        half: true,
        fixed: (portion) => itemOf(portion)?.strength ?? undefined,
      }),
    });
  }

  private recordOf(portion: Portion, { reason, notes, emptyOnDestroy }: Destruction) {
    const { id: medicationId, batchId, residentId, ...medication } = this.medication(),
      resident = this.residents()[residentId],
      item = this.itemOf(portion.medicationInventoryItemId),
      pharmacy = item?.pharmacy ?? this.pharmacies()[medication.pharmacyId ?? ''];
    return {
      residentId,
      medicationId,
      medicationBatchId: batchId,
      medicationInventoryItemId: portion.medicationInventoryItemId,
      residentDetails: {
        name: resident ? `${resident.firstName} ${resident.lastName}` : null,
        birthDate: resident?.birthDate ?? null,
      },
      medicationDetails: {
        nameOrDescription: medicationName(medication),
        rxNumber: item?.rxNumber ?? null,
        fillDate: item?.fillDate ? this.ft.createDate(item.fillDate).toUTC().toISO() : null,
        pharmacy: pharmacy?.name ?? null,
      },
      amountTypeId: portion.amountTypeId,
      amount: portion.amount,
      strength: portion.strength || medication.strength || null,
      measurementId: portion.measurementId ?? medication.measurementId,
      reason,
      notes,
      emptyOnDestroy,
      status: 'ready-for-destruction',
    } satisfies Partial<MedicationDestructionItem>;
  }
}
