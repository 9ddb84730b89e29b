import type { Prescribed } from '../../../core/doses/prescribed';
import { firstDoseOf, schedulesOf } from '../../../core/doses/versions-in-force';
import { counted } from '../../../core/helpers/plural';
import { sortByFields } from '../../../core/helpers/sorting';
import { LookupId, lookups, lookupValue } from '../../../core/lookups/lookups';
import { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import { Medication } from '../../../data/entities/records';
import { PrescriptionVersion } from '../../../store/medications/prescriptions';

const byName = sortByFields('brandName', 'genericName');

/** The prescriptions with one of these statuses, sorted by name. With equal names, the newest comes first. */
export const withStatus = <M extends Medication>(
  all: readonly M[],
  statuses: readonly LookupId<'medicationStatuses'>[],
) =>
  all
    .filter(({ statusId }) => statuses.includes(statusId))
    .sort((a, b) => byName(a, b) || Date.parse(b.createdAt) - Date.parse(a.createdAt));

/** A medication that is both scheduled and as needed appears in both lists. */
export const byUse = <V extends PrescriptionVersion>(all: readonly V[]) => ({
  routine: all.filter(({ isPrn, schedules }) => !isPrn || schedules.some(({ isActive }) => isActive)),
  prn: all.filter(({ isPrn }) => isPrn),
});

/**
 * "No routine medications with the status Active". Others may exist, and "No Routine Medications" may be read out to
 * paramedics.
 */
export function noneWith(title: string, statuses: readonly LookupId<'medicationStatuses'>[]) {
  if (lookups.medicationStatuses.every(({ id }) => statuses.includes(id))) return `No ${title}`;
  const names = statuses.map((id) => lookupValue('medicationStatuses', id)).join(' or ');
  return `No ${title.replace('Routine Med', 'routine med').replace('PRN Med', 'PRN med')} with the status ${names}`;
}

/**
 * "Not listed: 1 medication on hold". The list may be read out to paramedics, and a blood thinner that was taken until
 * Friday still acts.
 */
export function heldNote(
  all: readonly Pick<Medication, 'statusId'>[],
  listed: readonly LookupId<'medicationStatuses'>[] = ['active'],
) {
  const held = listed.includes('hold') ? 0 : all.filter(({ statusId }) => statusId === 'hold').length;
  return held ? `Not listed: ${counted(held, 'medication')} on hold` : '';
}

/**
 * Marks recent changes and corrected doses, for staff who were away for some days. What was planned counts from its
 * beginning.
 */
function newOrChanged(version: PrescriptionVersion, days: number | undefined, ft: FacilityTime) {
  const now = ft.createDateTime();
  const begins = firstDoseOf(version) ?? 0;
  const since = Math.max(Date.parse(version.createdAt), begins <= +now ? begins : 0);
  const isRecent = (moment: number) => !!days && moment >= +now.minus({ days }) && moment < +now;
  if (schedulesOf(version).some(({ correctedAt }) => correctedAt && isRecent(Date.parse(correctedAt))))
    return 'Changed';
  if (!isRecent(since)) return '';
  return version.version > 1 ? 'Changed' : 'New';
}

/** "Begins Jan 8" or "Ended" if the resident doesn't take the medication today, although nobody has stopped it. */
export function standingOf({ version, isInForce, planned: [next] }: Prescribed<Medication>, ft: FacilityTime) {
  if (isInForce || version.statusId === 'dc') return '';
  return next ? `Begins ${formatDateTime(ft.convertDateTime(new Date(next.from)), 'DATE_MONTH')}` : 'Ended';
}

/** What a list says about a medication besides its state: "Begins Jan 8", "New". */
export const tagsOf = (prescribed: Prescribed<PrescriptionVersion>, days: number | undefined, ft: FacilityTime) =>
  [standingOf(prescribed, ft), newOrChanged(prescribed.version, days, ft)].filter(Boolean);
