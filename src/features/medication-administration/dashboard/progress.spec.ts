/*
 * Checks the counts of missed and omitted doses for one resident as the clock passes two rounds,
 * at 08:00 and at 20:00, in UTC.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import type { MedicationTask } from '../../../data/entities/records';
import { missedIn, omittedIn, progressOf } from './progress';

it('doses that are neither given nor omitted count as missed once their time has passed', () => {
  const task = (time: string, currentState: string) =>
    ({
      residentId: 'r1',
      medicationId: 'm1',
      scheduledFor: `2026-03-12T${time}:00.000Z`,
      currentState,
    }) as MedicationTask;
  const tasks = [task('08:00', 'pass'), task('08:00', 'pop'), task('08:00', 'omit'), task('20:00', 'created')];
  const rounds = progressOf(tasks, '2026-03-12', new FacilityTime('UTC'));
  const missedAt = (time: string) => missedIn(rounds, Date.parse(`2026-03-12T${time}:00Z`));
  // Before 08:00 nothing is late. After it, one of the three morning doses is still open, and
  // after 20:00 the evening dose joins it.
  expect(['07:59', '08:01', '20:01'].map(missedAt)).toEqual([0, 1, 2]);
  // what was due before a hold stays missed
  const held = { m1: { statusId: 'hold', heldAt: '2026-03-12T12:00:00Z' } };
  // The hold from 12:00 excuses the 20:00 dose.
  expect(missedIn(rounds, Date.parse('2026-03-12T20:01:00Z'), held)).toBe(1);
  expect(omittedIn(rounds)).toBe(1);
});
