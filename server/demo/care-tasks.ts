/*
 * Gives past care tasks a history: it lists them by time, and the position in that list decides
 * who did a task, how late, and whether it was omitted. Nothing is random, so the same list gives
 * the same pattern. Tasks whose item asks for a reading also get a log record that refers to them,
 * unless they were omitted.
 */
import type { Fields } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';

export const after = ['care-plan', 'staff'];

const reasons = [
  ['ref', 'Not today, she said. Offered again after lunch.'],
  ['oof', 'Out with the family.'],
  ['oth', 'Visitors, did not want to disturb.'],
] as const;
/**
 * Keyed by an item's `logDependency`. For index 10, `bp` gives 135 over 75 with a pulse of 69;
 * `weight` moves between 163 and 165 in steps of a half.
 */
const readings = {
  bp: (index: number) => [
    'bloodPressureLogs',
    { systolic: 122 + ((index * 7) % 19), diastolic: 74 + (index % 9), pulse: 66 + (index % 7) },
  ],
  weight: (index: number) => ['weightLogs', { weight: 163 + (index % 5) / 2, weightUnitId: 'lbs' }],
} satisfies Record<string, (index: number) => [Key, Fields]>;
const minutes = (time: string, count: number) => new Date(Date.parse(time) + count * 60_000).toISOString();

/** Completes the tasks until an hour ago. Of thirty, one is missed and two are omitted. */
export default (facility: DemoFacility) => {
  const { call, place } = facility;
  const staff = place.accounts.slice(-2).map((account) => facility.idOf(`staff ${account}`));
  const due = { scheduledFor: { $lt: minutes(new Date().toISOString(), -60) } };
  const tasks = call.list('careTasks', {
    ...due,
    $sort: { scheduledFor: 1 },
    $eager: { carePlanItem: true, carePlanItemSchedule: true },
  });
  tasks.forEach(({ id, residentId, scheduledFor, carePlanItem, carePlanItemSchedule }, index) => {
    if (index % 30 === 17) return;
    // Eight positions in a row go to the same one of the two accounts.
    const completedBy = cycle(staff, index >> 3);
    // tasks without a time are done in the morning
    const delay = carePlanItemSchedule?.typeId === 'allday' ? 9 * 60 : 5;
    // This is 5 to 44 minutes after the planned time, or 540 to 579 minutes for tasks of the whole
    // day.
    const completedAt = minutes(scheduledFor, delay + ((index * 7) % 40));
    // Early in the day, a task of the whole day would be completed in the future, so it stays
    // open. Both times are UTC in the same format, so comparing the texts compares the times.
    if (completedAt > new Date().toISOString()) return;
    const isOmitted = index % 15 === 4;
    // Index 4 gets the first reason, 19 the second, 34 the third, and 49 the first again.
    const [careTaskOmittedReasonId, omittedNotes] = isOmitted ? cycle(reasons, Math.floor(index / 15)) : [null, null];
    const reading = !isOmitted && readings[carePlanItem?.logDependency as keyof typeof readings]?.(index);
    if (reading) {
      const [key, fields]: [Key, Fields] = reading;
      const by = { recordAt: completedAt, createdAt: completedAt, recordedBy: completedBy };
      call.create(key, { ...fields, residentId, careTaskId: id, ...by });
    }
    const currentState = isOmitted ? 'omitted' : 'completed';
    call.patch('careTasks', id, { currentState, completedBy, completedAt, careTaskOmittedReasonId, omittedNotes });
  });
};
