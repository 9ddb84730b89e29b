import type { ConcreteDose } from '../schemas/dose.schema';
import {
  Amount,
  AmountContext,
  doseMeasurement,
  getQuantity,
  itemOf,
  readAmount,
  readPrescribed,
  Supply,
  totalMeasurement,
} from './amounts';
import { isComparable, plainText, toldIn, unitsIn, withStrength } from './arithmetic';
import { amountsNamed, isRangeDose } from './dose';
import { packagedStrength } from './package-strength';
import { canTake, toldInPieces, withPieceStrength } from './pieces';
import { Measurement, readDose, Reading, readOwnStrength, Written } from './reading';
import { countedIn, isVolume } from './units';
import { isSameStrength } from './with-units';

const toldUnder = (
  measurement: Measurement,
  total: Reading,
  unit: Reading | undefined,
  { medication }: AmountContext,
) =>
  toldIn(withStrength(total, unit) ?? total, measurement) ?? toldInPieces(total, unit, measurement, medication.formId);

/** The amount that makes this total when it is taken from `item`, or without an item. */
function take<Type extends Amount['amountTypeId']>(
  total: Reading | undefined,
  type: Type,
  item: Supply | undefined,
  context: AmountContext,
) {
  const strength = packagedStrength(item, context.medication) ?? null;
  const unit = readOwnStrength(strength, context.medication.measurementId);
  const units = unitsIn(total, unit);
  // 5 mL of 100 mg/5 mL have no equivalent in a bottle of 200 mg/5 mL, so the user has to enter the amount
  const disagrees = total && unit && !units && isComparable(total, unit);
  // nor can a capsule be divided: they may take one from another package, too
  const isDivided = !!units && !canTake(units, context.medication.formId);
  const told = disagrees ? undefined : total && toldUnder(totalMeasurement(item, context), total, unit, context);
  const amount = type === 'qty' ? units?.toString() : told && plainText(told);
  return {
    amountTypeId: type,
    amount: (!isDivided && amount) || '',
    strength,
    medicationInventoryItemId: item?.id ?? null,
  };
}

/**
 * The amount of a dose that is taken from an item. Forms start with it, and one tap records it. It is empty for a
 * range, and if the item's strength doesn't say how much of it makes the dose.
 */
export function amountOf(dose: ConcreteDose, type: 'qty' | 'total', item: Supply | undefined, context: AmountContext) {
  const [first] = isRangeDose(dose) ? [] : amountsNamed(dose);
  return take(readPrescribed(first, context), type, item, context);
}

/**
 * A total in the unit of the dose, whatever unit its package has: 0.14 mL of 100 units/mL are "14". `undefined` if the
 * strength doesn't allow it.
 */
export function asDosed(total: Amount, context: AmountContext) {
  const made = readAmount(total, context);
  const unit = readOwnStrength(total.strength, context.medication.measurementId);
  const told = made && toldUnder(doseMeasurement(context), made, unit, context);
  return told && plainText(told);
}

/**
 * How much an amount takes out of a package, in what that is counted in: tablets of one with a quantity, milliliters of one
 * with a total. `undefined` if they don't convert, such as drops.
 */
export function takenFrom(item: Supply & Pick<Amount, 'amountTypeId'>, amount: Amount, context: AmountContext) {
  if (item.amountTypeId !== 'total') return getQuantity(amount, context);
  const made = readAmount(amount, context);
  const unit = readOwnStrength(amount.strength, context.medication.measurementId);
  const [taken, ...others] =
    (made && toldUnder(totalMeasurement(item, context), made, unit, context))?.quantities ?? [];
  return others.length ? undefined : taken?.value.toNumber();
}

/** A recorded total in the unit that its field shows beside it: "10 mL" are "10". */
export function asShown(total: string, measurement: Measurement) {
  const recorded = readDose(total, null);
  const told = recorded && toldIn(recorded, measurement);
  return told ? plainText(told) : total;
}

/** The reverse of `asDosed`: the total to record for "14" units. */
export function asRecorded(dosed: Written, { strength }: Amount, item: Supply | undefined, context: AmountContext) {
  const { measurementId, formId } = context.medication;
  const unit = readOwnStrength(strength, measurementId);
  const total = withPieceStrength(readDose(dosed, doseMeasurement(context)), unit, formId);
  const told = total && toldUnder(totalMeasurement(item, context), total, unit, context);
  return told && plainText(told);
}

/**
 * Takes the same total from another item, or from none. Text that was typed stays as it is if its meaning doesn't
 * change.
 */
export function moveToItem<A extends Amount>(amount: A, item: Supply | undefined, context: AmountContext): A {
  const total = readAmount(amount, context);
  // 5 mL that were given for 100 mg may become 2.5 mL of a stronger solution
  const isDosedByDrug = total && !isVolume(countedIn(doseMeasurement(context)));
  const kept = (isDosedByDrug && toldIn(total, doseMeasurement(context))) || total;
  const moved = { ...amount, ...take(kept, amount.amountTypeId, item, context) };
  const measurement = totalMeasurement(itemOf(amount, context), context);
  const isAlike =
    isSameStrength(moved.strength, amount.strength, context.medication.measurementId) &&
    measurement === totalMeasurement(item, context);
  return isAlike || !amount.amount ? { ...moved, amount: amount.amount } : moved;
}
