/*
 * Checks that the earlier doses of an as-needed medication stay complete when requests, live
 * events and another page's list overlap. The fake server holds its answers until the test gives
 * them, which fixes the order of events.
 */
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { entitySlices } from '../slices';
import { GivePrnFormActions, PrnMarListPageActions, PrnsSelectors } from './prns';
import { DateTime } from 'luxon';

/**
 * Every dose belongs to batch b1, while the medicationId can differ, as it does for the live one.
 */
const prn = (id: string, givenAt: string, medicationId = 'version 1') => ({
  id,
  givenAt,
  medicationId,
  medicationBatchId: 'b1',
});
/**
 * The total can exceed the length of data, which describes an answer with more pages to come.
 */
const page = (data: object[], total = data.length, skip = 0) => ({ total, limit: 2, skip, data });

describe('earlier doses of an as-needed medication', () => {
  const start = () => {
    const started = startStore(entitySlices);
    const known = (batch = 'b1') => started.read(PrnsSelectors.selectPreviousPrns(batch)).map(({ id }) => id);
    const ask = (medicationBatchId = 'b1') =>
      started.store.dispatch(GivePrnFormActions.getPreviousPrns({ medicationBatchId }));
    return { ...started, known, ask };
  };

  it('are the newest ones with what came live meanwhile, also after some days were listed', async () => {
    const { server, store, known, ask } = start();
    ask();
    ask('b2');
    // Arrives while both requests are still open, so their answers must not push it out.
    server.send('prns', 'created', prn('live', '2027-03-01T10:00:00.000Z', 'version 2'));
    const [first, other] = server.calls;
    await first!.answer(page([prn('b', '2027-03-01T09:00:00.000Z'), prn('a', '2027-03-01T08:00:00.000Z')], 3));
    await other!.answer(page([]));
    expect([known(), known('b2')]).toEqual([['live', 'b', 'a'], []]);
    // The total of 3 is more than the two doses received, yet no further page may be requested.
    expect(server.calls.length).toBe(2);

    const day = DateTime.utc(2027, 3, 2);
    // The list is limited to March 2, a day without any of the known doses. Its empty answer must
    // not remove them.
    const filters = { responses: {}, dateRange: { startDate: day, endDate: day } };
    store.dispatch(PrnMarListPageActions.loadPrns({ medicationBatchId: 'b1', filters }));
    await server.last.answer(page([]));
    await settled();
    expect(known()).toEqual(['live', 'b', 'a']);
  });
});
