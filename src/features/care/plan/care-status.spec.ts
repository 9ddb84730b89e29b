/*
 * Checks the status text of a care plan item against a clock fixed at 1:00 PM on March 10, 2026 in
 * the facility.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import { careStatusOf } from './care-status';

const ft = new FacilityTime('America/Los_Angeles');
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-10T20:00:00Z') }));
afterEach(() => void vi.useRealTimers());

/**
 * Like saved schedules, these run from the midnight of the first day to the last moment of the
 * last one, so an end on the 10th is still ahead.
 */
const from = (day: string, last?: string) => ({
  dtstart: ft.createDate(`2026-${day}`).toUTC().toISO(),
  until: last ? ft.createDate(`2026-${last}`).endOf('day').toUTC().toISO() : null,
});
it.each([
  ['Active', [from('03-01')]],
  ['Active', []],
  ['Active', [from('03-01', '03-10')]],
  ['Active', [from('03-01', '03-04'), from('03-05')]],
  ['Ended Mar 9, 2026', [from('03-01', '03-04'), from('03-05', '03-09')]],
  ['Starts Mar 11, 2026', [from('03-15'), from('03-11')]],
  ['Starts Mar 15, 2026', [from('03-01', '03-04'), from('03-15')]],
])('%s', (text, schedules) => {
  // 05:00 UTC on March 3 is 9:00 PM on March 2 in the facility, hence the expected "Mar 2".
  const item = { isActive: true, updatedAt: '2026-03-03T05:00:00Z' };
  expect(careStatusOf(item, schedules, ft).text).toBe(text);
  expect(careStatusOf({ ...item, isActive: false }, schedules, ft).text).toBe('Discontinued Mar 2, 2026');
});
