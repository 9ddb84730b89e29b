import { DateTime } from 'luxon';
import type { FacilityTime } from '../../core/time/facility-time';
import type { Resident } from '../../data/entities/records';

/** The age in whole years on the facility's calendar. For residents who have died or left, on that day. */
export function calculateAge(
  { birthDate, deceasedAt, dischargedAt }: Pick<Resident, 'birthDate' | 'deceasedAt' | 'dischargedAt'>,
  ft: FacilityTime,
) {
  if (!birthDate) return birthDate;
  const birthday = ft.createDate(DateTime.fromISO(birthDate, { zone: 'utc' }));
  return Math.trunc(ft.createDate(deceasedAt ?? dischargedAt).diff(birthday, 'years').years);
}

export function getAmbulatoryStatus({
  mobilityStatus,
  canFollowInstructions,
}: Pick<Resident, 'mobilityStatus' | 'canFollowInstructions'>) {
  const isAmbulatory = mobilityStatus === 'ambulatory' && canFollowInstructions === true;
  return { isAmbulatory, ambulatoryStatus: isAmbulatory ? 'Ambulatory' : 'Non-ambulatory' };
}
