import { sortByFields } from '../../../core/helpers/sorting';
import { LookupId } from '../../../core/lookups/lookups';
import { FacilityTime } from '../../../core/time/facility-time';
import { Medication, MedicationSchedule } from '../../../data/entities/records';

const byName = sortByFields('brandName', 'genericName');

/** The prescriptions with one of these statuses, sorted by name. With equal names, the newest comes first. */
export const withStatus = (all: readonly Medication[], statuses: readonly LookupId<'medicationStatuses'>[]) =>
  all
    .filter(({ statusId }) => statuses.includes(statusId))
    .sort((a, b) => byName(a, b) || Date.parse(b.createdAt) - Date.parse(a.createdAt));

/** A medication that is both scheduled and as needed appears in both lists. */
export const byUse = (all: readonly Medication[], schedules: readonly MedicationSchedule[]) => {
  const scheduled = new Set(schedules.map(({ medicationId }) => medicationId));
  return {
    routine: all.filter(({ id, isPrn }) => !isPrn || scheduled.has(id)),
    prn: all.filter(({ isPrn }) => isPrn),
  };
};

/** Marks recent changes, for staff who were away for some days. */
export function newOrChanged({ createdAt, version }: Medication, days: number | undefined, ft: FacilityTime) {
  const now = ft.createDateTime();
  const created = ft.convertDateTime(createdAt);
  const isRecent = !!days && created >= now.minus({ days }) && created < now;
  if (!isRecent) return '';
  return version > 1 ? 'Changed' : 'New';
}
