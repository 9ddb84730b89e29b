import { DateTime } from 'luxon';
import { Exact } from '../../../core/doses/exact';
import { isCountable, total } from '../../../core/doses/package-ledger';
import { stockedIn } from '../../../core/doses/pieces';
import { medicationName } from '../../../core/doses/texts';
import { countedIn } from '../../../core/doses/units';
import { hasOwnUnit, strengthWithUnit } from '../../../core/doses/with-units';
import { fullName } from '../../../core/helpers/person-names';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { Medication, MedicationDestructionItem, Resident } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import { amountMask } from '../../../ui/controls/masks';
import { textarea, checkbox, choice, fields, hidden, custom, slot, rows, select, text } from '../../../ui/forms/fields';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { measurementOptions } from '../dose/measurements';
import { LEFT_UNKNOWN, STAYS_LISTED } from '../public/count-steps';
import { countedText } from '../public/counted';
import { dosageFormName } from '../public/dosage-form-name';

type Item = MedicationDestructionItem;

/** An amount from one package, or without a package. Each becomes an item for destruction. */
export interface Portion {
  medicationInventoryItemId: string | null;
  amountTypeId: LookupId<'amountTypes'>;
  amount: string;
  strength: string | null;
  measurementId: LookupId<'measurements'> | null;
  /** Copied from the package, so that the record keeps them. */
  rxNumber: string | null;
  fillDate: string | null;
  pharmacy: string | null;
}
export interface SetAside {
  reason: LookupId<'medicationDestructionItemReasons'>;
  emptyOnDestroy: boolean;
  nameOrDescription: string | null;
  destructionItems: Portion[];
  notes: string | null;
}

export const portionOf = (item: InventoryItemVM, amount: string): Portion => ({
  medicationInventoryItemId: item.id,
  amountTypeId: item.amountTypeId ?? 'qty',
  amount,
  strength: item.strength,
  measurementId: item.amountMeasurementId,
  rxNumber: item.rxNumber,
  fillDate: item.fillDate,
  pharmacy: item.pharmacy?.name ?? null,
});

interface Surroundings<T> {
  /** A function, because the medication may change while the form is open. */
  medication(): Medication | undefined;
  itemOf(id: string | null): InventoryItemVM | undefined;
  emptyOnDestroy: { defaultValue?: boolean; visibleWhen?(record: T): unknown };
  /** Shows a description field if the medication is unknown. */
  isDescribed?(record: T): unknown;
  needsNotes?(record: T): unknown;
}

/** An amount as it was typed: "1,000" is one thousand. */
export const numberIn = (amount: string | null | undefined) => Exact.from(amount)?.toNumber() ?? 0;

/** Totals that aren't counted are compared with what was in the package at first. */
function leftIn(item: InventoryItemVM) {
  const atFirst = Exact.from(item.amount)?.toNumber();
  return atFirst !== undefined && isCountable(item) ? item.expectedQuantity : atFirst;
}

/** Whether a package is empty when this amount has left it. */
function takesAll({ amount, amountTypeId }: Portion, item: InventoryItemVM | undefined) {
  if (!item || amountTypeId !== item.amountTypeId) return false;
  const [taken, all] = [Exact.from(amount), Exact.from(leftIn(item))];
  return !!taken && !taken.isZero && !!all && taken.compare(all) >= 0;
}

/** A package of 25 tablets can't lose 500. */
function tooMuch(amount: string, portion: Portion, item: InventoryItemVM | undefined) {
  if (!item || item.amountTypeId !== portion.amountTypeId) return false;
  const left = leftIn(item);
  return left !== undefined && numberIn(amount) > left && `This package has only ${left} left`;
}

/** Asks before narcotics disappear from the counts, because their package is set to empty with some of them in it. */
export function mayEmpty(
  overlay: OverlayService,
  { emptyOnDestroy, destructionItems }: SetAside,
  medication: Medication | undefined,
  itemOf: Surroundings<SetAside>['itemOf'],
  seesLedger: boolean,
) {
  const left = destructionItems.flatMap((portion) => {
    const item = itemOf(portion.medicationInventoryItemId);
    if (!item || !isCountable(item) || portion.amountTypeId !== item.amountTypeId || takesAll(portion, item)) return [];
    const quantity = total([item.expectedQuantity, -numberIn(portion.amount)]);
    return `${countedText({ ...item, medication }, quantity)} of #${item.itemNumber}`;
  });
  const isCounted = ({ medicationInventoryItemId }: Portion) => itemOf(medicationInventoryItemId)?.isNarcotic;
  const isAsked = emptyOnDestroy && destructionItems.some(isCounted);
  // what is left can't be calculated from a part of the doses
  if (!isAsked || (seesLedger && !left.length)) return true;
  const message = seesLedger ? `${left.join(' and ')} should be left. ${STAYS_LISTED}` : LEFT_UNKNOWN;
  return overlay.mayGoOn(message, { title: 'Not Empty Yet', goOn: 'Set to Empty', goBack: 'Go Back' });
}

const amountAboveZero = (amount: string) => Exact.from(amount)?.isZero !== false && 'Enter an amount above 0';

/** The fields of every item for destruction, whatever it comes from. */
export function setAsideFields<T extends SetAside>(surroundings: Surroundings<T>) {
  const { medication, itemOf, emptyOnDestroy, isDescribed = () => false, needsNotes = () => false } = surroundings;
  const unitOf = ({ amountTypeId, measurementId, amount }: Portion) =>
    amountTypeId === 'qty' || measurementId === 'unit'
      ? dosageFormName(medication()?.formId, amount)
      : (lookupValue('measurements', countedIn(measurementId), 'abbreviation') ?? '');
  // the package's own details are shown above the amount and not asked for
  const portion = fields<Portion>({
    medicationInventoryItemId: custom('Item'),
    amountTypeId: choice('Amount Type', lookups.amountTypes, { required: true, defaultValue: 'qty' }),
    amount: text(({ amountTypeId }) => (amountTypeId === 'qty' ? 'Quantity' : 'Total'), {
      required: true,
      half: true,
      mask: amountMask,
      rule: [amountAboveZero, (amount, one) => tooMuch(amount, one, itemOf(one.medicationInventoryItemId))],
      unit: unitOf,
    }),
    measurementId: select('Measurement', measurementOptions, {
      half: true,
      visibleWhen: ({ medicationInventoryItemId }) => !itemOf(medicationInventoryItemId)?.amountMeasurementId,
    }),
    strength: text('Unit Strength', {
      defaultValue: null,
      half: true,
      unit: (one) =>
        hasOwnUnit(one.strength)
          ? ''
          : (lookupValue('measurements', strengthMeasurement(one, medication()), 'abbreviation') ?? ''),
      visibleWhen: ({ medicationInventoryItemId }) => !itemOf(medicationInventoryItemId)?.strength,
    }),
    rxNumber: hidden(),
    fillDate: hidden(),
    pharmacy: hidden(),
  });
  return fields<SetAside>(
    {
      reason: select('Reason for Destruction', lookups.medicationDestructionItemReasons, { required: true }),
      emptyOnDestroy: checkbox('Set inventory items to empty after destruction', emptyOnDestroy as object),
    },
    slot('medication'),
    {
      nameOrDescription: text('Medication Name or Description', {
        defaultValue: null,
        required: true,
        visibleWhen: (record) => isDescribed(record as T),
      }),
      destructionItems: rows<Portion, SetAside>('Item', portion, {
        fixedRows: true,
        onChange(record, before) {
          // proposed only if nothing is left: one dropped tablet must not take the others out of the counts
          const [isAll, wasAll] = [record, before].map(({ destructionItems }) =>
            destructionItems.every((one) => takesAll(one, itemOf(one.medicationInventoryItemId))),
          );
          return isAll === wasAll ? undefined : { emptyOnDestroy: isAll! };
        },
      }),
      notes: textarea('Notes', { defaultValue: null, required: (record) => needsNotes(record as T) }),
    },
  );
}

/** Of an unknown medication, the strength is in the unit of the amount. */
const strengthMeasurement = ({ measurementId }: Portion, medication?: Medication) =>
  medication ? medication.measurementId : measurementId;

interface Origin {
  resident?: Resident;
  medication?: Medication;
  /** The medication's pharmacy, for items whose package has none. */
  pharmacy?: string | null;
  /** The start of a day in the facility's time zone. */
  startOfDay(day: string): DateTime;
}

/** One record for each amount. Names and dates are copied, so that they stay readable for years. */
export const recordsOf = (
  { destructionItems, nameOrDescription, reason, notes, emptyOnDestroy }: SetAside,
  { resident, medication, pharmacy, startOfDay }: Origin,
) =>
  destructionItems.map((portion) => {
    const dayOf = (day: string | null | undefined) => (day ? startOfDay(day).toUTC().toISO() : null);
    return {
      residentId: resident?.id ?? null,
      medicationId: medication?.id ?? null,
      medicationBatchId: medication?.batchId ?? null,
      medicationInventoryItemId: portion.medicationInventoryItemId,
      residentDetails: {
        name: fullName(resident) || null,
        birthDate: resident?.birthDate ?? null,
      },
      medicationDetails: {
        nameOrDescription: medication ? medicationName(medication) : nameOrDescription,
        rxNumber: portion.rxNumber,
        fillDate: dayOf(portion.fillDate),
        pharmacy: portion.pharmacy ?? pharmacy ?? null,
      },
      amountTypeId: portion.amountTypeId,
      amount: portion.amount,
      strength: strengthWithUnit(
        portion.strength || medication?.strength || null,
        strengthMeasurement(portion, medication),
      ),
      measurementId: portion.measurementId ?? stockedIn(medication?.measurementId, medication?.formId) ?? null,
      reason,
      notes,
      emptyOnDestroy,
      status: 'ready-for-destruction',
    } satisfies Partial<Item>;
  });
