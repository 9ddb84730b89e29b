import { type LookupId, LOOKUPS_BY_ID, lookups } from '../lookups/lookups';
import { Exact } from './exact';

export type MeasurementId = LookupId<'measurements'>;

type Sizes = Partial<Record<MeasurementId, Exact>>;
const sizes = (texts: Partial<Record<MeasurementId, string>>): Sizes =>
  Object.fromEntries(Object.entries(texts).map(([id, text]) => [id, Exact.from(text)]));

/** In milligrams. */
const weights = sizes({
  ng: '0.000001',
  mcg: '0.001',
  mg: '1',
  g: '1000',
  kg: '1000000',
  oz: '28349.523125',
  lbs: '453592.37',
});
/** In milliliters. Spoons and fluid ounces have the sizes that pharmacies use, not those of a kitchen. */
const volumes = sizes({ ml: '1', l: '1000', tsp: '5', tbsp: '15', floz: '30' });

/** Drug per volume. Strengths are written in both, doses and supplies are measured by volume. */
const concentrations: Partial<Record<MeasurementId, { drug: MeasurementId; volume: MeasurementId }>> = {
  mcgml: { drug: 'mcg', volume: 'ml' },
  mgml: { drug: 'mg', volume: 'ml' },
  gml: { drug: 'g', volume: 'ml' },
  unitml: { drug: 'unit', volume: 'ml' },
  meqml: { drug: 'meq', volume: 'ml' },
  meql: { drug: 'meq', volume: 'l' },
};

export const concentrationOf = (id: MeasurementId | null | undefined) => (id ? concentrations[id] : undefined);

/** The unit in which a medication is given and stocked: milliliters for mg/mL. */
export const countedIn = <Id extends MeasurementId | null | undefined>(id: Id) => concentrationOf(id)?.volume ?? id;

/** `undefined` if the units don't convert. Nothing converts to a "unit", which can be a tablet or a unit of insulin. */
export function convert(amount: Exact, from: MeasurementId, to: MeasurementId): Exact | undefined {
  if (from === to) return amount;
  const { [from]: size, [to]: wanted } = from in weights ? weights : volumes;
  return size && wanted && amount.times(size).over(wanted);
}

const one = Exact.from(1) as Exact;
/** Whether amounts in both units can be compared: milligrams and grams, but not milligrams and milliliters. */
export const isSameKind = (unit: MeasurementId, other: MeasurementId) => !!convert(one, unit, other);

export const isVolume = (id: MeasurementId | null | undefined) => !!id && id in volumes;

/** The measurement for a typed unit: "MG", "milligrams", "mg/mL". */
export function findMeasurement(word: string): MeasurementId | undefined {
  const spelling = word.toLowerCase().replace(/[µμ]/g, 'u').replace(/\s+/g, ' ').trim();
  return lookups.measurements.find(
    ({ alternatives, abbreviation }) => alternatives.includes(spelling) || abbreviation.toLowerCase() === spelling,
  )?.id;
}

export const abbreviationOf = (id: MeasurementId) => LOOKUPS_BY_ID.measurements[id]?.abbreviation ?? id;
