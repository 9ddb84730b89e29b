import type { ConcreteDose } from '../schemas/dose.schema';
import { type LookupId, lookupValue } from '../lookups/lookups';
import { isSame, sum, times, toldIn, unitsIn, unrounded, withStrength } from './arithmetic';
import { amountsNamed, type DoseHolder, isRangeDose, type MeasuredMedication } from './dose';
import { Exact } from './exact';
import { canTake, type Form, toldInPieces, wholePieces, withPieceStrength } from './pieces';
import { type Measurement, readDose, type Reading, readOwnStrength, readStrength, type Written } from './reading';
import {
  either,
  formatDose,
  formatNumber,
  formatOwnStrength,
  formatReading,
  medicationDose,
  medicationStrength,
  prescribedIn,
  unitsBeside,
} from './texts';
import { concentrationOf, countedIn, isSameKind, isVolume } from './units';

/**
 * How much was taken out of one inventory item: a number of units of a strength ("qty"), or a total. The strength has its
 * unit.
 */
export interface Amount {
  amountTypeId: LookupId<'amountTypes'> | null;
  amount: string | null;
  strength: string | null;
  medicationInventoryItemId?: string | null;
  /** The unit of a total, in items for destruction. */
  measurementId?: Measurement;
}

/** The fields of an inventory item that its amounts depend on. */
export interface Supply {
  id: string;
  strength: string | null;
  amountMeasurementId: Measurement;
}

/**
 * Units of an amount's texts. A total uses the measurement of its inventory item, or else that of the dose. A strength
 * without a unit is in the measurement of the medication.
 */
export interface AmountContext {
  medication: MeasuredMedication;
  doseMeasurementId: Measurement;
  inventoryItemsById?: Readonly<Record<string, Supply | undefined>>;
}

/** The unit in which the amounts of a dose are told. */
export const doseMeasurement = ({ doseMeasurementId, medication }: AmountContext): Measurement =>
  doseMeasurementId ?? medication.measurementId;

export const totalMeasurement = (item: Supply | undefined, context: AmountContext): Measurement =>
  item?.amountMeasurementId ?? doseMeasurement(context);

const ownMeasurement = (amount: Amount, context: AmountContext) =>
  amount.measurementId ?? totalMeasurement(itemOf(amount, context), context);

export const itemOf = ({ medicationInventoryItemId }: Amount, { inventoryItemsById }: AmountContext) =>
  inventoryItemsById?.[medicationInventoryItemId ?? ''];

const prescribedStrength = ({ medication: { strength, measurementId } }: AmountContext) =>
  readStrength(strength, measurementId);

/** Whether a dose says how much of the drug it is: 5 mg, but not 5 mL, a tablet or a puff. */
export function isDosedByDrug(context: AmountContext): boolean {
  const [drug] = prescribedStrength(context)?.quantities ?? [];
  const unit = countedIn(prescribedIn(context, context.medication));
  return !!drug && !!unit && isSameKind(drug.unit, unit);
}

/**
 * Reads a dose as prescribed. A volume refers to the medication's own strength: 5 mL of 100 mg/5 mL are 100 mg,
 * whatever strength the bottle at hand has.
 */
export function readPrescribed(text: Written, context: AmountContext): Reading | undefined {
  const strength = prescribedStrength(context);
  const measurement = prescribedIn(context, context.medication);
  const dose = withPieceStrength(readDose(text, measurement), strength, context.medication.formId);
  const isInVolume = dose?.quantities.every(({ unit }) => isVolume(unit));
  const made = isInVolume ? withStrength(dose, strength) : dose;
  return made && unrounded(made, text);
}

/** What a dose can mean: without a unit, it may count pieces or the drug. Only who gives it knows. */
export function readingsOf(text: Written, context: AmountContext): readonly Reading[] {
  const { measurementId } = context.medication;
  const isKnown = !!prescribedIn(context, context.medication);
  const units = isKnown
    ? [context.doseMeasurementId]
    : (['unit', concentrationOf(measurementId)?.drug ?? measurementId] as const);
  return units.flatMap((doseMeasurementId) => readPrescribed(text, { ...context, doseMeasurementId }) ?? []);
}

const strengthOf = (amount: Amount, { medication }: AmountContext) =>
  readOwnStrength(amount.strength, medication.measurementId);

/** Reads one amount. `undefined` for a quantity of an unknown strength. */
export function readAmount(amount: Amount, context: AmountContext): Reading | undefined {
  const strength = strengthOf(amount, context);
  const units = Exact.from(amount.amount);
  const total = readDose(amount.amount, ownMeasurement(amount, context));
  const prescribed = prescribedStrength(context);
  const isAsPrescribed = !!strength && !!prescribed && isSame(strength, prescribed);
  const made =
    amount.amountTypeId === 'qty'
      ? strength &&
        units &&
        ((isAsPrescribed && wholePieces(units, strength, context.medication.formId)) || times(strength, units))
      : withStrength(withPieceStrength(total, strength, context.medication.formId), strength);
  return made && unrounded(made, amount.amount);
}

/** Adds up the amounts of one medication. `undefined` if one of them can't be read or they don't add up. */
export function totalOf(amounts: readonly Amount[], context: AmountContext): Reading | undefined {
  const totals = amounts.flatMap((amount) => readAmount(amount, context) ?? []);
  return totals.length === amounts.length ? sum(totals) : undefined;
}

const unitsOf = (amount: Amount, context: AmountContext) =>
  amount.amountTypeId === 'qty'
    ? Exact.from(amount.amount)
    : unitsIn(readAmount(amount, context), strengthOf(amount, context));

/** The number of units. `undefined` if the strength doesn't determine it. */
export const getQuantity = (amount: Amount, context: AmountContext) => unitsOf(amount, context)?.toNumber();

/** The volume of one unit of a strength. `undefined` if the medication comes in pieces or syringes that are counted. */
const pouredVolume = (strength: Reading | undefined, { medication }: AmountContext) =>
  strength?.isInVolume && lookupValue('medicationForms', medication.formId, 'amountTypeId') !== 'qty'
    ? strength.quantities.at(-1)
    : undefined;

/** "2 x 5 mg", "1 to 2 x 5 mg", and for a liquid how much to pour: "0.25 mL of 20 mg/mL". */
function ofStrength(numbers: readonly Exact[], strength: Written, context: AmountContext, join = either) {
  const { measurementId, formId } = context.medication;
  const volume = pouredVolume(readOwnStrength(strength, measurementId), context);
  const texts = numbers.map((number) =>
    volume
      ? formatReading({ quantities: [{ ...volume, value: volume.value.times(number) }], joints: [], isInVolume: false })
      : formatNumber(number),
  );
  return `${join(texts)} ${volume ? 'of' : 'x'} ${formatOwnStrength(strength, measurementId, formId)}`;
}

/**
 * Whether "2 x 5 mg" or "0.25 mL of 20 mg/mL" says more than the dose. Not if that is a volume already, and not for units
 * of insulin: its syringes and pens show them.
 */
export function isToldByStrength(context: AmountContext): boolean {
  const { formId } = context.medication;
  if (lookupValue('medicationForms', formId, 'amountTypeId') === 'qty') return true;
  const volume = pouredVolume(prescribedStrength(context), context);
  const unit = countedIn(doseMeasurement(context));
  return !!volume && unit !== volume.unit && !(unit === 'unit' && formId === 'injection');
}

/** "2 x 5 mg", "0.25 mL of 20 mg/mL" */
export function toQuantityString(amount: Amount, context: AmountContext): string {
  const units = unitsOf(amount, context);
  if (units && amount.strength) return ofStrength([units], amount.strength, context);
  const measurement = amount.amountTypeId === 'qty' ? 'unit' : ownMeasurement(amount, context);
  return formatDose(amount.amount, measurement, context.medication.formId);
}

/**
 * Pieces are shown only if the strength is the prescribed one. For tablets of another strength, the milligrams are
 * shown.
 */
function inPieces(total: Reading, amounts: readonly Amount[], context: AmountContext) {
  const prescribed = prescribedStrength(context);
  const isAsPrescribed = amounts.every((amount) => {
    const strength = strengthOf(amount, context);
    return strength && prescribed && isSame(strength, prescribed);
  });
  const told = isAsPrescribed && toldInPieces(total, prescribed, doseMeasurement(context), context.medication.formId);
  return told || total;
}

/** "10 mg": the sum of the amounts, in the measurement of the dose. Empty if they don't add up. */
export function toTotalString(amounts: readonly Amount[], context: AmountContext): string {
  const total = totalOf(amounts, context);
  const { formId } = context.medication;
  if (total) {
    const shown = toldIn(total, doseMeasurement(context)) ?? inPieces(total, amounts, context);
    return formatReading(shown, formId) + unitsBeside(shown, total);
  }
  const [only, ...others] = amounts;
  return only && !others.length ? toQuantityString(only, context) : '';
}

/** A total in the unit of its limit, so that both can be compared: "2 Puffs" of at most "12 Puffs". */
export function toldLike(limit: Written, total: Reading, context: AmountContext): string {
  const { formId } = context.medication;
  const measurement = readDose(limit, doseMeasurement(context))?.quantities[0]?.unit;
  const shown =
    toldIn(total, measurement) ?? toldInPieces(total, prescribedStrength(context), measurement, formId) ?? total;
  return formatReading(shown, formId) + unitsBeside(shown, total);
}

/** How many units of a strength make a dose. `undefined` if one of them can't be read or they don't convert. */
export const quantityFromTotal = (
  total: Written,
  strength: Written,
  measurement: Measurement,
  strengthMeasurement = measurement,
  form?: Form,
) => {
  const unit = readOwnStrength(strength, strengthMeasurement);
  return unitsIn(withPieceStrength(readDose(total, measurement), unit, form), unit)?.toNumber();
};

/**
 * The other way to express a dose of a liquid, if its text gives only one: 10 mL of 250 mg/5 mL are 500 mg, 12 units of
 * insulin are 0.12 mL.
 */
export function toldOtherwise(
  dose: Written,
  strength: Written,
  measurement: Measurement,
  strengthMeasurement = measurement,
): string {
  const said = readDose(dose, measurement);
  const unit = readOwnStrength(strength, strengthMeasurement);
  const all = unit?.isInVolume ? withStrength(said, unit) : undefined;
  if (!said || !all || said.isInVolume || all === said) return '';
  const { quantities } = unrounded(all, dose);
  const drug = quantities.slice(0, -1);
  const volume = quantities.slice(-1);
  const isVolumeSaid = said.quantities.every(({ unit }) => isVolume(unit));
  return formatReading({
    ...all,
    quantities: isVolumeSaid ? drug : volume,
    joints: isVolumeSaid ? all.joints.slice(0, -1) : [],
  });
}

/**
 * What to take for a dose: "2 x 5 mg", "1 to 2 x 5 mg", "0.25 mL of 20 mg/mL". Empty if the dose says that already. If it
 * can't be made of this strength, it is the strength that was meant: 2.5 mL "of 10 mg/5 mL" would be too much of another.
 */
export function toQuantifiableDoseString(
  dose: ConcreteDose | undefined,
  strength: Written,
  context: AmountContext,
): string {
  const { measurementId, formId } = context.medication;
  const unit = readOwnStrength(strength, measurementId);
  const texts = dose ? amountsNamed(dose) : [];
  const units = texts.flatMap((text) => unitsIn(readPrescribed(text, context), unit) ?? []);
  if (!units.length || units.length < texts.length) return texts.length ? meantStrength(unit, context) : '';
  // 60 mg are not one and a half capsules of 40 mg: whoever gives them takes another package, too
  if (!isToldByStrength(context) || !units.every((number) => canTake(number, formId))) return '';
  return ofStrength(units, strength, context, isRangeDose(dose) ? (ends) => ends.join(' to ') : either);
}

/**
 * A dose in pieces, told in the drug if those at hand have another strength: half a tablet of 12.5 mg is "6.25 mg" of tablets
 * of 25 mg. Empty for other doses.
 */
export function pieceDoseAsDrug(dose: ConcreteDose | undefined, strength: Written, context: AmountContext): string {
  const prescribed = prescribedStrength(context);
  const atHand = readOwnStrength(strength, context.medication.measurementId);
  const isOther = !!prescribed && !!atHand && !isSame(atHand, prescribed);
  if (!dose || !isOther || prescribedIn(context, context.medication) !== 'unit') return '';
  const drugs = amountsNamed(dose).map((text) => readPrescribed(text, context));
  const texts = drugs.flatMap((drug) => (drug && unitsIn(drug, atHand) ? formatReading(drug) : []));
  if (texts.length < drugs.length) return '';
  return isRangeDose(dose) ? texts.join(' to ') : either(texts);
}

function meantStrength(atHand: Reading | undefined, context: AmountContext) {
  const prescribed = prescribedStrength(context);
  const isOther = !!atHand && !!prescribed && !isSame(atHand, prescribed);
  return isOther && !isDosedByDrug(context) ? `of ${medicationStrength(context.medication)}` : '';
}

/** A dose beside the name and strength of another version: "0.5 mL of 20 mg/mL". Milligrams say enough alone. */
export function doseBeside(
  { strength, measurementId }: MeasuredMedication,
  of: DoseHolder,
  medication: MeasuredMedication,
) {
  const context = { medication, doseMeasurementId: of.doseMeasurementId };
  return [medicationDose(of, medication), meantStrength(readStrength(strength, measurementId), context)]
    .filter(Boolean)
    .join(' ');
}
