import { lookupValue } from '../lookups/lookups';
import type { Dose } from '../schemas/dose.schema';
import { readPrescribed } from './amounts';
import { unitsIn } from './arithmetic';
import type { MeasuredMedication } from './dose';
import { amountsIn } from './max-dose';
import { type Measurement, readOwnStrength } from './reading';

/** Nobody takes more tablets at once, or less of one. */
const [LEAST_TABLETS, MOST_TABLETS] = [0.1, 20];

/**
 * How many tablets of a strength a dose would need, if nobody can mean that. "0.075" typed beside "mcg" would make a thousand,
 * and "0.5" beside "mg" a crumb in place of half a tablet.
 */
export function oddTablets(
  { dose, doseMeasurementId }: { dose: Dose | null; doseMeasurementId: Measurement },
  medication: MeasuredMedication,
  strength = medication.strength,
) {
  if (lookupValue('medicationForms', medication.formId, 'amountTypeId') !== 'qty') return undefined;
  const one = readOwnStrength(strength, medication.measurementId);
  const tablets = amountsIn(dose).flatMap(
    (text) => unitsIn(readPrescribed(text, { medication, doseMeasurementId }), one) ?? [],
  );
  return tablets.find((number) => number.toNumber() > MOST_TABLETS || number.toNumber() < LEAST_TABLETS);
}
