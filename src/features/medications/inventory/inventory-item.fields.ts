/*
 * Builds the fields of the package form and the values that a new package starts with.
 * `inventoryItemFields` closes over one `Surroundings` object: rules about the facility, the
 * medication or earlier counts read from there, while rules about what the user has entered get
 * the item as an argument. `startOf` takes defaults from the prescription and `refillOf` takes
 * values from an earlier package. The form spreads the second over the first, so a key that
 * `refillOf` leaves out keeps its default.
 */
import { Exact } from '../../../core/doses/exact';
import { MeasuredMedication } from '../../../core/doses/dose';
import { isCountable } from '../../../core/doses/package-ledger';
import { stockedIn } from '../../../core/doses/pieces';
import { concentrationOf } from '../../../core/doses/units';
import { hasOwnUnit } from '../../../core/doses/with-units';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { Medication, MedicationInventoryItem } from '../../../data/entities/records';
import { amountMask } from '../../../ui/controls/masks';
import { Option } from '../../../ui/controls/option';
import {
  checkbox,
  facilityDate,
  fields,
  note,
  number,
  slot,
  select,
  ownStrength,
  text,
} from '../../../ui/forms/fields';
import { measurementOptions } from '../dose/measurements';
import { dosageFormName } from '../public/dosage-form-name';

export interface InventoryItemFormInputs {
  medication: Medication;
  /** The order that it was delivered for. It sets the pharmacy. */
  medicationOrderItem?: { id: string; pharmacyId: string | null };
  /** The package to edit. */
  medicationInventoryItem?: MedicationInventoryItem;
}

type Item = MedicationInventoryItem;

/** What the form needs to know about the facility and the medication. */
export interface Surroundings {
  medication: MeasuredMedication & { isNarcotic: boolean };
  /**
   * Functions instead of arrays, so that a select can read the list again after more contacts have
   * arrived.
   */
  pharmacies(): Option<string>[];
  prescribers(): Option<string>[];
  /** Open the forms to create a missing record. They resolve to its id. */
  newPharmacy(): Promise<string | undefined>;
  newPrescriber(): Promise<string | undefined>;
  /** The pharmacy that it was ordered from. */
  orderedFrom: string | null | undefined;
  /** Whether the facility counts narcotics. */
  areCounted: boolean;
  /** Whether this package was counted: the next count goes on from that, whatever it held at first. */
  wasCounted: boolean;
  /**
   * An ISO time in UTC. `yearAfter` has to return the same format, because the two are compared as
   * text.
   */
  openedAt: string;
  yearAfter(date: string): string;
}

const isPrescribed = ({ isOTC }: Item) => !isOTC;
/** Pharmacies also send packages whose dates don't fit together. */
const asSent = { half: true, keepsStored: true } as const;
/**
 * Gives the message if the text can't be read as an `Exact`, and false if it can.
 */
const plainNumber = (value: string) => !Exact.from(value) && 'Must be a number';

/**
 * For the measurement 'unit' the text comes from the medication form, for others it is the
 * abbreviation. An id without a lookup value gives an empty text.
 */
const unitOf = (id: Item['amountMeasurementId'], { formId }: MeasuredMedication) =>
  (id === 'unit' ? lookupValue('medicationForms', formId) : lookupValue('measurements', id, 'abbreviation')) ?? '';

/** Defaults for the first package of a medication. */
export const startOf = ({ measurementId, formId, strength }: MeasuredMedication): Partial<Item> => ({
  amountTypeId: lookupValue('medicationForms', formId, 'amountTypeId'),
  amountMeasurementId: stockedIn(measurementId, formId) ?? null,
  strength: strength ?? null,
});

/** A refill copies the previous package, with one refill less. */
export const refillOf = (last: Item): Partial<Item> => ({
  isOTC: last.isOTC,
  pharmacyId: last.pharmacyId,
  medicalProfessionalId: last.medicalProfessionalId,
  amountTypeId: last.amountTypeId,
  amount: last.dispensedAmount ?? last.amount,
  ...(last.amountMeasurementId && { amountMeasurementId: last.amountMeasurementId }),
  ...(last.refills ? { rxNumber: last.rxNumber, refills: last.refills - 1 } : {}),
});

/**
 * The constants at the top are worked out once per call, so labels and hints that depend on the
 * medication only change when the form builds its fields again. Callbacks that take an item follow
 * what is entered in the meantime.
 */
export function inventoryItemFields(surroundings: Surroundings) {
  const { medication, openedAt } = surroundings;
  const { measurementId, formId } = medication;
  const isUnit = measurementId === 'unit';
  // This asks about the medication's form, while `isQuantity` asks about the amount type chosen
  // for this package. The two can differ, so neither may stand in for the other.
  const isInPieces = lookupValue('medicationForms', formId, 'amountTypeId') === 'qty';
  const isQuantity = ({ amountTypeId }: Item) => amountTypeId === 'qty';
  // Spread into both the amount type and the amount, so that they lock together: a counted number
  // would mean something else under another type.
  const staysIfCounted = { disabledWhen: () => surroundings.wasCounted };
  return fields<Item>(
    slot('about'),
    {
      isOTC: checkbox('Over The Counter'),
      pharmacyId: select('Pharmacy', () => surroundings.pharmacies(), {
        required: true,
        visibleWhen: isPrescribed,
        // An order with a pharmacy decides this field. A null becomes undefined, which leaves the
        // choice to the user.
        fixedValue: () => surroundings.orderedFrom ?? undefined,
        noOptionsText: 'No pharmacies found',
        addOption: {
          label: 'New Pharmacy',
          permission: 'facility.contacts.create',
          open: () => surroundings.newPharmacy(),
        },
      }),
      medicalProfessionalId: select('Prescriber', () => surroundings.prescribers(), {
        required: true,
        noOptionsText: 'No prescribers found',
        addOption: {
          label: 'New Physician',
          permission: 'facility.contacts.create',
          open: () => surroundings.newPrescriber(),
        },
      }),
      rxNumber: text('Rx Number', { defaultValue: null, required: true, visibleWhen: isPrescribed, half: true }),
      refills: number('Refills', { required: true, min: 0, integer: true, half: true }),
    },
    note('Narcotics are counted by quantity or in mL. This package would not be counted.', {
      tone: 'warning',
      // The warning waits for a measurement, so a form that is still being filled in doesn't show
      // it too early.
      visibleWhen: (item) =>
        surroundings.areCounted && medication.isNarcotic && !!item.amountMeasurementId && !isCountable(item),
    }),
    {
      amountTypeId: select('Amount Type', lookups.amountTypes, { required: true, half: true, ...staysIfCounted }),
      amountMeasurementId: select('Measurement', measurementOptions, {
        // A quantity is complete without a measurement, because its unit is the dosage form.
        required: (item) => !isQuantity(item),
        half: true,
        // A counted package locks its measurement only where the amount is expressed in it. With
        // 'qty' a change here leaves the meaning of the counted number alone.
        disabledWhen: (item) => surroundings.wasCounted && !isQuantity(item),
      }),
      amount: text((item) => (isQuantity(item) ? 'Quantity' : 'Total Amount'), {
        defaultValue: null,
        required: true,
        half: true,
        hint: surroundings.wasCounted ? "It was counted, so this can't be changed" : 'in the container',
        ...staysIfCounted,
        mask: amountMask,
        rule: plainNumber,
        // The unit follows the chosen amount type. `dosageFormName` also gets the amount, as one
        // piece and several are named differently.
        unit: (item) =>
          isQuantity(item) ? dosageFormName(formId, item.amount) : unitOf(item.amountMeasurementId, medication),
      }),
      strength: ownStrength(isUnit ? 'Base Unit' : 'Unit Strength', {
        defaultValue: null,
        required: true,
        half: true,
        // A medication measured in 'unit' doesn't let the user choose: a strength that has its own
        // unit is kept, and anything else becomes '1'. For other measurements undefined leaves the
        // field open.
        fixedValue: ({ strength }) => (isUnit ? (hasOwnUnit(strength) ? strength : '1') : undefined),
        placeholder: concentrationOf(measurementId) ? 'e.g. 100/1' : 'e.g. 25, 5/325, 5-325',
        // A strength that brings its own unit gets no second one behind it.
        unit: ({ strength }) => (hasOwnUnit(strength) ? '' : unitOf(measurementId ?? null, medication)),
        hint: !isUnit && isInPieces ? `in a single ${dosageFormName(formId, 1).toLowerCase()}` : '',
      }),
      fillDate: facilityDate('Fill Date', {
        ...asSent,
        required: isPrescribed,
        latest: openedAt,
        // Suggests an expiration date only while there is none, so a date that was entered or
        // stored is not replaced. With the form opened on 2027-01-02, a fill date of 2026-05-04
        // gives 2027-05-04, while 2025-05-04 gives 2026-05-04, which has passed, so nothing is
        // filled in. The text comparison works because both sides are ISO times in UTC.
        onChange: ({ fillDate, expireDate }) => {
          const later = fillDate && !expireDate && surroundings.yearAfter(fillDate);
          // a package that is in use hasn't expired just because it was filled long ago
          return later && later > openedAt ? { expireDate: later } : undefined;
        },
      }),
      expireDate: facilityDate('Expiration Date', {
        ...asSent,
        required: isPrescribed,
        // Over the counter packages have no lower limit, as their fill date isn't required either.
        earliest: ({ isOTC, fillDate }) => (isOTC ? undefined : fillDate),
      }),
      startDate: facilityDate('Start Date', {
        ...asSent,
        // Start and end limit each other, so the order is checked whichever of the two is entered
        // last.
        earliest: ({ fillDate }) => fillDate,
        latest: ({ endDate }) => endDate,
      }),
      endDate: facilityDate('End Date', { ...asSent, earliest: ({ startDate }) => startDate }),
    },
  );
}
