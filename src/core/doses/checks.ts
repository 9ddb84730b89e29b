import type { ConcreteDose } from '../schemas/dose.schema';
import { isAtMost, isSame, sum } from './arithmetic';
import { asDosed } from './amount-rows';
import {
  type Amount,
  type AmountContext,
  doseMeasurement,
  isDosedByDrug,
  quantityFromTotal,
  readingsOf,
  totalOf,
  toTotalString,
} from './amounts';
import { isOptionsDose, isValueDose } from './dose';
import { Exact } from './exact';
import { pieceFor } from './pieces';
import { drugsIn, type Measurement, readDose, type Reading, readStrength, type Written } from './reading';
import { formatDose, medicationDose, medicationStrength, prescribedIn } from './texts';
import { countedIn, isVolume } from './units';

/** The shape that signal forms expect. */
export interface DoseError {
  kind: 'amounts' | 'satisfyDose' | 'maxDoseForPeriod' | 'maxDose';
  message: string;
  expected?: string;
  actual?: string;
}

/** Amounts are compared only when every row is filled in. */
const isIncomplete = (amounts: readonly Amount[]) =>
  amounts.some(({ amountTypeId, amount, strength }) => !amountTypeId || !amount || !strength);

/** Checks that the amounts taken from the inventory items make the dose. */
export function satisfyDose(
  amounts: readonly Amount[],
  dose: ConcreteDose,
  context: AmountContext,
  { allowEmpty = false } = {},
): DoseError | undefined {
  if (isIncomplete(amounts) || (allowEmpty && !amounts.length)) return undefined;
  if (!amounts.length) return { kind: 'amounts', message: 'At least one amount is required' };

  const total = totalOf(amounts, context);
  const holds = (text: string, check: (dose: Reading, total: Reading) => boolean) =>
    !!total && readingsOf(text, context).some((prescribed) => check(prescribed, total));
  const [isMet, message] = isValueDose(dose)
    ? [holds(dose.value, isSame), 'The total amount must equal the expected dose']
    : isOptionsDose(dose)
      ? [dose.some((option) => holds(option, isSame)), 'The total amount must equal one of the expected dose options']
      : [
          holds(dose.min, isAtMost) && holds(dose.max, (max, given) => isAtMost(given, max)),
          'The total amount must be within the expected dose range',
        ];
  if (isMet) return undefined;
  const expected = medicationDose({ ...context, dose }, context.medication);
  const actual = toTotalString(amounts, context);
  // the same volume as prescribed, but of another strength
  const strength = total && actual === expected && `The strength must be ${medicationStrength(context.medication)}`;
  return { kind: 'satisfyDose', message: strength || message, expected, actual };
}

/**
 * Checks a dose against the maximum for a period. `earlier` are the totals of the doses in that period, `replaced` the
 * amounts among them that the new ones replace. A total that can't be determined fails the check.
 */
export function maxDoseForPeriod(
  amounts: readonly Amount[],
  { maxDose, maxDosePeriodHours }: { maxDose: string | null; maxDosePeriodHours: number | null },
  { earlier, replaced = [] }: { earlier: readonly (Reading | undefined)[]; replaced?: readonly Amount[] },
  context: AmountContext,
): DoseError | undefined {
  if (!maxDose || !amounts.length || isIncomplete(amounts)) return undefined;
  const addUp = (readings: (Reading | undefined)[]) => {
    const known = readings.flatMap((reading) => reading ?? []);
    return known.length === readings.length ? sum(known) : undefined;
  };
  const given = addUp([totalOf(amounts, context), ...earlier]);
  const limits = readingsOf(maxDose, context).map((limit) => addUp([limit, totalOf(replaced, context)]));
  if (given && limits.length && limits.every((allowed) => allowed && isAtMost(given, allowed))) return undefined;
  const limit = formatDose(maxDose, prescribedIn(context, context.medication), context.medication.formId);
  const message =
    `The maximum dose allowed in ${maxDosePeriodHours || 24} hours is ${limit}. ` +
    'By giving this medication you will exceed that limit.';
  return { kind: 'maxDoseForPeriod', message };
}

/** A maximum dose is a single amount, with one part per component for a combination drug. "5-10" would allow 15. */
export function checkMaxDose(text: Written, context: AmountContext): DoseError | undefined {
  if (!text) return undefined;
  if (isNothing(text)) return { kind: 'maxDose', message: 'Enter an amount above 0' };
  const { medication } = context;
  const reading = readDose(text, doseMeasurement(context));
  const strength = readStrength(medication.strength, medication.measurementId);
  // 5/325 mg are two amounts, but two tablets of them are one
  const drugs = strength && isDosedByDrug(context) ? drugsIn(strength) : 1;
  const parts = reading && !reading.isInVolume && !reading.joints.includes('-') ? reading.quantities.length : 0;
  if (parts === drugs || (parts === 1 && strength?.isInVolume)) return undefined;
  const message = drugs > 1 ? 'Enter one amount for each component, such as 10/650' : 'Enter one amount, such as 10';
  return { kind: 'maxDose', message };
}

/**
 * A part of one as a number in the unit of the dose: half a tablet of 25 mg are "12.5" mg. `undefined` if it isn't clear
 * what is halved.
 */
function toldAsNumber(part: Exact, context: AmountContext) {
  const unit = countedIn(doseMeasurement(context));
  if (unit === 'unit' || isVolume(unit)) return part.toString();
  const { formId, strength = null } = context.medication;
  return pieceFor(formId, 1) && asDosed({ amountTypeId: 'qty', amount: part.toString(), strength }, context);
}

/**
 * An amount of a dose, with a hint for what is often meant by it: "1/2" would be given as one and two tablets. A
 * combination has several amounts only if it isn't counted in tablets.
 */
export function checkAmount(text: Written, context: AmountContext): string | undefined {
  const { strength, measurementId, formId } = context.medication;
  const written = String(text ?? '').trim();
  const isCounted = doseMeasurement(context) === 'unit' && /[/-]/.test(written);
  const error = checkMaxDose(written, context);
  if (isNothing(written)) return error?.message;
  const [, top, bottom] = /^(\d+)\s*\/\s*(\d+)$/.exec(written) ?? [];
  // half a tablet of 5/325 is not 1 mg and 2 mg
  const isPart =
    Number(top) < Number(bottom) &&
    Number(bottom) <= 4 &&
    !quantityFromTotal(written, strength, doseMeasurement(context), measurementId, formId);
  if (!error && !isCounted && !isPart) return undefined;
  const part = Number(bottom) <= 4 ? Exact.from(top)?.over(Exact.from(bottom)!) : undefined;
  const number = part && toldAsNumber(part, context);
  if (number) return `For ${written}, enter ${number}`;
  if (/^[\d.,]+\s*-/.test(written)) return `For ${written}, choose the dose type "Range"`;
  return error?.message ?? 'Enter one amount, such as 1';
}

const compared = (text: Written, limit: Written, measurement: Measurement, isIn: typeof isAtMost) => {
  const dose = readDose(text, measurement);
  const bound = readDose(limit, measurement);
  return !!dose && !!bound && isIn(dose, bound);
};
export const isDoseAtMost = (text: Written, max: Written, measurement: Measurement) =>
  compared(text, max, measurement, isAtMost);
export const isDoseAtLeast = (text: Written, min: Written, measurement: Measurement) =>
  compared(text, min, measurement, (dose, bound) => isAtMost(bound, dose));

/** A dose of 0 can't be given. */
export const isNothing = (text: Written) =>
  readDose(text, 'unit')?.quantities.some(({ value }) => value.isZero) ?? false;

/** Every component needs a positive amount: "0" and "-5" are invalid. */
export const isAmount = (text: Written) =>
  readDose(text, 'unit')?.quantities.every(({ value }) => !value.isZero) ?? false;

/**
 * How much was taken of a package. Half a tablet is 0.5: "1/2" would be one and two of them. Only a total of a combination
 * has an amount for each component.
 */
export function checkTaken({ amountTypeId, amount }: Pick<Amount, 'amountTypeId' | 'amount'>, context: AmountContext) {
  if (!isAmount(amount)) return 'Enter an amount above 0';
  const { strength, measurementId } = context.medication;
  const prescribed = readStrength(strength, measurementId);
  const isCombined = !!prescribed && drugsIn(prescribed) > 1;
  const isOne = readDose(amount, 'unit')?.quantities.length === 1;
  return isOne || (isCombined && amountTypeId === 'total') ? undefined : 'Enter one number, such as 0.5';
}
