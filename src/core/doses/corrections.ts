import type { Amount } from './amounts';
import { lookupValue } from '../lookups/lookups';
import { plainText, times, toldIn, unitsIn, withStrength } from './arithmetic';
import { Exact } from './exact';
import type { Form } from './pieces';
import { readDose, type Reading, readStrength, type Written } from './reading';
import { convert, isVolume } from './units';
import { isSameStrength, storedText } from './with-units';

/*
 * What somebody took in their hand is certain: tablets, milliliters, patches, and the units that a pen shows. A correction
 * changes the strength beside that number, never the number.
 */

const one = Exact.from(1) as Exact;

/** Whether a strength was corrected, not only written in another way. "20 mg" and "20 mg/mL" are not the same to pour. */
export const isOtherStrength = (before: Written, after: Written) =>
  !isSameStrength(before, after, null) ||
  readStrength(before, null)?.isInVolume !== readStrength(after, null)?.isInVolume;

/** How much of the drug is in 1 mL: "10 mg/5 mL" and "2 mg/1 mL" are the same to pour. */
function inOneMilliliter(strength: Reading) {
  const { value, unit } = strength.quantities.at(-1)!;
  const factor = convert(one, 'ml', unit)?.over(value);
  return factor ? times(strength, factor) : strength;
}

/** A number of units of a strength, such as 0.5 of "10 mg/5 mL", that is as much as before of the corrected one. */
function recounted(amount: Written, wrong: Reading, right: Reading, part: number) {
  const [before, after] = [wrong, right].map(({ quantities }) => quantities.at(part)!);
  const units = Exact.from(amount);
  const taken = units && convert(before!.value.times(units), before!.unit, after!.unit)?.over(after!.value);
  return taken?.toString() ?? amount ?? null;
}

/**
 * A recorded amount with the strength that its package really has. A total of the drug follows: four tablets of 2.5 mg were
 * "10 mg", and are "20 mg" of 5 mg. If the unit of the strength was wrong, a total in another unit was right, and stays:
 * "50 mcg" of a tablet of "50 mg". What is poured is a volume, whatever strength it was written with. Pens and syringes show
 * units: of insulin, these stay.
 */
export function ofCorrectedStrength<A extends Amount>(amount: A, strength: string, form?: Form): A {
  const corrected = { ...amount, strength };
  const [wrong, right] = [amount.strength, strength].map((text) => readStrength(text, null));
  const isPoured =
    !!wrong?.isInVolume && !!right?.isInVolume && lookupValue('medicationForms', form, 'amountTypeId') !== 'qty';
  const showsUnits =
    isPoured && form === 'injection' && [wrong, right].every(({ quantities }) => quantities[0]!.unit === 'unit');
  if (amount.amountTypeId !== 'total')
    return isPoured ? { ...corrected, amount: recounted(amount.amount, wrong, right, showsUnits ? 0 : -1) } : corrected;
  const total = readDose(amount.amount, amount.measurementId);
  const [unit, mistaken, meant] = [total, wrong, right].map((reading) => reading?.quantities[0]?.unit);
  const written = (told: Reading | undefined) => {
    if (!told) return corrected;
    return amount.measurementId
      ? { ...corrected, amount: plainText(told), measurementId: told.quantities[0]!.unit }
      : { ...corrected, amount: storedText(told, amount.amount) };
  };
  if (showsUnits) return isVolume(unit) ? written(toldIn(withStrength(total, wrong)!, 'unit')) : corrected;
  const isOtherUnit = mistaken !== meant;
  if (!right || isVolume(unit) || (isOtherUnit ? unit !== mistaken : unit === 'unit' && !isPoured)) return corrected;
  const [before, after] = isPoured ? [wrong, right].map(inOneMilliliter) : [wrong, right];
  const taken = unitsIn(total, before);
  return written(taken && toldIn(times(after!, taken), isOtherUnit ? meant : unit));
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
