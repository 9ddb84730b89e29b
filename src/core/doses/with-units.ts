import { type Amount, type AmountContext, doseMeasurement, itemOf, totalMeasurement } from './amounts';
import { isSame, toldIn } from './arithmetic';
import { type Measurement, readDose, type Reading, readOwnStrength, readStrength, type Written } from './reading';
import { formatReading } from './texts';
import { isSameKind } from './units';

/** Without the marks of a formatted text, and without separated thousands. */
export const storedText = (reading: Reading | undefined, text: Written) =>
  reading
    ? formatReading(reading)
        .replace(/[,\u200b]/g, '')
        .replaceAll('\u00a0', ' ')
    : (text ?? null);

/**
 * The strength of a package, an amount or an item for destruction, as it is stored: "0.05 mg", "100 mg/5 mL". It stays when
 * the medication gets another unit. Texts that can't be read stay as they are.
 */
export const strengthWithUnit = (strength: Written, measurement: Measurement) =>
  storedText(readOwnStrength(strength, measurement), strength);

/**
 * The unit of a strength that a pharmacy sends with a package. It is the package's own, unless that measures something else:
 * the milliliters in a bottle of 20 mg/mL.
 */
export const sentStrengthUnit = (packaged: Measurement, prescribed: Measurement): Measurement =>
  packaged && (!prescribed || isSameKind(packaged, prescribed)) ? packaged : prescribed;

/** Whether two strengths are the same, such as "0.05 mg" and "50 mcg". */
export function isSameStrength(one: Written, other: Written, measurement: Measurement) {
  const [first, second] = [one, other].map((text) => readOwnStrength(text, measurement));
  return first && second ? isSame(first, second) : (one ?? '') === (other ?? '');
}

/**
 * An amount as it is recorded, with the units of its strength and its total. A quantity has none. A total has the unit of its
 * dose where it converts: "50 mcg" stay right if the package turns out to be in micrograms, too.
 */
export function withUnits<A extends Amount>(amount: A, context: AmountContext): A {
  const own = readDose(amount.amount, null);
  const total = own ?? readDose(amount.amount, totalMeasurement(itemOf(amount, context), context));
  const dosed = total && !own && toldIn(total, doseMeasurement(context));
  return {
    ...amount,
    strength: strengthWithUnit(amount.strength, context.medication.measurementId),
    ...(amount.amountTypeId === 'total' && {
      amount: storedText(dosed || total, amount.amount),
    }),
  };
}

export const hasOwnUnit = (strength: Written) => !!readStrength(strength, null);

/** Whether an amount says its units itself. */
export const hasUnits = ({ amountTypeId, amount, strength }: Amount) =>
  (!strength || hasOwnUnit(strength)) && (amountTypeId !== 'total' || !amount || !!readDose(amount, null));
