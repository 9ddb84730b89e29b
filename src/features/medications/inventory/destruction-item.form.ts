/*
 * Creates or corrects items that are set aside for destruction, with or without a known resident.
 * The answers build on each other: resident, medication and packages are chosen in turn, and
 * changing an earlier one resets the later ones through startAnew. The chosen packages become rows
 * in portionsOf, and recordsOf turns the rows into records. For a correction, stored translates
 * the item into a draft, and itemFrom reduces the result to what may be changed. The ids in the
 * options' chosen signal must follow the draft, because they decide what is loaded.
 */
import { Component, computed, inject, input, OnInit, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { stockedIn } from '../../../core/doses/pieces';
import { total } from '../../../core/doses/package-ledger';
import { lookupValue } from '../../../core/lookups/lookups';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { Medication, MedicationDestructionItem } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { MedicationDestructionItemFormActions } from '../../../store/medication-administration/destructions';
import { inventoryItemVMSelectors } from '../../../store/medications/inventory-views';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { emptied } from '../../../ui/forms/emptied';
import { fields, Item, select, multiSelect, yesNo } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmMedicationTitle } from '../public/medication-title';
import { seesLedger } from '../public/count-steps';
import { VrmInventoryInfoComponent } from '../public/inventory-info';
import { DestructionOptions } from './destruction-options';
import { mayEmpty, numberIn, Portion, portionOf, recordsOf, SetAside, setAsideFields } from './set-aside';

/**
 * The draft of the form. inventoryItems holds the ids of the chosen packages, while
 * destructionItems from SetAside holds the rows with their amounts; portionsOf keeps the two in
 * step.
 */
interface Found extends SetAside {
  /**
   * Null until the question is answered, which hides the other fields. False is an answer, too,
   * and shows those for something unknown.
   */
  isKnown: boolean | null;
  residentId: string | null;
  medicationId: string | null;
  inventoryItems: string[];
}
const events = MedicationDestructionItemFormActions;

/** An item without a package, such as a single tablet that was found. */
const loose = ({ formId, strength, measurementId }: Partial<Medication> = {}): Portion => ({
  medicationInventoryItemId: null,
  amountTypeId: lookupValue('medicationForms', formId, 'amountTypeId') ?? 'qty',
  amount: '1',
  strength: strength ?? null,
  measurementId: stockedIn(measurementId, formId) ?? null,
  rxNumber: null,
  fillDate: null,
  pharmacy: null,
});
/** Whoever corrects where an amount comes from doesn't mean another amount. */
const withAmountOf = ([before]: readonly Portion[], portion: Portion): Portion =>
  before?.amountTypeId === portion.amountTypeId ? { ...portion, amount: before.amount } : portion;
/** The other fields appear after the first question was answered. */
const onceAnswered = (item: Item): Item => ({
  ...item,
  // Compares with null because false must pass. A field's own condition still applies afterwards.
  visibleWhen: (found: Found) => found.isKnown !== null && (!item.visibleWhen || item.visibleWhen(found)),
});
/** Adds or corrects items for destruction, even if their resident is unknown. */
@Component({
  selector: 'vrm-medication-destruction-item-form',
  imports: [VrmFormModal, VrmInventoryInfoComponent, VrmMedicationTitle, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form" [initialValues]="initialValues" [record]="stored()">
      <ng-template vrmFormTemplate="medication">
        @if (medication(); as medication) {
          <vrm-medication-title [medication]="medication" />
        }
      </ng-template>
      <ng-template vrmFormTemplate="medicationInventoryItemId" let-control>
        <b><vrm-inventory-info [inventoryItem]="itemOf(control().value())" [medication]="medication()" /></b>
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmMedicationDestructionItemFormPage implements OnInit {
  /** The item to edit. */
  readonly item = input<MedicationDestructionItem>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly seesLedger = seesLedger();
  private readonly store = inject(Store);
  /**
   * Can be read only once the view exists, as a required view child throws before that. Code that
   * runs while the component is constructed must therefore not call medication().
   */
  private readonly frame = viewChild.required<VrmFormModal<Found>>(VrmFormModal);
  private readonly residents = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly medications = this.store.selectSignal(MedicationsSelectors.selectEntities);
  private readonly packages = this.store.selectSignal(inventoryItemVMSelectors.selectViewModelsById);
  private readonly pharmacies = this.store.selectSignal(entitySelectors('pharmacies').selectEntities);
  private readonly options = new DestructionOptions();

  /**
   * A new item starts with one row that belongs to no package. There is always at least this row,
   * also after all packages are deselected.
   */
  protected readonly initialValues = { destructionItems: [loose()] };
  /**
   * The item in the shape of the draft, or undefined when a new one is created.
   */
  protected readonly stored = computed((): (Found & { id: string }) | undefined => {
    const item = this.item();
    if (!item) return undefined;
    const { id, residentId, medicationId, medicationInventoryItemId, medicationDetails } = item;
    const { reason, emptyOnDestroy, notes, amountTypeId, amount, strength, measurementId } = item;
    // Covers an item without details. The defaults replace only what is undefined; a null stays
    // null anyway.
    const { nameOrDescription = null, rxNumber = null, fillDate = null, pharmacy = null } = medicationDetails ?? {};
    const portion = { amountTypeId: amountTypeId ?? 'qty', amount: amount ?? '', strength, measurementId };
    // The first answer isn't recorded and is derived instead: either id is enough for Yes, and an
    // item with neither is opened as unknown. Its one package becomes a list of one, because the
    // field allows several.
    return {
      id,
      isKnown: !!(residentId ?? medicationId),
      residentId,
      medicationId,
      inventoryItems: medicationInventoryItemId ? [medicationInventoryItemId] : [],
      reason: reason!,
      emptyOnDestroy,
      nameOrDescription,
      notes,
      destructionItems: [{ ...portion, medicationInventoryItemId, rxNumber, fillDate, pharmacy }],
    };
  });

  /**
   * The package as the form should count it. Both the displayed info and the checks of the amounts
   * use this function, so that they agree on what is left.
   */
  protected readonly itemOf = (id: string | null) => {
    const found = this.packages()[id ?? ''];
    // For a new item all of these are undefined, and the package is returned as it is. An amount
    // of another type can't be added to the expected quantity, so the types have to match.
    const { medicationInventoryItemId, amountTypeId, amount, emptyOnDestroy } = this.item() ?? {};
    // what the item to edit has taken out of the package is still to be divided
    const isOwn = found && medicationInventoryItemId === id && amountTypeId === found.amountTypeId && !emptyOnDestroy;
    // With 0 expected in the package and 30 in the item, 30 can be divided again. The package is
    // copied, because the original belongs to the store.
    return isOwn ? { ...found, expectedQuantity: total([found.expectedQuantity, numberIn(amount)]) } : found;
  };
  /**
   * Looks the medication up in the current draft on each call, so it changes with the user's
   * choice. It is undefined while none is chosen or the chosen one isn't loaded.
   */
  protected readonly medication = () => this.medications()[this.frame().draft.record().medicationId ?? ''];

  protected readonly form = recordForm<Found, Partial<MedicationDestructionItem>>({
    title: ['Create Destruction Item', 'Update Destruction Item'],
    submit: 'Submit',
    permissionArea: 'medication.destructions',
    saving: ['Creating medication destruction item...', 'Updating medication destruction item...'],
    saved: ['Medication destruction item created successfully!', 'Medication destruction item updated successfully!'],
    fields: [
      ...fields<Found>({
        isKnown: yesNo('Do you know the resident and medication?', {
          required: true,
          onChange: (found, before) => this.startAnew(found, before, 'isKnown'),
        }),
        residentId: select('Resident', ({ residentId }) => this.options.residents(residentId), {
          noOptionsText: 'No residents',
          placeholder: 'Select a Resident',
          detailed: true,
          // Resident, medication and packages form a chain: each field appears only when the one
          // before it has a value.
          visibleWhen: ({ isKnown }) => isKnown,
          onChange: (found, before) => this.startAnew(found, before, 'residentId'),
        }),
        medicationId: select('Medication', (found) => this.options.medications(found), {
          placeholder: 'Pick a Medication',
          noOptionsText: 'This resident has no medications',
          visibleWhen: ({ residentId }) => residentId,
          onChange: (found, before) => this.startAnew(found, before, 'medicationId'),
        }),
        inventoryItems: multiSelect('Inventory Items', ({ inventoryItems }) => this.options.packages(inventoryItems), {
          noOptionsText: "It doesn't look like you have any non-empty inventory items for this medication.",
          visibleWhen: ({ medicationId }) => medicationId,
          // A correction changes one record, and itemFrom reads only the first row. Two packages
          // are possible for a moment while one is swapped for another, so this is a rule for
          // saving and doesn't prevent the choice.
          rule: (ids) => !!this.item() && ids.length > 1 && 'Edit one item here. Add the others separately',
          onChange: (found) => this.portionsOf(found),
        }),
      }),
      ...setAsideFields<Found>({
        medication: this.medication,
        itemOf: this.itemOf,
        emptyOnDestroy: { visibleWhen: ({ inventoryItems }) => inventoryItems.length },
        // Without a chosen medication there is no name to copy, so the user describes what was
        // found.
        isDescribed: ({ medicationId }) => !medicationId,
        needsNotes: ({ isKnown }) => !isKnown,
      }).map(onceAnswered),
    ],
    // Gets itemOf rather than the plain packages, so that the question about what is left also
    // takes the item's own amount into account.
    beforeSave: ({ record }) => mayEmpty(this.overlay, record, this.medication(), this.itemOf, this.seesLedger()),
    create: (found, params) => events.createMedicationDestructionItems({ data: this.recordsOf(found), params }),
    // Only the draft is needed, as itemFrom compares it with the item itself.
    toStored: (_, found) => this.itemFrom(found),
    update: events.updateMedicationDestructionItem,
  });

  /**
   * Inputs have no values yet during construction, so the loading for an item to edit can't start
   * earlier.
   */
  ngOnInit() {
    const { residentId = null, medicationId = null } = this.item() ?? {};
    this.options.chosen.set({ residentId, medicationId });
  }

  /** Resets everything that depends on the changed answer. */
  private startAnew(now: Found, before: Found, changed: 'isKnown' | 'residentId' | 'medicationId') {
    // Only a newly chosen medication can fill the row. After a change of the resident or of the
    // first answer, no medication is left.
    const medication = changed === 'medicationId' ? this.medications()[now.medicationId ?? ''] : undefined;
    // The two texts name the state that is left and the one that is entered, such as "isKnown
    // true" and "isKnown false". The resident survives unless the first question was the one that
    // changed.
    const next = emptied(before, [`${changed} ${before[changed]}`, `${changed} ${now[changed]}`], {
      residentId: changed === 'isKnown' ? null : now.residentId,
      medicationId: medication?.id ?? null,
      inventoryItems: [],
      nameOrDescription: null,
      emptyOnDestroy: false,
      destructionItems: [withAmountOf(before.destructionItems, loose(medication))],
    });
    // Takes the ids from the result and not from the user's change: going back to an earlier
    // answer can bring back a resident and medication, and the lists must be loaded for these.
    this.options.chosen.set({ residentId: next.residentId, medicationId: next.medicationId });
    return next;
  }

  /** A row for each package, sorted by number. Existing rows keep their values when a package is added. */
  private portionsOf({ inventoryItems, medicationId, destructionItems, emptyOnDestroy }: Found): Partial<Found> {
    // Finds a row by its package, since positions shift when a package with a lower number is
    // added.
    const typed = (id: string) => destructionItems.find((portion) => portion.medicationInventoryItemId === id);
    // A single row inherits the amount typed before: 45 entered without a package stays 45 when
    // the first package of the same amount type is chosen. With a second package in a new item,
    // the added row starts at 1, or the 45 would be counted twice.
    const isOne = !!this.item() || inventoryItems.length <= 1;
    const added = (portion: Portion) => (isOne ? withAmountOf(destructionItems, portion) : portion);
    // Ids whose package isn't in the store are dropped. flatMap makes a new array, so sorting it
    // doesn't reorder the draft's own list.
    const portions = inventoryItems
      .flatMap((id) => this.packages()[id] ?? [])
      .sort((a, b) => a.itemNumber - b.itemNumber)
      .map((item) => typed(item.id) ?? added(portionOf(item, '1')));
    // Without a package the row falls back to a loose one, and the tick for emptying is removed:
    // its field is hidden then, and a value nobody sees must not be saved.
    return portions.length
      ? { destructionItems: portions, emptyOnDestroy }
      : { destructionItems: [added(loose(this.medications()[medicationId ?? '']))], emptyOnDestroy: false };
  }

  private recordsOf(found: Found) {
    // Undefined for something unknown, and then there is no pharmacy name either.
    const medication = this.medications()[found.medicationId ?? ''];
    return recordsOf(found, {
      resident: this.residents()[found.residentId ?? ''],
      medication,
      pharmacy: this.pharmacies()[medication?.pharmacyId ?? '']?.name,
      startOfDay: (day) => this.ft.createDate(day),
    });
  }

  /** Resident and medication stay as recorded unless the user changes them. */
  private itemFrom(found: Found): Partial<MedicationDestructionItem> {
    // Relies on an item being there, so this method is for corrections only.
    const item = this.item()!;
    // The ids and details are taken out of the record, so that they can be put back one by one
    // below. The rule for the packages ensures that there is one record.
    const [{ residentId, residentDetails, medicationId, medicationBatchId, medicationDetails, ...others }] =
      this.recordsOf(found) as [ReturnType<typeof recordsOf>[0]];
    const isSameMedication = found.medicationId === item.medicationId;
    // Keeps the recorded name of an unchanged medication, even if it can't be looked up any more.
    // The check for an id is needed because two nulls are equal as well: for something unknown,
    // the description that was just typed has to win.
    const nameOrDescription =
      found.medicationId && isSameMedication ? item.medicationDetails?.nameOrDescription : undefined;
    // The status comes after the others to override the one for new items. Spreading false adds no
    // keys, so an unchanged resident or medication is missing from the changes altogether.
    return {
      ...others,
      status: item.status,
      ...(found.residentId !== item.residentId && { residentId, residentDetails }),
      ...(!isSameMedication && { medicationId, medicationBatchId }),
      medicationDetails: { ...medicationDetails, ...(nameOrDescription && { nameOrDescription }) },
    };
  }
}
