/*
 * Shows the form that adds a package to a medication or edits one, and dispatches the result. Its
 * state is derived with signals: today's prescription and the newest earlier package feed
 * `initialValues`, the package being edited feeds `stored`, and `form` builds fields and submit
 * actions around them. `ngOnInit` requests the prescriber and, for a new package, the newest
 * earlier one. When that request completes, `last` is set and the start values are worked out
 * again. The strength is prefilled only if all known sources agree on it.
 */
import { Component, computed, inject, input, OnInit, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationStrength } from '../../../core/doses/texts';
import { isSameStrength, strengthWithUnit } from '../../../core/doses/with-units';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { MedicationInventoryItem } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { NewMedicationInventoryFormActions } from '../../../store/medications/inventory-pages';
import { inventoryCountVMSelectors } from '../../../store/medications/inventory-views';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { MedicalProfessionalsSelectors } from '../../../store/contacts/medical-professionals';
import { PharmaciesSelectors } from '../../../store/contacts/pharmacies';
import { CurrentFacility } from '../../../store/session/current-facility';
import { loadNote } from '../../../ui/controls/load-note';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { pharmacyOptions, professionalNames } from '../../contacts/public/contact-names';
import { openMedicalProfessionalForm, openPharmacyForm } from '../../contacts/public/open-contacts';
import { VrmDoseLines } from '../public/dose-lines';
import { VrmMedicationTitle } from '../public/medication-title';
import { InventoryItemFormInputs, inventoryItemFields, refillOf, startOf } from './inventory-item.fields';

type Item = MedicationInventoryItem;
const events = NewMedicationInventoryFormActions;

/** Adds or edits a package of a medication. */
@Component({
  selector: 'vrm-inventory-item-form',
  imports: [VrmDoseLines, VrmFormModal, VrmMedicationTitle, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()" [record]="stored()">
      <ng-template vrmFormTemplate="about">
        <vrm-medication-title [medication]="current()" />
        <vrm-dose-lines [batchId]="current().batchId" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmInventoryItemFormPage implements OnInit {
  /**
   * Its `batchId` links the form to the prescription. The rest serves as a fallback until the
   * store has the batch, and for noticing that the strength has changed since the form opened.
   */
  readonly medication = input.required<InventoryItemFormInputs['medication']>();
  readonly medicationOrderItem = input<InventoryItemFormInputs['medicationOrderItem']>();
  /**
   * Present when a package is edited. Then its own values are shown and no earlier package is
   * requested.
   */
  readonly medicationInventoryItem = input<Item>();

  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly settings = inject(CurrentFacility).settings;
  private readonly store = inject(Store);
  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectByBatchId);
  /** The version that applies now. Colleagues may change the prescription while the form is open. */
  protected readonly current = computed(
    () => this.prescriptions()[this.medication().batchId]?.version ?? this.medication(),
  );
  /**
   * What was shown when the form opened may be of another strength than today's prescription, and a package may be for what is
   * planned. After a change, the pharmacy may still deliver what it had filled before. The user then reads it from the package: a
   * wrong one changes every dose.
   */
  private readonly isStrengthKnown = computed(() => {
    // Without the batch in the store `version` is undefined and the comparison of versions below
    // passes. The check that `versions` is ready keeps the result false until the request has been
    // answered.
    const { version, planned = [] } = this.prescriptions()[this.medication().batchId] ?? {};
    // The version that the form was opened with and the planned ones all have to match today's
    // strength. Opened with '5' while today's version says '10', the result is false and the user
    // has to enter the strength.
    const others = [this.medication(), ...planned.map((one) => one.version)];
    const { strength, measurementId } = this.current();
    // A package stores its strength with a unit, such as '5 mg', while the prescription may hold
    // just '5'. `isSameStrength` therefore gets the measurement too, where a plain comparison
    // would see a difference.
    const delivered = this.last()?.strength;
    return (
      this.versions.state() === 'ready' &&
      (!delivered || isSameStrength(delivered, strength, measurementId)) &&
      others.every((one) => !version || medicationStrength(one) === medicationStrength(version))
    );
  });
  private readonly counts = this.store.selectSignal(
    inventoryCountVMSelectors.selectMedicationInventoryItemCountVMsByInventoryId,
  );
  private readonly allPharmacies = this.store.selectSignal(PharmaciesSelectors.selectAll);
  /**
   * The selector depends on the resident, so the outer signal holds another signal. Reading the
   * professionals takes two calls: `this.professionals()()`.
   */
  private readonly professionals = computed(() =>
    this.store.selectSignal(
      MedicalProfessionalsSelectors.selectMedicalProfessionalsWithResidentId(this.current().residentId),
    ),
  );
  /**
   * Its state also feeds `loadNote`, which adds entries to the pharmacy and prescriber lists.
   */
  private readonly contacts = loader('contacts', () => [
    events.loadPharmacies(),
    events.getResidentMedicalProfessionals({ residentId: this.medication().residentId }),
  ]);
  /** The page may only know the version of an earlier dose or package. */
  private readonly versions = loader('prescription', () => {
    // Asks for the whole batch and not just the active version, because `isStrengthKnown` also
    // compares the planned ones.
    const query = { batchId: this.medication().batchId, $eager: WITH_SCHEDULES };
    return events.getMedicationVersions({ params: { query } });
  });
  /**
   * Undefined for a new package. Defaults come first, so they only fill in keys that the package
   * lacks.
   */
  protected readonly stored = computed(
    () => this.medicationInventoryItem() && { ...startOf(this.current()), ...this.medicationInventoryItem()! },
  );

  /**
   * The newest package, from which a new one copies its values. Loaded once, so that later changes don't affect the
   * open form.
   */
  private readonly last = signal<Item | undefined>(undefined);
  /**
   * Later spreads win, so the order matters. `refillOf` carries no strength and can't undo the
   * null before it, but its prescriber replaces the one of the prescription. If the last package
   * had 3 refills, the new one starts with 2 and the same Rx number. If it had 0, neither is
   * copied and the user enters both. The ids come last, so the package belongs to today's version
   * even if the last one belonged to an earlier version.
   */
  protected readonly initialValues = computed((): Partial<Item> => {
    const { id, batchId, medicalProfessionalId } = this.current();
    const last = this.last();
    const order = this.medicationOrderItem();
    return {
      ...startOf(this.current()),
      ...(!this.isStrengthKnown() && { strength: null }),
      medicalProfessionalId,
      ...(last && refillOf(last)),
      ...(order && { medicationOrderItemId: order.id }),
      medicationId: id,
      medicationBatchId: batchId,
    };
  });

  /**
   * The pharmacy that the form starts with: that of the order, else of the edited package, else
   * the one copied from the last package.
   */
  private readonly pharmacyId = computed(
    () => this.medicationOrderItem()?.pharmacyId ?? (this.stored() ?? this.initialValues()).pharmacyId,
  );

  /**
   * Built again when today's prescription or an input changes. Settings and counts are read
   * untracked, so a change in them alone doesn't rebuild a form that is being filled in. They are
   * read afresh, as is `openedAt`, whenever something else rebuilds it.
   */
  protected readonly form = computed(() =>
    recordForm<Item>({
      title: ['Add New Inventory Item', 'Update Inventory Item'],
      residentId: this.medication().residentId,
      submit: ['Create', 'Update'],
      permissionArea: 'medication.inventory',
      invalid: 'Validation Error: Fields marked in red are not valid. Please correct them before submitting.',
      fields: inventoryItemFields({
        medication: this.current(),
        // The list is read inside the function, so it is current each time the select asks for it.
        pharmacies: () => [...pharmacyOptions(this.allPharmacies()), ...loadNote(this.contacts, this.pharmacyId())],
        prescribers: () => this.prescribers(),
        newPharmacy: async () => (await openPharmacyForm(this.overlay))?.id,
        newPrescriber: async () =>
          (await openMedicalProfessionalForm(this.overlay, { residentId: this.current().residentId }))?.id,
        orderedFrom: this.medicationOrderItem()?.pharmacyId,
        areCounted: !!untracked(this.settings)['general.medication.inventoryCount']?.value,
        wasCounted: !!untracked(this.counts)[this.medicationInventoryItem()?.id ?? '']?.length,
        openedAt: this.ft.createDateTime().toUTC().toISO()!,
        // Adds a calendar year, not 365 days, and converts to UTC last to match the format of
        // `openedAt`.
        yearAfter: (date) => this.ft.convertDateTime(date).plus({ years: 1 }).toUTC().toISO()!,
      }),
      // `refillOf` may have copied a pharmacy and Rx number before the user ticked Over The
      // Counter, which hides both fields. They are taken out here and put back only for a
      // prescribed package, so hidden values aren't saved.
      create: ({ pharmacyId, rxNumber, ...item }, params) =>
        events.createMedicationInventoryItem({
          medicationInventoryItem: { ...this.withUnit(item), ...(!item.isOTC && { pharmacyId, rxNumber }) },
          params,
        }),
      // shown with today's version of the prescription
      update: ({ id, changes, params }) =>
        events.updateMedicationInventoryItem({
          id,
          changes: { ...this.withUnit(changes), medicationId: this.current().id },
          params,
        }),
    }),
  );

  /**
   * The required input can be read here, as Angular sets inputs before this hook but after the
   * constructor.
   */
  ngOnInit() {
    const { batchId, medicalProfessionalId } = this.current();
    // who prescribed it may care for other residents only
    const params = { errorMessages: { skip: true } };
    if (medicalProfessionalId) this.store.dispatch(events.fetchPrescriber({ id: medicalProfessionalId, params }));
    if (this.medicationInventoryItem()) return;
    // The newest package is the one with the highest `itemNumber`, so one record in descending
    // order is enough.
    const query = { medicationBatchId: batchId, $limit: 1, $sort: { itemNumber: -1 as const } };
    const selectLast = MedicationInventoryItemsSelectors.selectLastMedicationInventoryItem(batchId);
    // once the answer is in the store
    const onComplete = () => this.last.set(untracked(this.store.selectSignal(selectLast)));
    // If the batch has no package yet, `last` stays undefined and the start values come from the
    // prescription alone.
    this.store.dispatch(events.getLastMedicationInventoryItem({ params: { query, onComplete } }));
  }

  /**
   * Completes the strength with the unit of today's prescription before it is saved. An update may
   * hold only some fields: if the strength isn't among them, the item is returned as it is, so the
   * patch doesn't gain a strength that nobody changed.
   */
  private withUnit<T extends Partial<Item>>(item: T): T {
    if (item.strength === undefined) return item;
    return { ...item, strength: strengthWithUnit(item.strength, this.current().measurementId) };
  }

  /** The resident's professionals, who prescribed the medication, and the prescriber of an earlier package. */
  private prescribers() {
    const { resident, other } = this.professionals()();
    const nameOf = professionalNames([...resident, ...other]);
    const optionOf = (person: (typeof other)[number], unlisted: boolean) => ({
      id: person.id,
      name: nameOf(person),
      isName: true,
      unlisted,
    });
    // Nobody is left out. Archived professionals of the resident, and others who didn't prescribe
    // the medication, are only marked `unlisted`, so that an id copied from an earlier package
    // still finds its name.
    return [
      ...resident.map((person) => optionOf(person, !!person.archivedAt)),
      ...other.map((person) => optionOf(person, person.id !== this.current().medicalProfessionalId)),
      ...loadNote(this.contacts, (this.stored() ?? this.initialValues()).medicalProfessionalId),
    ];
  }
}
