import { startStore } from '../../data/testing/store';
import { BehaviorsSelectors, ResidentBehaviorsPageActions } from './behaviors';
import { entitySlices } from '../slices';

it('keeps the numbers of the behaviors and days that the page asked for last, as numbers', async () => {
  const { server, store, read } = startStore(entitySlices);
  const days = { residentId: 'r1', startDate: '2027-03-01', endDate: '2027-03-08' };
  for (const rows of [
    [{ id: 'other', count: '1' }],
    [{ id: 'b1', count: '3', occurrences: '7', averageDuration: '12.5', averageSeverityRating: null }],
  ]) {
    store.dispatch(ResidentBehaviorsPageActions.getBehaviorMetrics(days));
    await server.last.answer(rows);
  }
  expect(server.last.params.query).toEqual({ $modify: { metrics: ['r1', '2027-03-01', '2027-03-08'] } });
  expect(read(BehaviorsSelectors.selectMetrics)).toEqual({
    b1: { count: 3, occurrences: 7, averageDuration: 12.5, averageSeverityRating: 0 },
  });
  expect(read(BehaviorsSelectors.selectIds)).toEqual([]);
});
