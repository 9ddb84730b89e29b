import { Amount, AmountContext, itemOf, readAmount, readPrescribed, Supply, totalMeasurement } from './amounts';
import { isComparable, plainText, toldIn, unitsIn, withStrength } from './arithmetic';
import { FixedDose, isOptionsDose, isValueDose } from './dose';
import { Reading, readStrength } from './reading';

/** The amount that makes this total when it is taken from an item, or from none. */
function take<Type extends Amount['amountTypeId']>(
  total: Reading | undefined,
  type: Type,
  item: Supply | undefined,
  context: AmountContext,
) {
  const strength = item?.strength || context.medication.strength;
  const unit = readStrength(strength, context.medication.measurementId);
  const units = unitsIn(total, unit);
  // 5 mL of 100 mg/5 mL have no like in a bottle of 200 mg/5 mL: there somebody has to say what is given
  const disagrees = total && unit && !units && isComparable(total, unit);
  const told = disagrees
    ? undefined
    : total && toldIn(withStrength(total, unit) ?? total, totalMeasurement(item, context));
  const amount = type === 'qty' ? units?.toString() : told && plainText(told);
  return { amountTypeId: type, amount: amount ?? '', strength, medicationInventoryItemId: item?.id ?? null };
}

/**
 * What a dose takes from an item: the row that a form starts with, the amount of a dose that is given by one tap. The
 * amount is empty for a range, and where the item doesn't tell how much of it makes the dose.
 */
export function amountOf(dose: FixedDose, type: 'qty' | 'total', item: Supply | undefined, context: AmountContext) {
  const text = isValueDose(dose) ? dose.value : isOptionsDose(dose) ? dose[0] : undefined;
  return take(readPrescribed(text, context), type, item, context);
}

/** The same total from another item, or from none. What was typed stays as it is where nothing changes for it. */
export function moveToItem<A extends Amount>(amount: A, item: Supply | undefined, context: AmountContext): A {
  const moved = { ...amount, ...take(readAmount(amount, context), amount.amountTypeId, item, context) };
  const measurement = totalMeasurement(itemOf(amount, context), context);
  const isAlike = moved.strength === amount.strength && measurement === totalMeasurement(item, context);
  return isAlike || !amount.amount ? { ...moved, amount: amount.amount } : moved;
}
