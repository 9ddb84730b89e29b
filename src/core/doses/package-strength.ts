import { REGEX_PATTERNS } from '../constants/patterns';
import type { MeasuredMedication } from './dose';
import type { Prescribed } from './prescribed';
import type { Written } from './reading';
import { hasOwnUnit, isSameStrength, strengthWithUnit } from './with-units';

/** Whether a text says a strength: "50 mcg", "5/325" or "1:1000". Pharmacies also write "17 gram/dose". */
export const isStrength = (text: Written): text is string =>
  !!text && (hasOwnUnit(text) || REGEX_PATTERNS.MEDICATION_STRENGTH.test(text));

/** The strength that doses from a package are calculated with. One that doesn't say it has that of its prescription. */
export const packagedStrength = (
  item: { strength: Written } | undefined,
  medication: MeasuredMedication | undefined,
) => (isStrength(item?.strength) ? item.strength : medication?.strength);

/**
 * The strength to store for a package that doesn't say it. `undefined` while another one is planned: the package may be for
 * either.
 */
export function strengthToPackage({ version, planned }: Prescribed<MeasuredMedication>) {
  const [now, ...later] = [version, ...planned.map((one) => one.version)].map(({ strength, measurementId }) =>
    strengthWithUnit(strength, measurementId),
  );
  return later.every((one) => isSameStrength(one, now, null)) ? (now ?? null) : undefined;
}
