/*
 * Checks that an earlier version stays in force while the newest one is only planned, and that
 * nothing is shown before the newest has loaded.
 */
import { added, startStore } from '../../data/testing/store';
import { now } from '../../core/time/clock';
import { PrescriptionsSelectors } from './prescriptions';

const DAY = 86_400_000;
const at = (days: number) => new Date(now() + days * DAY).toISOString();
const medication = { batchId: 'b', residentId: 'r1', statusId: 'active' as const, isPrn: false };
const today = { ...medication, id: 'v1', version: 1, active: false, createdAt: at(-9) };
/**
 * Newest and `active`, but its only schedule starts in six days, so v1 still applies.
 */
const later = { ...medication, id: 'v2', version: 2, active: true, createdAt: at(-1) };
const schedules = [
  { id: 's1', medicationId: 'v1', dtstart: at(-9), isActive: true },
  { id: 's2', medicationId: 'v2', dtstart: at(6), isActive: true },
];

it('shows the version in force, as soon as all are known', () => {
  const { store, read } = startStore();
  const shown = () => read(PrescriptionsSelectors.selectShown).map(({ id }) => id);
  store.dispatch(added('medicationSchedules', schedules));
  store.dispatch(added('medications', [today]));
  // v1 is not `active`, which tells that a newer version has yet to load.
  expect(shown()).toEqual([]);
  store.dispatch(added('medications', [later]));
  expect(shown()).toEqual(['v1']);
  expect(read(PrescriptionsSelectors.selectByBatchId)['b']?.planned[0]?.version.id).toBe('v2');
});
