import { plural } from '../helpers/plural';
import { type LookupId, lookupValue } from '../lookups/lookups';
import { times, unitsIn } from './arithmetic';
import type { Exact } from './exact';
import { type Measurement, type Reading } from './reading';
import { countedIn, type MeasurementId } from './units';

export type Form = LookupId<'medicationForms'> | null | undefined;

/**
 * Names of the pieces that are counted in a dose. For other forms a "unit" is one of the drug: ten units in a syringe
 * are insulin.
 */
const pieces: Partial<Record<LookupId<'medicationForms'>, string>> = {
  capsule: 'Capsule',
  chewable: 'Chewable',
  cream: 'Application',
  drops: 'Drop',
  enema: 'Enema',
  eyedrops: 'Drop',
  film: 'Film',
  gel: 'Application',
  gummy: 'Gummy',
  inhaler: 'Puff',
  lotion: 'Application',
  lozenge: 'Lozenge',
  ointment: 'Application',
  packet: 'Packet',
  patch: 'Patch',
  shampoo: 'Application',
  softgel: 'Soft Gel',
  spray: 'Spray',
  suppository: 'Suppository',
  tablet: 'Tablet',
};
const pieceOf = (form: Form) => (form ? pieces[form] : undefined);

const undivided: readonly Form[] = ['capsule', 'patch', 'softgel', 'suppository'];
/** Whether somebody can take this many: half a tablet, but not half a capsule. */
export const canTake = (number: Exact, form: Form) => !undivided.includes(form) || Number.isInteger(number.toNumber());

/** "Puffs" for 2, "Tablet" for a half. `undefined` if the form isn't counted in pieces. */
export const pieceFor = (form: Form, number: number) => {
  const piece = pieceOf(form);
  return piece && (number > 1 ? plural(piece) : piece);
};

/** Measurements that describe a strength but no amount: two drops of 0.005% are not 0.01%. */
const relative: readonly (MeasurementId | null | undefined)[] = ['pct', 'mgg', 'unitgram'];

/** Liquids whose strength isn't usually written per volume. */
const otherLiquids: readonly Form[] = ['enema', 'nebulizer', 'shampoo'];

/** The unit of a package: grams for a tube of cream, milliliters for eye drops, never percent. */
export const stockedIn = (measurement: Measurement, form: Form): Measurement => {
  if (!relative.includes(measurement)) return countedIn(measurement);
  return otherLiquids.includes(form) || lookupValue('medicationForms', form, 'measurementId') === 'ml' ? 'ml' : 'g';
};

const injected: readonly Form[] = ['injection', 'syringe'];

/**
 * The unit of a new dose: milliliters of a syrup or a mouthwash, grams of a powder, puffs of an inhaler, drops, milligrams
 * of a tablet. `undefined` if the user has to choose: insulin is dosed in units, and "14" must never become 14 mL, but 5 mL of
 * another liquid in units/mL must not become 5 units.
 */
export function dosedIn(measurement: Measurement, form: Form): Measurement {
  if (measurement === 'unitml') return injected.includes(form) ? 'unit' : undefined;
  const isCounted = measurement === 'mcgact' || relative.includes(measurement);
  return pieceOf(form) && isCounted ? 'unit' : stockedIn(measurement, form);
}

/**
 * Converts pieces to the drug: two tablets of 5 mg are 10 mg. Without a strength that adds up, it remains a number of
 * pieces.
 */
export function withPieceStrength(total: Reading | undefined, strength: Reading | undefined, form: Form) {
  const [only, ...others] = total?.quantities ?? [];
  const isCounted = only?.unit === 'unit' && !others.length && pieceOf(form);
  const addsUp =
    !strength?.isInVolume && !strength?.quantities.some(({ unit }) => [...relative, 'unit'].includes(unit));
  return isCounted && strength && addsUp ? times(strength, only.value) : total;
}

/** A number of pieces whose strength doesn't add up: two patches of 5% are two patches, not 10%. */
export function wholePieces(value: Exact, strength: Reading | undefined, form: Form): Reading | undefined {
  const isWhole = !!pieceOf(form) && lookupValue('medicationForms', form, 'amountTypeId') === 'qty';
  const isRelative = strength?.quantities.some(({ unit }) => relative.includes(unit));
  return isWhole && isRelative ? { quantities: [{ value, unit: 'unit' }], joints: [], isInVolume: false } : undefined;
}

/** Converts the drug to pieces: 10 mg are two tablets of 5 mg. `undefined` if the measurement doesn't count pieces. */
export function toldInPieces(total: Reading, strength: Reading | undefined, measurement: Measurement, form: Form) {
  const value = measurement === 'unit' && pieceOf(form) ? unitsIn(total, strength) : undefined;
  return value && { quantities: [{ value, unit: 'unit' as const }], joints: [], isInVolume: false };
}
