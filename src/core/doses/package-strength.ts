import { REGEX_PATTERNS } from '../constants/patterns';
import type { MeasuredMedication } from './dose';
import type { Pauses } from './pauses';
import { prescribedAt } from './prescribed';
import type { Written } from './reading';
import { medicationStrength } from './texts';
import type { Version } from './versions-in-force';
import { hasOwnUnit, isSameStrength, strengthWithUnit } from './with-units';

/** Whether a text says a strength: "50 mcg", "5/325" or "1:1000". Pharmacies also write "17 gram/dose". */
export const isStrength = (text: Written): text is string =>
  !!text && (hasOwnUnit(text) || REGEX_PATTERNS.MEDICATION_STRENGTH.test(text));

/** The strength that doses from a package are calculated with. One that doesn't say it has that of its prescription. */
export const packagedStrength = (
  item: { strength: Written } | undefined,
  medication: MeasuredMedication | undefined,
) => (isStrength(item?.strength) ? item.strength : medication?.strength);

export const hasPrescribedStrength = (item: { strength: Written } | undefined, medication: MeasuredMedication) =>
  isSameStrength(packagedStrength(item, medication), medication.strength, medication.measurementId);

/** Instructions that say how much to take. "NOT tonight" is meant for packages of any strength. */
const COUNTS = /\d|half|one|two|three|tab|cap|patch/i;

/** The strength whose tablets the instructions count, if those at hand have another one: "TAKE 2 TABLETS". Or else empty. */
export function instructedStrength(
  medication: MeasuredMedication & { instructions?: string | null },
  atHand: readonly { strength: Written }[],
) {
  const isOther = atHand.some((item) => !hasPrescribedStrength(item, medication));
  return isOther && COUNTS.test(medication.instructions ?? '') ? medicationStrength(medication) : '';
}

/**
 * The strength to store for a package that doesn't say it. `undefined` if another one was prescribed since it was filled, or is
 * planned: the package may be for either.
 */
export function strengthToPackage(
  versions: readonly (MeasuredMedication & Version & Pauses)[],
  fillDate: string | null | undefined,
  now: number,
) {
  const filledAt = Date.parse(fillDate ?? '');
  const prescribed = prescribedAt(versions, filledAt < now ? filledAt : now);
  if (!prescribed) return undefined;
  const [first, ...later] = [prescribed.version, ...prescribed.planned.map(({ version }) => version)].map(
    ({ strength, measurementId }) => strengthWithUnit(strength, measurementId),
  );
  return later.every((one) => isSameStrength(one, first, null)) ? (first ?? null) : undefined;
}
