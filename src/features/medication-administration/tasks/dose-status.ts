/*
 * Puts a dose into words for display: one status and a row of tags. The status comes from a chain
 * of early returns: a recorded omission or administration comes first, then a stopped medication,
 * then a log that says to hold, and what remains is prepared, due or missed. The tags are worked
 * out separately, from the prescription's dates, the medication's warnings and the reason for an
 * omission. Both take the current time from the rules passed in and don't read a clock.
 */
import { stopOf } from '../../../core/doses/pauses';
import { warningsOf } from '../../../core/doses/warnings';
import { lookupValue } from '../../../core/lookups/lookups';
import { logDetails } from '../../../core/logs/log-types';
import { unlessInTime } from '../../../core/time/due';
import type { Medication } from '../../../data/entities/records';
import type { IconName } from '../../../ui/components/icon-names';
import type { PillColor } from '../../../ui/states/pill';
import type { FacilityRules } from './facility-rules';
import { isMissed, lastStep } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/** The status of a dose with its icon and words. */
export interface DoseStatus {
  state: 'due' | 'missed' | 'prepared' | 'given' | 'omitted' | 'hold';
  icon: IconName;
  text: string;
}

/**
 * Keyed by what stopOf returns. The texts also follow "now" in lower case when a missed dose was
 * stopped later.
 */
const STOPPED = {
  ended: { state: 'hold', icon: 'alert', text: 'Discontinued' },
  hold: { state: 'hold', icon: 'pause-circle', text: 'On Hold' },
} as const;

export function doseStatusOf(
  task: MedicationTaskGraph,
  time: string,
  { now, seesLogs, zone }: FacilityRules,
): DoseStatus {
  const { inForce, logDependency, log, mars, medication, scheduledFor } = task;
  const last = lastStep(task);
  // A dose that is due at this very moment is not missed yet, and one that is given or omitted
  // can't be.
  const missed = isMissed(task, now);
  if (last === 'omit') return { state: 'omitted', icon: 'minus-circle', text: 'Omitted' };
  const givenAt = unlessInTime(mars.pass?.performedAt, scheduledFor, zone);
  if (last === 'give') return { state: 'given', icon: 'check-circle', text: `Given${givenAt}` };
  const stop = medication && stopOf(medication, scheduledFor, { now });
  // what was due before a hold or an end was missed all the same
  const wasDue = missed && !!medication && !stopOf(medication, scheduledFor, { now, givenAt: scheduledFor });
  // Held at 14:30, a dose of 15:00 reads "On Hold". Held at 15:30 and seen at 16:00, it falls
  // through to "Missed, due 3:00 PM, now on hold".
  if (stop && !wasDue) return STOPPED[stop];
  // Comes before the missed texts, so a dose that its log holds shows the reason even after its
  // time has passed.
  if (inForce.status === 'hold') return { ...STOPPED.hold, text: `Hold. ${inForce.omitNotes}` };
  const since = stop ? `, now ${STOPPED[stop].text.toLowerCase()}` : '';
  if (last === 'prep')
    return missed
      ? { state: 'missed', icon: 'alert', text: `Prepared, due ${time}${since}` }
      : { state: 'prepared', icon: 'tray-full', text: 'Prepared' };
  const missing = logDependency && !log && logDetails[logDependency.type].name.toLowerCase();
  const waits =
    missing && (seesLogs ? `, waiting for ${missing}` : `, depends on the ${missing}, which you may not view`);
  // At most one suffix: a stop since the due time goes before a missing log.
  return missed
    ? { state: 'missed', icon: 'alert', text: `Missed, due ${time}${since || waits || ''}` }
    : { state: 'due', icon: 'clock-outline', text: `Due ${time}${waits || ''}` };
}

export interface Tag {
  label: string;
  color: PillColor;
  icon?: IconName;
}

const DAY = 86_400_000;

/** New prescriptions and corrected doses are marked for some days, so that nobody gives the old dose out of habit. */
function newOrChanged(
  { medication, prescribedFrom, createdAt, correctedAt }: MedicationTaskGraph,
  rules: FacilityRules,
) {
  // With 3 days, a date on day 0 leads to noon of day 3, give or take the hour of a clock change.
  // The start of that day is the limit, so the mark shows through day 3 and is gone on day 4.
  // Without a number of days, or with 0, nothing is marked.
  const { daysNew, now, startOfDay } = rules;
  // adds half a day, because a day on which the clocks change has 23 or 25 hours
  const isRecent = (since: string) =>
    !!daysNew && startOfDay(now) <= startOfDay(startOfDay(since) + DAY / 2 + daysNew * DAY);
  if (correctedAt && isRecent(correctedAt)) return 'Changed';
  // The `!` relies on tagsOf, which returns before this call if there is no medication.
  return isRecent(prescribedFrom ?? createdAt) && (medication!.version > 1 ? 'Changed' : 'New');
}

const present = (tags: readonly (Tag | false | undefined)[]) => tags.filter((tag) => !!tag);

/**
 * Spread over the plain default by label, so a warning that isn't listed here stays plain.
 */
const LOOKS: Partial<Record<string, Omit<Tag, 'label'>>> = {
  'Black Box': { color: 'dark' },
  Narcotic: { color: 'dark', icon: 'lock' },
};

/** Warnings that apply whenever a medication is given. */
export const warningTags = (medication: Medication | undefined): Tag[] =>
  medication ? warningsOf(medication).map((label) => ({ label, color: 'plain', ...LOOKS[label] })) : [];

/** Tags for a dose. */
export function tagsOf(task: MedicationTaskGraph, rules: FacilityRules): Tag[] {
  const { medication, mars } = task;
  if (!medication) return [];
  const news = newOrChanged(task, rules);
  const reason = lastStep(task) === 'omit' && mars.omit?.omittedMedication.reasonId;
  return present([
    !!news && { label: news, color: 'primary' },
    ...warningTags(medication),
    !!reason && { label: lookupValue('omittedMedicationReasons', reason) ?? '', color: 'danger' },
    medication.needsOrdering && { label: 'Needs Ordering', color: 'danger' },
  ]);
}
