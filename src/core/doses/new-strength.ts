import { lookupValue } from '../lookups/lookups';
import { plural } from '../helpers/plural';
import { type AmountContext, isDosedByDrug, isToldByStrength, readPrescribed } from './amounts';
import { toldIn, unitsIn, withStrength } from './arithmetic';
import type { MeasuredMedication } from './dose';
import { pieceFor } from './pieces';
import { type Measurement, type Reading, readStrength, type Written } from './reading';
import { formatDose, formatNumber, formatReading } from './texts';
import { isVolume } from './units';

/** What a dose means now that its strength has changed. */
export interface Reinterpreted {
  /** As prescribed: "5 mL" */
  dose: string;
  /** Whether the dose is an amount of the drug. Then something else is taken for it, or else the drug is another amount. */
  isByDrug: boolean;
  /** "100 mg", "half a tablet". `undefined` if the new strength can't make the dose. */
  now: string | undefined;
  /** "10 mg", "1" */
  was: string;
}

const half = '0.5';

/** What somebody takes in their hand for a dose: "0.5 mL", "half a tablet", "2 tablets" */
function taken(text: Written, context: AmountContext) {
  const { strength: written, measurementId, formId } = context.medication;
  const strength = readStrength(written, measurementId);
  const dose = readPrescribed(text, context);
  const isCounted = lookupValue('medicationForms', formId, 'amountTypeId') === 'qty';
  const made = withStrength(dose, strength);
  const volume = !isCounted && strength?.isInVolume && made && toldIn(made, strength.quantities.at(-1)!.unit);
  if (volume) return formatReading(volume);
  const number = unitsIn(dose, strength);
  if (!number) return undefined;
  const name = (pieceFor(formId, 1) ?? lookupValue('medicationForms', formId) ?? 'piece').toLowerCase();
  const count = formatNumber(number);
  if (count === half) return `half a ${name}`;
  return `${count} ${count === '1' ? name : number.toNumber() < 1 ? `of a ${name}` : plural(name)}`;
}

/** The drug in a dose: 5 mL of 10 mg/5 mL are "10 mg". `undefined` if its strength doesn't tell, as for drops of 0.5%. */
function drugIn(text: Written, context: AmountContext) {
  const dose = readPrescribed(text, context);
  if (!dose) return undefined;
  const parts = dose.isInVolume ? dose.quantities.slice(0, -1) : dose.quantities;
  if (parts.some(({ unit }) => unit === 'unit' && !dose.isInVolume) || parts.some(({ unit }) => isVolume(unit)))
    return undefined;
  // two puffs of 100 mcg/act are 200 mcg
  const quantities = parts.map((part) => (part.unit === 'mcgact' ? { ...part, unit: 'mcg' as const } : part));
  return formatReading({ quantities, joints: dose.joints.slice(0, parts.length - 1), isInVolume: false } as Reading);
}

/**
 * Compares what an unchanged dose means under the strength before and the one now. `undefined` if it is the same, or if
 * nobody can tell. Units of insulin stay what they are: syringes and pens show them.
 */
export function reinterpreted(
  text: Written,
  doseMeasurementId: Measurement,
  before: MeasuredMedication,
  now: MeasuredMedication,
): Reinterpreted | undefined {
  // 25 mg are as many capsules as they were tablets
  const sameForm = { ...before, formId: now.formId };
  const [old, next] = [sameForm, now].map((medication): AmountContext => ({ medication, doseMeasurementId }));
  const isByDrug = isDosedByDrug(next!);
  if (isByDrug && !isToldByStrength(next!)) return undefined;
  const [was, is] = [old!, next!].map((context) => (isByDrug ? taken : drugIn)(text, context));
  if (!was || was === is || (!is && !isByDrug)) return undefined;
  // "half a tablet, not 1"
  const [, count, unit] = /^([\d.,]+)\s(.+)$/.exec(was) ?? [];
  const isShort = isByDrug && !!count && !unit!.startsWith('of') && !/mL$/.test(unit!);
  return { dose: formatDose(text, doseMeasurementId, now.formId), isByDrug, now: is, was: isShort ? count : was };
}
