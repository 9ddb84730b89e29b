import { LookupId, LOOKUPS_BY_ID, lookups } from '../lookups/lookups';
import { Exact } from './exact';

export type MeasurementId = LookupId<'measurements'>;

const exact = (number: string) => Exact.from(number) as Exact;

/**
 * Only what weighs converts into what weighs, and only volume into volume: a "unit" is a tablet here and insulin there.
 * In milligrams and in millilitres; spoons and fluid ounces as pharmacies measure them out, not as cooks do.
 */
const convertible: Partial<Record<MeasurementId, Exact>>[] = [
  {
    ng: exact('0.000001'),
    mcg: exact('0.001'),
    mg: exact('1'),
    g: exact('1000'),
    kg: exact('1000000'),
    oz: exact('28349.523125'),
    lbs: exact('453592.37'),
  },
  { ml: exact('1'), l: exact('1000'), tsp: exact('5'), tbsp: exact('15'), floz: exact('30') },
];

/** Drug per volume. Strengths are written in both, doses and supplies are counted in the volume. */
const concentrations: Partial<Record<MeasurementId, { drug: MeasurementId; volume: MeasurementId }>> = {
  mcgml: { drug: 'mcg', volume: 'ml' },
  mgml: { drug: 'mg', volume: 'ml' },
  gml: { drug: 'g', volume: 'ml' },
  unitml: { drug: 'unit', volume: 'ml' },
  meqml: { drug: 'meq', volume: 'ml' },
  meql: { drug: 'meq', volume: 'l' },
};

export const concentrationOf = (id: MeasurementId | null | undefined) => (id ? concentrations[id] : undefined);

/** In what a medication of this measurement is given and stocked: one of mg/mL in millilitres. */
export const countedIn = <Id extends MeasurementId | null | undefined>(id: Id) => concentrationOf(id)?.volume ?? id;

/** Nothing when one can't become the other. */
export function convert(amount: Exact, from: MeasurementId, to: MeasurementId): Exact | undefined {
  if (from === to) return amount;
  const sizes = convertible.find((kind) => kind[from] && kind[to]);
  return sizes && amount.times(sizes[from] as Exact).over(sizes[to] as Exact);
}

export const isVolume = (id: MeasurementId) => convertible[1]![id] !== undefined;

/** The measurement that a typed word names: "MG", "milligrams", "mg/mL". */
export function findMeasurement(word: string): MeasurementId | undefined {
  const spelling = word.toLowerCase().replace(/[µμ]/g, 'u').replace(/\s+/g, ' ').trim();
  return lookups.measurements.find(
    ({ alternatives, abbreviation }) => alternatives.includes(spelling) || abbreviation.toLowerCase() === spelling,
  )?.id;
}

export const abbreviationOf = (id: MeasurementId) => LOOKUPS_BY_ID.measurements[id]?.abbreviation ?? id;
