import { createSelector } from '@ngrx/store';
import { prescribedAt } from '../../core/doses/prescribed';
import type { Medication, MedicationSchedule } from '../../data/entities/records';
import { indexedBy, selectGroups } from '../shared/indexes';
import { selectMinute } from '../shared/minute';
import { selectAllByParam, selectByParam } from '../shared/route-selectors';
import { viewOf } from '../shared/selector-helpers';
import { MedicationSchedulesSelectors, MedicationsSelectors } from './medications';

/** A version of a prescription, with its schedules. */
export type PrescriptionVersion = Medication & { schedules: readonly MedicationSchedule[] };

/** Relations that pages load with all versions, to know which one is in force. */
export const WITH_SCHEDULES = { schedules: { $modify: ['active'] } };

const none: readonly MedicationSchedule[] = [];
const versionOf = viewOf(
  (medication: Medication, { schedules }: { schedules: readonly MedicationSchedule[] }): PrescriptionVersion => ({
    ...medication,
    schedules,
  }),
);
const selectAllVersions = createSelector(
  MedicationsSelectors.selectAll,
  selectGroups(MedicationSchedulesSelectors.selectAll, 'medicationId'),
  (all, schedules) => all.map((medication) => versionOf(medication, { schedules: schedules[medication.id] ?? none })),
);
const selectVersions = selectGroups(selectAllVersions, 'batchId');

/** Until the newest version has loaded, nobody knows whether an earlier one still applies. */
function prescribed(versions: readonly PrescriptionVersion[], minute: number) {
  if (!versions.some(({ active }) => active)) return undefined;
  // a new version applies at once, even if this minute began before it
  const latest = Math.max(minute, ...versions.map(({ createdAt }) => Date.parse(createdAt)));
  return prescribedAt(versions, latest);
}
const selectByBatchId = createSelector(selectAllVersions, selectMinute, indexedBy('batchId', prescribed));
const selectAll = createSelector(selectByBatchId, (byBatch) => Object.values(byBatch).flatMap((one) => one ?? []));

/** The version of each prescription to show. */
const selectShown = createSelector(selectAll, (all) => all.map(({ version }) => version));

/**
 * What the prescriptions say today, and what is planned next. Whoever shows a medication as it is now reads it here: the
 * newest version may be planned for later.
 */
export const PrescriptionsSelectors = {
  /** All versions that have loaded, by `batchId`. */
  selectVersions,
  selectAll,
  selectByBatchId,
  selectShown,
  /** The prescription in the URL, and what to show of those of the resident in the URL. */
  selectFromUrl: selectByParam(selectByBatchId, 'medicationBatchId'),
  selectOfResident: selectAllByParam(selectShown, 'residentId'),
};
