/*
 * Turns the measurement lookups into options in the same order; the abbreviation is left out where
 * it only repeats the plural.
 */
import { lookups } from '../../../core/lookups/lookups';

/**
 * Keyed by a measurement's type.
 */
const GROUPS = { weight: 'Mass (Weight)', volume: 'Volume', mixed: 'Mass or Volume' };

/** Measurements as options: "Milligrams (mg)". */
export const measurementOptions = lookups.measurements.map(({ id, plural, abbreviation, type }) => ({
  id,
  name: plural.toLowerCase() === abbreviation ? plural : `${plural} (${abbreviation})`,
  group: GROUPS[type],
  ...(id === 'unit' && { description: 'Generic unit of measurement, e.g. # of pills' }),
}));
