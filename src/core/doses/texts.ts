import type { Dose } from '../schemas/dose.schema';
import { dotted } from '../helpers/dotted';
import { logger } from '../logging/logger';
import { lookupValue } from '../lookups/lookups';
import { withStrength } from './arithmetic';
import { type DoseHolder, isOptionsDose, isRangeDose, isValueDose, type MeasuredMedication } from './dose';
import { Exact } from './exact';
import { type Form, pieceFor } from './pieces';
import {
  type Measurement,
  type Quantity,
  readDose,
  type Reading,
  readOwnStrength,
  readStrength,
  type Written,
} from './reading';
import { abbreviationOf, countedIn, isVolume } from './units';

/** Keeps a number and its unit on one line. */
const space = '\u00a0';
/** Lets a line end between two parts. Otherwise a narrow column breaks inside a number: "160 mg/1" and "2.5 mg". */
const end = '\u200b';

/** Medication texts separate thousands, because 10000 and 100000 are easily confused. */
export const formatNumber = (number: Exact) => {
  const [whole = '', ...decimals] = number.toString().split('.');
  return [whole.replace(/\B(?=(\d{3})+$)/g, ','), ...decimals].join('.');
};

function unitAfter({ value, unit }: Quantity, form: Form) {
  if (unit === 'pct') return '%';
  const piece = unit === 'unit' && pieceFor(form, value.toNumber());
  const name = abbreviationOf(unit);
  return space + (piece || (formatNumber(value) === '1' ? name.replace(/units$/, 'unit') : name));
}

export function formatReading({ quantities, joints }: Reading, form?: Form): string {
  return quantities
    .map((quantity, index) => {
      const unit = unitAfter(quantity, form);
      // "160/4.5 mcg/act": a unit with its own slash is written only once
      const isSaidLater = unit.includes('/') && quantities[index + 1]?.unit === quantity.unit;
      return formatNumber(quantity.value) + (isSaidLater ? '' : unit) + (joints[index] ? joints[index] + end : '');
    })
    .join('');
}

/** Texts that can't be parsed stay as they are: "1:1000". A lone "-" counts as empty. */
const asWritten = (text: Written) =>
  String(text ?? '')
    .trim()
    .replace(/^-$/, '');

/** A dose or an amount: "5 mg", "5 mg/325 mg", "2 Tablets". */
export function formatDose(text: Written, measurement: Measurement, form?: Form): string {
  const reading = readDose(text, measurement);
  return reading ? formatReading(reading, form) : asWritten(text);
}

/** The strength of a medication: "5 mg", "100 mg/5 mL", "100 units/mL", "1 Patch". */
export const formatStrength = (text: Written, measurement: Measurement, form?: Form) =>
  formatRead(readStrength(text, measurement), text, form);

/** The same for a package or an amount, in its own unit. */
export const formatOwnStrength = (text: Written, measurement: Measurement, form?: Form) =>
  formatRead(readOwnStrength(text, measurement), text, form);

function formatRead(reading: Reading | undefined, text: Written, form: Form): string {
  if (!reading) return asWritten(text);
  const shown = formatReading(reading);
  if (shown === `1${space}unit` && form) return `1${space}${lookupValue('medicationForms', form)}`;
  return reading.isInVolume ? shown.replace(/\/\u200b1\u00a0(\D+)$/, '/$1') : shown;
}

/** " (14 units)" after 0.14 mL of a drug that is dosed in units. Empty for all others. */
export function unitsBeside(volume: Reading | undefined, strength: Reading | undefined): string {
  const isInUnits = strength?.isInVolume && strength.quantities[0]?.unit === 'unit';
  if (!isInUnits || !volume?.quantities.every(({ unit }) => isVolume(unit))) return '';
  const [units] = withStrength(volume, strength)?.quantities ?? [];
  return units?.unit === 'unit' ? ` (${formatReading({ quantities: [units], joints: [], isInVolume: false })})` : '';
}

/** "5 mg or 10 mg": a comma would read like a sum. */
export const either = (texts: readonly string[]) =>
  [texts.slice(0, -1).join(', '), ...texts.slice(-1)].filter(Boolean).join(' or ');

/**
 * A dose of any type: "5 mg to 10 mg", "1 Tablet or 2 Tablets". With the medication, a volume shows its units: "0.14 mL
 * (14 units)".
 */
export function formatDoseByType(
  dose: Dose | null | undefined,
  measurement: Measurement,
  form?: Form,
  medication?: MeasuredMedication,
): string {
  const strength = readStrength(medication?.strength, medication?.measurementId);
  const format = (text: string) =>
    formatDose(text, measurement, form) + unitsBeside(readDose(text, measurement), strength);
  if (!dose) return '';
  if (isOptionsDose(dose)) return either(dose.map(format));
  if (isValueDose(dose)) return format(dose.value);
  if (isRangeDose(dose)) return `${format(dose.min)} to ${format(dose.max)}`;
  return 'Record log for dose';
}

type Named = { brandName?: string | null; genericName?: string | null };

/** "Brand (generic)", or just the name that is known. Without any, the fallback. */
export function medicationName(medication: Named | null | undefined, fallback?: string): string {
  const [name, other] = [medication?.brandName, medication?.genericName].flatMap((part) => part?.trim() || []);
  const known = name ?? fallback;
  logger.assert(known !== undefined, 'Medication has no name', { medication });
  return other ? `${known} (${other})` : known;
}

/**
 * The name of a medication on screens: the one that its pharmacy has chosen for them, if there is one. Papers have the real
 * name.
 */
export const shownName = (
  medication: (Named & { displayName?: string | null }) | null | undefined,
  fallback?: string,
) => medication?.displayName?.trim() || medicationName(medication, fallback);

export const medicationStrength = ({ strength, measurementId, formId }: MeasuredMedication) =>
  formatStrength(strength, measurementId, formId);

/** Wherever somebody chooses or confirms one of a resident's medications: they may take a drug in two strengths. */
export const nameAndStrength = (
  medication: (Parameters<typeof shownName>[0] & MeasuredMedication) | null | undefined,
  fallback?: string,
) => [shownName(medication, fallback), medication && medicationStrength(medication)].filter(Boolean).join(' ');

/**
 * The unit of a dose. Imported records may lack it: "1" can be one tablet or 1 mg, and 14 units of insulin are not 14 mL. Only
 * other liquids are poured as their strength says.
 */
export const prescribedIn = ({ doseMeasurementId }: DoseHolder, { measurementId }: MeasuredMedication): Measurement => {
  const isKnown = measurementId === 'unit' || isVolume(countedIn(measurementId));
  return doseMeasurementId ?? (isKnown && measurementId !== 'unitml' ? measurementId : undefined);
};

/** The dose of a schedule, or of a medication that is given as needed. */
export const medicationDose = (holder: DoseHolder, medication: MeasuredMedication) =>
  formatDoseByType(holder.dose, prescribedIn(holder, medication), medication.formId, medication);

/**
 * "Acetaminophen 500 mg · For fever above 101 °F": a drug may be prescribed twice, for two reasons. Use it wherever somebody has
 * to tell one from the other.
 */
export const nameWithUse = (medication: Parameters<typeof nameAndStrength>[0] & { instructions?: string | null }) =>
  dotted([nameAndStrength(medication), medication.instructions?.trim().replace(/\s+/g, ' ')]);
