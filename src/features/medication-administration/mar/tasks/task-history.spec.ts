/*
 * Checks the dose history against a fixed clock and a fixed time zone, so the results don't depend
 * on the machine or the day of the run. The tests build their doses with the dose helper and call
 * taskHistoryOf and recordedStatusOf directly. They cover the borders of a day, the totals, and
 * how missed, prepared and held doses are told apart.
 */
import { normalizeDateRangeFilter } from '../../../../core/time/date-range-filter';
import { FacilityTime } from '../../../../core/time/facility-time';
import type { MedicationTask } from '../../../../data/entities/records';
import { dose } from '../../testing/doses';
import { recordedStatusOf, taskHistoryOf } from './task-history';

const ft = new FacilityTime('America/Los_Angeles');
/**
 * 1:00 PM on March 11 in Los Angeles, so doses of that day can lie on either side of it.
 */
const now = Date.parse('2024-03-11T20:00:00Z');
const all = { created: true, pop: true, pass: true, omit: true };
const on = (startDate: string, endDate = startDate) =>
  normalizeDateRangeFilter({ type: 'custom', startDate, endDate }, ft);
/**
 * The time doubles as the id, so an expectation can name a dose by its moment.
 */
const at = (scheduledFor: string, currentState: MedicationTask['currentState']) =>
  dose({ task: { id: scheduledFor, scheduledFor, currentState } });

it('a dose at 23:59 and one at 00:00 stand on their own days, also when the clocks change', () => {
  // March 10 has 23 hours there
  const doses = ['2024-03-10T07:59:00Z', '2024-03-10T08:00:00Z', '2024-03-11T06:59:00Z', '2024-03-11T07:00:00Z'].map(
    (moment) => at(moment, 'pass'),
  );
  // The zone is eight hours behind UTC until the change and seven after it: March 10 runs from
  // 08:00Z to 07:00Z. A day reckoned as its start plus 24 hours would end at 08:00Z and take in
  // the dose of 07:00Z, which belongs to March 11.
  const shown = (day: string) =>
    taskHistoryOf(doses, { state: all, missedOnly: false, dateRange: on(day) }, now).records.map(({ id }) => id);
  expect(shown('2024-03-09')).toEqual(['2024-03-10T07:59:00Z']);
  expect(shown('2024-03-10')).toEqual(['2024-03-11T06:59:00Z', '2024-03-10T08:00:00Z']);
  expect(shown('2024-03-11')).toEqual(['2024-03-11T07:00:00Z']);
});

it('counts what it shows, and takes every way of omitting for one', () => {
  const doses = [
    at('2024-03-11T15:00:00Z', 'created'),
    at('2024-03-11T16:00:00Z', 'pop'),
    at('2024-03-11T17:00:00Z', 'pass'),
    at('2024-03-11T18:00:00Z', 'omit'),
    at('2024-03-11T19:00:00Z', 'passOmitted'),
    at('2024-03-11T23:00:00Z', 'created'),
  ];
  const counted = (filters: object) => {
    const { counts } = taskHistoryOf(
      doses,
      { state: all, missedOnly: false, dateRange: on('2024-03-11'), ...filters },
      now,
    );
    return counts.map(({ label, count }) => `${count} ${label}`).join(', ');
  };
  // The two missed ones are the untouched dose of 15:00Z and the prepared one of 16:00Z, which
  // counts as Prepared too. The dose of 23:00Z is still to come and appears in the total alone.
  expect(counted({})).toBe('1 Prepared, 1 Given, 2 Omitted, 2 Missed, 6 Total');
  // Without omit, the passOmitted dose goes as well: 6 less 2 leaves 4.
  expect(counted({ state: { ...all, omit: false } })).toBe('1 Prepared, 1 Given, 0 Omitted, 2 Missed, 4 Total');
  // "missed only" overrides the chosen states
  expect(counted({ state: {}, missedOnly: true })).toBe('1 Prepared, 0 Given, 0 Omitted, 2 Missed, 2 Total');
});

it('what was due during a hold was not missed, also when the medication was discontinued after it', () => {
  const hold = { heldAt: '2024-03-10T08:00:00Z' };
  for (const medication of [
    { ...hold, statusId: 'hold' },
    { ...hold, statusId: 'dc', discontinuedAt: '2024-03-11T08:00:00Z' },
  ] as const) {
    // One dose is due an hour before heldAt, the other an hour after it.
    const doses = ['2024-03-10T07:00:00Z', '2024-03-10T09:00:00Z'].map((scheduledFor) =>
      dose({ medication, task: { id: scheduledFor, scheduledFor } }),
    );
    expect(doses.map((one) => recordedStatusOf(one, now).text)).toEqual(['Missed', 'On Hold']);
    // the drug is still out of its package
    const prepared = dose({ medication, task: { scheduledFor: '2024-03-10T09:00:00Z', currentState: 'pop' } });
    expect(recordedStatusOf(prepared, now).text).toBe('Prepared, not given');
    // 07:00Z on March 10 is still 11:00 PM on March 9 in Los Angeles, hence the earlier start.
    const filters = { state: all, missedOnly: true, dateRange: on('2024-03-09', '2024-03-11') };
    expect(taskHistoryOf(doses, filters, now).records).toEqual([doses[0]]);
  }
});

it('what was missed stays missed when the medication rests later', () => {
  // The status alone excuses nothing: wasHeld asks for heldAt first.
  const held = { medication: { statusId: 'hold' as const } };
  expect(recordedStatusOf(dose(held), now).text).toBe('Missed');
  expect(recordedStatusOf(dose({ ...held, task: { currentState: 'pop' } }), now)).toMatchObject({
    state: 'prepared',
    text: 'Prepared, not given',
  });
});
