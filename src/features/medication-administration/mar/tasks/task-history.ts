/*
 * Turns the tasks of a medication into its record: the doses of a date range, how each one is
 * worded, and the totals. taskHistoryOf filters and counts, recordedStatusOf words a single dose,
 * and both build on lastStep, isMissed and the same test for holds. Nothing is kept between calls,
 * and the caller supplies the clock.
 */
import { isHeldAt } from '../../../../core/doses/pauses';
import type { LookupId } from '../../../../core/lookups/lookups';
import type { RoutineMarListFilters } from '../../../../store/shared/page-filters';
import type { RecordCount } from '../../../../ui/record/record-counts';
import type { DoseStatus } from '../../tasks/dose-status';
import { isMissed, lastStep, StepId } from '../../tasks/dose-steps';
import type { MedicationTaskGraph } from '../../tasks/task';

/**
 * recordedStatusOf hands out these shared objects themselves, so a variant of one has to be a
 * copy.
 */
const DONE: Readonly<Record<StepId, DoseStatus>> = {
  prep: { state: 'prepared', icon: 'tray-full', text: 'Prepared' },
  give: { state: 'given', icon: 'check-circle', text: 'Given' },
  omit: { state: 'omitted', icon: 'minus-circle', text: 'Omitted' },
};

/** Nobody might give what was due during a hold. What was due before it stays missed. */
const wasHeld = ({ medication, scheduledFor }: MedicationTaskGraph) =>
  !!medication?.heldAt && isHeldAt(medication, scheduledFor);
/**
 * A prepared dose that was due during a hold isn't missed either, though its text is still
 * 'Prepared, not given'.
 */
export const wasMissed = (task: MedicationTaskGraph, now: number) => isMissed(task, now) && !wasHeld(task);

/** The state of a dose in the record. */
export function recordedStatusOf(task: MedicationTaskGraph, now: number): DoseStatus {
  const last = lastStep(task);
  if (isMissed(task, now)) {
    // Has to come before the hold, or 'On Hold' would hide that the dose was prepared.
    if (last === 'prep') return { ...DONE.prep, text: 'Prepared, not given' };
    if (wasHeld(task)) return { state: 'hold', icon: 'pause-circle', text: 'On Hold' };
    return { state: 'missed', icon: 'alert', text: 'Missed' };
  }
  return last ? DONE[last] : { state: 'due', icon: 'clock-outline', text: 'Scheduled' };
}

const shownAs = (state: LookupId<'medicationTaskStates'>) =>
  state === 'popOmitted' || state === 'passOmitted' ? 'omit' : state;

/** The doses of a medication that match the filters, latest first, with their totals. */
export function taskHistoryOf(tasks: readonly MedicationTaskGraph[], filters: RoutineMarListFilters, now: number) {
  const { state, missedOnly, dateRange } = filters;
  // The plus gives milliseconds, comparable with Date.parse. Both ends belong to the range.
  const start = +dateRange.startDate;
  const end = +dateRange.endDate;
  // The sort works on the new array from map and filter, so the caller's array keeps its order. A
  // time that can't be parsed becomes NaN, fails both comparisons and drops out.
  const records = tasks
    .map((task) => ({ task, at: Date.parse(task.scheduledFor) }))
    .filter(({ at }) => at >= start && at <= end)
    .filter(({ task }) => (missedOnly ? wasMissed(task, now) : state[shownAs(task.currentState)]))
    .sort((a, b) => b.at - a.at)
    .map(({ task }) => task);

  const countOf = (step: StepId) => records.filter((task) => lastStep(task) === step).length;
  // The counts may overlap. A prepared and an untouched dose, both missed, give 1 Prepared, 2
  // Missed and 2 Total.
  const counts: RecordCount[] = [
    { label: 'Prepared', icon: 'tray-full', count: countOf('prep') },
    { label: 'Given', icon: 'check-circle', count: countOf('give') },
    { label: 'Omitted', icon: 'minus-circle', count: countOf('omit') },
    { label: 'Missed', icon: 'alert', count: records.filter((task) => wasMissed(task, now)).length, isBad: true },
    { label: 'Total', count: records.length },
  ];
  return { records, counts };
}
