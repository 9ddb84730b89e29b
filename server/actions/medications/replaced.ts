import type { DateTime } from 'luxon';
import type { MedicationSchedule, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { occurrences } from '../../../src/core/time/occurrences.ts';

/** What a later version of the prescription says about a dose. */
export interface Replacement {
  /** When it is due now. `undefined` if it was dropped. */
  dueAt?: string;
  /** Its schedule, if the time is still the same. */
  schedule?: MedicationSchedule;
}

/** Pairs the times of one day before and after a change, the closest first: 8 PM becomes 9 PM, and 8 AM stays. */
function pairs(before: readonly string[], after: readonly string[]) {
  const found = new Map<string, string>();
  const gap = (one: string, other: string) => Math.abs(Date.parse(one) - Date.parse(other));
  const all = before.flatMap((one) => after.map((other) => [one, other, gap(one, other)] as const));
  for (const [one, other] of all.sort((a, b) => a[2] - b[2]))
    if (!found.has(one) && ![...found.values()].includes(other)) found.set(one, other);
  return found;
}

/**
 * How a later version of the prescription replaces a dose that was planned by an earlier one. `undefined` while the dose
 * is still prescribed as it was planned: the earlier version applies until the later one starts. On the day of the change,
 * a dose before that start is replaced as well if it was moved to a time after it.
 */
export function replacementOf(call: Call, task: MedicationTask): Replacement | undefined {
  const { medicationId, medicationBatchId: batchId, scheduledFor } = task;
  const [own] = call.list('medications', { id: medicationId, $eager: { schedules: true } });
  if (!own || own.active) return undefined;
  const day = call.inZone(scheduledFor).startOf('day');
  const timesOf = (schedules: readonly MedicationSchedule[]) => {
    // from the first minute of its first day: the doses before a start at noon are needed to find the pairs
    const whole = (one: MedicationSchedule) => ({ ...one, dtstart: call.inZone(one.dtstart).startOf('day').toISO() });
    return schedules.flatMap((one) => occurrences(whole(one), day as DateTime<true>, day.endOf('day')));
  };
  const later = call.list('medications', { batchId, version: { $gt: own.version }, $eager: { schedules: true } });
  for (const { createdAt, schedules } of later.sort((a, b) => b.version! - a.version!)) {
    const active = schedules.filter(({ isActive }) => isActive);
    const start = Math.min(...(active.length ? active.map(({ dtstart }) => dtstart) : [createdAt]).map(Date.parse));
    if (start > +day.endOf('day')) continue;
    const dueAt = pairs(timesOf(own.schedules), timesOf(active)).get(scheduledFor);
    if (Date.parse(scheduledFor) < start && !(dueAt && Date.parse(dueAt) >= start)) continue;
    const at = call.inZone(scheduledFor);
    return { dueAt, schedule: active.find((schedule) => occurrences(schedule, at, at).length) };
  }
  return undefined;
}
