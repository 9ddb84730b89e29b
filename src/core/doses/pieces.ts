import { plural } from '../helpers/plural';
import { LookupId, lookupValue } from '../lookups/lookups';
import { times, unitsIn } from './arithmetic';
import { Measurement, Reading } from './reading';
import { concentrationOf, countedIn, MeasurementId } from './units';

export type Form = LookupId<'medicationForms'> | null | undefined;

/** What a dose of so many units counts. In other forms they are units of the drug: ten in a syringe are insulin. */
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
  softgel: 'Soft Gel',
  spray: 'Spray',
  suppository: 'Suppository',
  tablet: 'Tablet',
};
const pieceOf = (form: Form) => (form ? pieces[form] : undefined);

/** "Puffs" behind a 2, "Tablet" behind a half. Nothing where no pieces are counted. */
export const pieceFor = (form: Form, number: number) => {
  const piece = pieceOf(form);
  return piece && (number > 1 ? plural(piece) : piece);
};

/** Says how strong something is, whatever its amount: two drops of 0.005% are not 0.01%. */
const relative: readonly (MeasurementId | null | undefined)[] = ['pct', 'mgg', 'unitgram'];

/** In what a new dose is counted: millilitres of a syrup, puffs of an inhaler, drops, milligrams of a tablet. */
export const dosedIn = (measurement: Measurement, form: Form): Measurement =>
  pieceOf(form) && !concentrationOf(measurement) && (measurement === 'mcgact' || relative.includes(measurement))
    ? 'unit'
    : countedIn(measurement);

/** In what a package is measured: a tube of cream in grams, a bottle of eye drops in millilitres, never in percent. */
export const stockedIn = (measurement: Measurement, form: Form): Measurement => {
  if (!relative.includes(measurement)) return countedIn(measurement);
  return lookupValue('medicationForms', form, 'measurementId') === 'ml' ? 'ml' : 'g';
};

/** Two tablets of 5 mg are 10 mg. What has no strength that adds up remains a number of pieces. */
export function withPieceStrength(total: Reading | undefined, strength: Reading | undefined, form: Form) {
  const [only, ...others] = total?.quantities ?? [];
  const isCounted = only?.unit === 'unit' && !others.length && pieceOf(form);
  const addsUp =
    !strength?.isInVolume && !strength?.quantities.some(({ unit }) => [...relative, 'unit'].includes(unit));
  return isCounted && strength && addsUp ? times(strength, only.value) : total;
}

/** 10 mg are two tablets of 5 mg. Nothing where the measurement doesn't count pieces. */
export function toldInPieces(total: Reading, strength: Reading | undefined, measurement: Measurement, form: Form) {
  const value = measurement === 'unit' && pieceOf(form) ? unitsIn(total, strength) : undefined;
  return value && { quantities: [{ value, unit: 'unit' as const }], joints: [], isInVolume: false };
}
