import { logger } from '../logging/logger';
import { Exact } from './exact';
import { concentrationOf, findMeasurement, isSameKind, isVolume, type MeasurementId } from './units';

export interface Quantity {
  readonly value: Exact;
  readonly unit: MeasurementId;
}

/** A parsed text: 5 mg; 5 mg and 325 mg in one tablet; 100 mg in 5 mL. */
export interface Reading {
  readonly quantities: readonly Quantity[];
  /** The separators between the quantities, as written. */
  readonly joints: readonly string[];
  /** The last quantity is the volume that contains the others. */
  readonly isInVolume: boolean;
}

/** How many drugs it has: two in 5 mg/325 mg, one in 100 mg/5 mL. */
export const drugsIn = ({ quantities, isInVolume }: Reading) => quantities.length - Number(isInVolume);

export type Written = string | null | undefined;
export type Measurement = MeasurementId | null | undefined;

const one = Exact.from(1) as Exact;
const amountAndUnit = /^([\d.,]*)\s*([a-zµμ%][a-zµμ% ]*)?$/i;
const compoundUnit = /[a-zµμ]+\/[a-z]+$/i;

/**
 * Parses a dose or an amount. A unit in the text takes precedence over the measurement. `undefined` for texts that
 * can't be calculated with: a ratio such as "1:1000", an unknown unit, a word.
 */
export const readDose = (text: Written, measurement: Measurement) => known(text, measurement, false);

/** Parses a strength. With mg/mL, a strength of "100" is 100 mg in 1 mL, while a dose of "100" is 100 mL. */
export const readStrength = (text: Written, measurement: Measurement) => known(text, measurement, true);

/**
 * Parses the strength of a package or an amount, which keeps its own unit when the medication gets another one: "0.05 mg".
 * Without a unit, it is in the measurement of its medication.
 */
export const readOwnStrength = (text: Written, measurement: Measurement) =>
  readStrength(text, null) ?? readStrength(text, measurement);

/** A cache: a facility has thousands of doses but few different texts. */
const readings = new Map<string, Reading | undefined>();

function known(text: Written, measurement: Measurement, isStrength: boolean) {
  const key = `${measurement} ${isStrength} ${text}`;
  if (!readings.has(key)) readings.set(key, read(text, measurement, isStrength));
  return readings.get(key);
}

function read(written: Written, measurement: Measurement, isStrength: boolean): Reading | undefined {
  // a formatted text may have marks where its line can end
  let text = String(written ?? '')
    .replaceAll('\u200b', '')
    .trim();
  const compound = text.match(compoundUnit)?.[0];
  const ownMeasurement = compound && findMeasurement(compound);
  if (ownMeasurement && !concentrationOf(ownMeasurement)) {
    // the slash in "160/4.5 mcg/act" belongs to the unit
    text = text.slice(0, -compound.length);
    measurement = ownMeasurement;
  }

  const parts = text.replace(/[\s/-]+$/, '').split(/([-/])/);
  const joints = parts.filter((_, index) => index % 2);
  const pieces = parts.filter((_, index) => index % 2 === 0).map(readPiece);

  let concentration = concentrationOf(measurement);
  if (concentration && joints.at(-1) !== '/') {
    if (isStrength && !pieces.some(({ unit }) => unit && isVolume(unit))) {
      pieces.push({ value: one });
      joints.push('/');
    } else {
      measurement = concentration.volume;
      concentration = undefined;
    }
  }

  const quantities = pieces.flatMap(({ value, unit }, index): Quantity[] => {
    const isLast = index > 0 && index === pieces.length - 1;
    const usual = concentration ? concentration[isLast ? 'volume' : 'drug'] : measurement;
    const inUnit = unit ?? unitFromNeighbours(pieces, index, usual);
    // "100 mg/mL" means 100 mg in 1 mL
    const amount = value ?? (isLast && joints.at(-1) === '/' && isVolume(unit) ? one : undefined);
    return amount && inUnit ? [{ value: amount, unit: inUnit }] : [];
  });
  const first = quantities[0];
  const last = quantities.at(-1);
  if (!first || !last || quantities.length < pieces.length) return undefined;
  return { quantities, joints, isInVolume: joints.at(-1) === '/' && isVolume(last.unit) && !isVolume(first.unit) };
}

/**
 * In "5/325 mg" both are milligrams, whatever measurement the medication has. In "1 g/500" the second unit is unclear,
 * so the result is `undefined` unless it is the usual unit.
 */
function unitFromNeighbours(pieces: Partial<Quantity>[], index: number, usual: Measurement) {
  const sameKind = ({ unit }: Partial<Quantity>) => unit && usual && isSameKind(unit, usual);
  const after = pieces.slice(index + 1).find(sameKind);
  const before = pieces.slice(0, index).find(sameKind);
  return after?.unit ?? (before && before.unit !== usual ? undefined : usual);
}

/** An empty object if the text is no amount. */
function readPiece(text: string): Partial<Quantity> {
  const [, number, word] = text.trim().match(amountAndUnit) ?? [];
  const unit = word && findMeasurement(word);
  if (word && !unit) logger.warn(`Measurement ID could not be matched for ${word}`);
  const value = Exact.from(number);
  return (word && !unit) || (number && !value) ? {} : { value, unit: unit || undefined };
}
