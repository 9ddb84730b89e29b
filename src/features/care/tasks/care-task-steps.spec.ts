/*
 * Checks the rules for who signs a task and when, which time a reading gets, which log satisfies
 * an item and which question precedes a change of state. The time cases freeze the clock and use
 * Los Angeles, seven hours behind UTC on these dates, so that the facility's day and the UTC day
 * differ.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import type { CareTaskGraph } from '../../../store/care/care';
import { logTimeOf, requiredLogOf, signatureOf, STEPS, questionBefore } from './care-task-steps';

/**
 * 8:00 AM at the facility. `EARLY` is 7:00 AM and `LATE` is 11:00 AM of the same day.
 */
const DUE = '2026-03-10T15:00:00.000Z';
const [EARLY, LATE] = ['2026-03-10T14:00:00.000Z', '2026-03-10T18:00:00.000Z'];
const done = { completedBy: 'dana', completedAt: '2026-03-10T15:05:00.000Z' };
/**
 * Holds just the fields that these rules read, hence the cast. `more` comes last and overrides the
 * defaults.
 */
const task = (more: object = {}) =>
  ({
    id: 't1',
    scheduledFor: DUE,
    currentState: 'scheduled',
    completedBy: null,
    completedAt: null,
    logs: [],
    ...more,
  }) as unknown as CareTaskGraph;

/**
 * 12:01 AM on March 10 at the facility, whose day ends at 06:59:59.999 UTC on March 11. A
 * completion after that is dated to this last millisecond.
 */
const allDay = task({ isAllDay: true, scheduledFor: '2026-03-10T07:01:00.000Z' });

// Runs after a failed case too, so a frozen clock does not leak into the next one.
afterEach(() => vi.useRealTimers());
it.each([
  ['a late completion', task(), 'completed', LATE, 'me', DUE],
  ['an early one, which is not in the future', task(), 'completed', EARLY, 'me', EARLY],
  ['a task of the whole day', allDay, 'completed', LATE, 'me', LATE],
  ['a task of the whole day before', allDay, 'completed', '2026-03-11T18:00:00.000Z', 'me', '2026-03-11T06:59:59.999Z'],
  [
    'an omission of what a colleague completed',
    task({ currentState: 'completed', ...done }),
    'omitted',
    LATE,
    'me',
    DUE,
  ],
  ['a correction', task({ currentState: 'completed', ...done }), 'completed', LATE, 'dana', done.completedAt],
] as const)('%s starts with the right name and time', (_, one, state, now, completedBy, completedAt) => {
  vi.useFakeTimers({ now: new Date(now) });
  const ft = new FacilityTime('America/Los_Angeles');
  expect(signatureOf(one, state, 'me', ft)).toEqual({ completedBy, completedAt });
});

/**
 * 11:00 PM on March 10 at the facility, though the UTC date is already March 11. At 12:20 AM the
 * reading is 80 minutes late and still counts as taken now, while at 5:20 AM it gets the scheduled
 * time.
 */
const midnight = { scheduledFor: '2026-03-11T06:00:00.000Z' };
it.each([
  ['at 12:20 AM, for 11:00 PM', task(midnight), '2026-03-11T07:20:00.000Z', 'now'],
  ['at 5:20 AM, for 11:00 PM', task(midnight), '2026-03-11T12:20:00.000Z', 'scheduledFor'],
  ['at 12:20 AM, for the day before', allDay, '2026-03-11T07:20:00.000Z', 'scheduledFor'],
  ['early', task(), EARLY, 'now'],
  ['late on the same day', task(), LATE, 'usual'],
] as const)('the time of a reading %s', (_, one, at, time) => {
  vi.useFakeTimers({ now: new Date(at) });
  // `usual` is no real option. Getting it back proves that the caller's default was passed through
  // unchanged.
  expect(logTimeOf(one, new FacilityTime('America/Los_Angeles'), 'usual' as never)).toBe(time);
});

it('only a log of the type that the item asks for now counts for an open task', () => {
  const carePlanItem = { logDependency: 'weight' };
  const [bp, weight] = ['bp', 'weight'].map((type) => ({ type, log: { id: type } }));
  expect(requiredLogOf(task({ carePlanItem, logs: [bp] }))).toBeUndefined();
  // `toBe` asks for the very entry of `logs`, with its type, and not just for an equal one.
  expect(requiredLogOf(task({ carePlanItem, logs: [bp, weight] }))).toBe(weight);
  expect(requiredLogOf(task({ carePlanItem: { logDependency: null }, logs: [bp] }))).toBeUndefined();
  // This task has no care plan item at all, and completing it has to be refused with a text.
  expect(STEPS.completed.refusal!(task())).toBeTruthy();
});

// A question is expected when a step discards what was recorded. Staying in the same state, or
// leaving `scheduled`, loses nothing and gives `undefined`.
it.each([
  ['omitted', 'completed', /any omitted information will be removed/],
  ['omitted', 'scheduled', /any omitted information will be removed/],
  ['completed', 'scheduled', /who completed it and when will be removed/],
  ['completed', 'omitted', /who completed it and when will be removed/],
  ['omitted', 'omitted', undefined],
  ['scheduled', 'completed', undefined],
] as const)('from %s to %s: %s', (currentState, next, question) =>
  expect(questionBefore(task({ currentState }), next)).toEqual(question && expect.stringMatching(question)),
);
