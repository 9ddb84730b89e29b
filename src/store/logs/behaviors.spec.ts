/*
 * Checks, against a test server, how behavior metrics are requested, converted and stored.
 */
import { DateTime } from 'luxon';
import { startStore } from '../../data/testing/store';
import { BehaviorsSelectors, ResidentBehaviorsPageActions } from './behaviors';
import { entitySlices } from '../slices';

it('keeps the numbers of the behaviors and days that the page asked for last, as numbers', async () => {
  const { server, store, read } = startStore(entitySlices);
  const startDate = DateTime.fromISO('2027-03-01', { zone: 'America/Los_Angeles' });
  const days = { residentId: 'r1', dateRange: { startDate, endDate: startDate.endOf('day') } };
  // The first reply leaves an entry for `other`, so the comparison below fails if a second reply
  // is merged instead of replacing the first.
  for (const rows of [
    [{ id: 'other', count: '1' }],
    [{ id: 'b1', count: '3', occurrences: '7', averageDuration: '12.5', averageSeverityRating: null }],
  ]) {
    store.dispatch(ResidentBehaviorsPageActions.getBehaviorMetrics(days));
    await server.last.answer(rows);
  }
  // Midnight in Los Angeles is 08:00 UTC on this date, eight hours behind.
  expect(server.last.params.query).toEqual({
    $modify: { metrics: ['r1', '2027-03-01T08:00:00.000Z', '2027-03-02T07:59:59.999Z'] },
  });
  expect(read(BehaviorsSelectors.selectMetrics)).toEqual({
    b1: { count: 3, occurrences: 7, averageDuration: 12.5, averageSeverityRating: null },
  });
  // Metrics must not add behaviors to the entities.
  expect(read(BehaviorsSelectors.selectIds)).toEqual([]);
});
