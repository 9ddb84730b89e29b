import type { Amount } from './amounts';
import { plainText, times, toldIn, unitsIn } from './arithmetic';
import { readDose, readStrength, type Written } from './reading';
import { isVolume } from './units';
import { isSameStrength, storedText } from './with-units';

/*
 * What somebody took in their hand is certain: tablets, milliliters, patches. A correction changes the strength beside that
 * number, never the number.
 */

/** Whether a strength was corrected, not only written in another way. "20 mg" and "20 mg/mL" are not the same to pour. */
export const isOtherStrength = (before: Written, after: Written) =>
  !isSameStrength(before, after, null) ||
  readStrength(before, null)?.isInVolume !== readStrength(after, null)?.isInVolume;

/**
 * A recorded amount with the strength that its package really has. A total of the drug follows: four tablets of 2.5 mg were
 * "10 mg", and are "20 mg" of 5 mg. If the unit of the strength was wrong, a total in another unit was right, and stays:
 * "50 mcg" of a tablet of "50 mg".
 */
export function ofCorrectedStrength<A extends Amount>(amount: A, strength: string): A {
  const corrected = { ...amount, strength };
  if (amount.amountTypeId !== 'total') return corrected;
  const total = readDose(amount.amount, amount.measurementId);
  const [wrong, right] = [amount.strength, strength].map((text) => readStrength(text, null));
  const [unit, mistaken, meant] = [total, wrong, right].map((one) => one?.quantities[0]?.unit);
  const isOtherUnit = mistaken !== meant;
  // syringes and pens show units of insulin
  if (!right || isVolume(unit) || (isOtherUnit ? unit !== mistaken : unit === 'unit')) return corrected;
  const taken = unitsIn(total, wrong);
  const told = taken && toldIn(times(right, taken), isOtherUnit ? meant : unit);
  if (!told) return corrected;
  return amount.measurementId
    ? { ...corrected, amount: plainText(told), measurementId: told.quantities[0]!.unit }
    : { ...corrected, amount: storedText(told, amount.amount) };
}

/** A schedule or a package, with the time when its dose or its strength was last corrected. */
interface Correctable {
  correctedAt?: string | null;
}

/** Whether a dose was prepared before its schedule or one of its packages was corrected. Then it has to be prepared again. */
export const isPreparedBefore = (
  amounts: readonly { createdAt: string; medicationInventoryItemId: string | null }[],
  schedule: Correctable | undefined,
  packages: Readonly<Record<string, Correctable | undefined>>,
) =>
  amounts.some(({ createdAt, medicationInventoryItemId }) =>
    [schedule, packages[medicationInventoryItemId ?? '']].some(
      (one) => !!one?.correctedAt && createdAt < one.correctedAt,
    ),
  );
