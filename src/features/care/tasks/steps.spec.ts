/*
 * Pins down the initial signature of a step and the choice of the log that a task requires, using
 * small partial tasks built by one helper.
 */
import type { CareTaskGraph } from '../../../store/care/care';
import { requiredLogOf, signatureOf, STEPS } from './steps';

const DUE = '2026-03-10T15:00:00.000Z';
/**
 * One hour before and three hours after the due time, to cover both sides of the rule that a
 * signature is never in the future.
 */
const [EARLY, LATE] = ['2026-03-10T14:00:00.000Z', '2026-03-10T18:00:00.000Z'];
const done = { completedBy: 'dana', completedAt: '2026-03-10T15:05:00.000Z' };
/**
 * The cast lets a test give just the properties that matter to it; `more` comes last and overrides
 * the open, unsigned defaults.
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

// Dana's name and time survive only where the new state equals the stored one. The omission of her
// completed task starts with 'me' and the due time.
it.each([
  ['a late completion', task(), 'completed', LATE, 'me', DUE],
  ['an early one, which is not in the future', task(), 'completed', EARLY, 'me', EARLY],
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
  expect(signatureOf(one, state, 'me', now)).toEqual({ completedBy, completedAt });
});

it('only a log of the type that the item asks for now counts for an open task', () => {
  const carePlanItem = { logDependency: 'weight' };
  const [bp, weight] = ['bp', 'weight'].map((type) => ({ type, log: { id: type } }));
  expect(requiredLogOf(task({ carePlanItem, logs: [bp] }))).toBeUndefined();
  // The matching log is second in the list, so picking the first one would fail here.
  expect(requiredLogOf(task({ carePlanItem, logs: [bp, weight] }))).toBe(weight);
  expect(requiredLogOf(task({ carePlanItem: { logDependency: null }, logs: [bp] }))).toBeUndefined();
  // This task has no care plan item at all, which differs from an item that needs no log:
  // completion is refused.
  expect(STEPS.completed.refusal!(task())).toBeTruthy();
});
