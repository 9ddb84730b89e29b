/*
 * Words a urine log as one line and tells which logs carry a unit and a color.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import type { UrineLog } from '../../../data/entities/records';
import { words } from './facts';

export const isCatheter = ({ typeId }: UrineLog) => typeId === 'catheter';
/** Only a measured amount has a unit and a color. */
export const hasDetails = (log: UrineLog) => isCatheter(log) || (log.typeId === 'urinated' && !!log.amount);

/** "200 ml Dark Yellow (Catheter)" */
export function urineText(log: UrineLog) {
  const { typeId, amount, measurementId, color } = log;
  if (typeId === 'didNotUrinate') return 'Did Not Urinate';
  // An amount of 0 is falsy and drops out together with its unit.
  const details = words(
    amount && words(amount, lookupValue('urineMeasurements', measurementId, 'abbreviation')),
    lookupValue('urineColors', color),
    isCatheter(log) && '(Catheter)',
  );
  // Reached with nothing to tell when somebody urinated and no amount or color is known.
  return details || 'Urinated';
}
