import { LookupId } from '../../../core/lookups/lookups';
import { FacilityTime } from '../../../core/time/facility-time';
import { Medication, MedicationSchedule } from '../../../data/entities/records';

/** By its brand name, else by the generic one; without a name it comes last. */
const sortName = ({ brandName, genericName }: Medication) =>
  brandName?.trim().toLowerCase() || genericName?.trim().toLowerCase() || '\uffff';

/** The prescriptions with one of these statuses, by name; of two with one name, the newer first. */
export const withStatus = (all: readonly Medication[], statuses: readonly LookupId<'medicationStatuses'>[]) =>
  all
    .filter(({ statusId }) => statuses.includes(statusId))
    .sort((a, b) => {
      const one = sortName(a);
      const other = sortName(b);
      if (one === other) return Date.parse(b.createdAt) - Date.parse(a.createdAt);
      return one < other ? -1 : 1;
    });

/** What is given as needed and on a schedule as well stands in both lists. */
export const byUse = (all: readonly Medication[], schedules: readonly MedicationSchedule[]) => {
  const scheduled = new Set(schedules.map(({ medicationId }) => medicationId));
  return {
    routine: all.filter(({ id, isPrn }) => !isPrn || scheduled.has(id)),
    prn: all.filter(({ isPrn }) => isPrn),
  };
};

/** Tells who comes back from days off what is not as it was. */
export function newOrChanged({ createdAt, version }: Medication, days: number | undefined, ft: FacilityTime) {
  const now = ft.createDateTime();
  const created = ft.convertDateTime(createdAt);
  const isRecent = !!days && created >= now.minus({ days }) && created < now;
  if (!isRecent) return '';
  return version > 1 ? 'Changed' : 'New';
}
