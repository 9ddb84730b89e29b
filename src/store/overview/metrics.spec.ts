/*
 * Runs the metrics reducer in a store with a fake server and checks how it treats old numbers: a
 * failed count keeps its number while the reason is recorded, and a new date range drops only the
 * counts that depend on it. Each test dispatches page events, answers or fails the latest call by
 * hand, and then reads the feature's selectors.
 */
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { DashboardOverviewPageActions as page, metricsFeature } from './metrics';

function start() {
  const started = startStore();
  // The feature's selectors look for their slice under 'metrics', so the reducer has to be
  // registered under the name given to `createFeature`.
  started.store.addReducer('metrics', metricsFeature.reducer);
  return started;
}
const total = (count: number) => ({ total: count, limit: 0, skip: 0, data: [] });

it('a count that could not be refreshed keeps its number, and its failure is known until it succeeds', async () => {
  const { server, screen, store, read } = start();
  store.dispatch(page.getMissedPrns());
  await server.last.answer(total(4));
  store.dispatch(page.getDocuments());
  // These counts arrive as strings; the numbers expected below show that they were parsed.
  await server.last.answer({ data: { completeCount: '3', urgentCount: '0', upcomingCount: '12', total: '15' } });
  for (const event of [page.getMissedPrns(), page.getLowMedications()]) {
    store.dispatch(event);
    await server.last.fail({ className: 'timeout' });
  }
  await settled();
  expect(read(metricsFeature.selectMetrics)).toEqual({
    missedPrns: 4,
    completeDocuments: 3,
    urgentDocuments: 0,
    upcomingDocuments: 12,
    documentsTotal: 15,
  });
  const late = 'The server did not respond in time.';
  expect(read(metricsFeature.selectFailures)).toEqual({ missedPrns: late, lowMedication: late });
  expect(screen.shown).toEqual([]);

  store.dispatch(page.getMissedPrns());
  await server.last.answer(total(0));
  await settled();
  expect(read(metricsFeature.selectFailures)).toEqual({ lowMedication: late });
});

it('counts for other days are forgotten, the others stay', async () => {
  const { server, store, read } = start();
  store.dispatch(page.rangeChosen({ range: 'March' }));
  for (const event of [page.getMissedPrns(), page.getMissedCareTasks()]) {
    store.dispatch(event);
    await server.last.answer(total(2));
  }
  // March is already the range, so this changes nothing and both counts stay.
  store.dispatch(page.rangeChosen({ range: 'March' }));
  expect(read(metricsFeature.selectMetrics)).toEqual({ missedPrns: 2, missedCareTasks: 2 });
  store.dispatch(page.rangeChosen({ range: 'April' }));
  expect(read(metricsFeature.selectMetrics)).toEqual({ missedPrns: 2 });
});
