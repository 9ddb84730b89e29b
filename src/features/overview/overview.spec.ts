/*
 * Checks three functions behind the overview with plain data, without Angular or a store: the text
 * and fill of a progress bar, the residents who wait for a bowel movement, and the grouping of
 * missed tasks by resident. The records are cast to their types and have only the fields set here.
 */
import type { BmLog } from '../../data/entities/records';
import { lastMovements } from '../../core/logs/last-movements';
import { barOf } from './cards/progress-card';
import { byResident } from './missed/missed-tasks';

it.each([
  ['percent', 2, 3, '66.7 %', 67],
  ['percent', 1, 2, '50 %', 50],
  ['percent', 3, 2, '150 %', 100],
  ['percent', 0, 0, '0 %', 0],
  ['proportion', 3, 4, '3/4', 75],
  ['proportion', 0, 0, '0/0', 0],
] as const)('%s of %d of %d reads "%s"', (fractionType, value, total, text, filled) => {
  const bar = barOf({ label: 'As of Now', fractionType, value, total });
  // Rounded because 2 of 3 fills 66.66… percent. The text may pass the full bar, as 3 of 2 reads
  // 150 % but fills 100, and a total of 0 gives 0 instead of NaN.
  expect([bar.text, Math.round(bar.percent)]).toEqual([text, filled]);
});

it('a resident waits from the last real bowel movement on, or from the first log without one', () => {
  const log = (id: string, residentId: string, day: string, bmSizeId = 'md') =>
    ({ id, residentId, bmSizeId, recordAt: `2026-03-${day}T08:00:00.000Z` }) as BmLog;
  const logs = [
    log('old', 'ana', '01'),
    log('none', 'ana', '09', 'no'),
    log('older', 'ben', '02'),
    log('new', 'ben', '09'),
    log('oldest', 'cleo', '01'),
    log('last', 'cleo', '03'),
    log('second', 'new', '05', 'no'),
    log('first', 'new', '04', 'no'),
    log('third', 'new', '09', 'no'),
    log('today', 'newest', '08', 'no'),
  ];
  // The limit is 7 March. Ana's "no" of the 9th doesn't count, so her log of the 1st stands. Ben's
  // real one of the 9th takes him off the list. Cleo's later log wins. The resident "new" has no
  // real one and waits from the 4th, while "newest" only began on the 8th.
  expect(lastMovements(logs, '2026-03-07T00:00:00.000Z').map(({ id }) => id)).toEqual(['old', 'last', 'first']);
});

it('lists missed tasks by resident, the newest first; two of one name stay apart', () => {
  const task = (id: string, residentId: string, scheduledFor: string, firstName: string) =>
    ({ id, residentId, scheduledFor, resident: { firstName, lastName: 'Fox' } }) as never;
  const groups = byResident([
    task('1', 'r1', '03', 'Mae'),
    task('2', 'r2', '01', 'Ana'),
    task('3', 'r1', '05', 'Mae'),
    task('4', 'r3', '02', 'Mae'),
  ]);
  expect(groups.map(({ name, items }) => [name, items!.map(({ id }) => id).join()])).toEqual([
    ['Ana Fox', '2'],
    ['Mae Fox', '3,1'],
    ['Mae Fox', '4'],
  ]);
});
