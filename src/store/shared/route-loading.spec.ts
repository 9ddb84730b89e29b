/*
 * Tests the two ways in which the store and the URL are tied together: filters are copied from the
 * store into the query parameters, and records are fetched because the URL names their ids. The
 * store comes from `startStore`, with stubs for the `user` and `router` slices, and a fake server
 * collects the requests. Both cases dispatch an action, let the reactions run, and then compare
 * the address or the collected calls.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { FacilityTime } from '../../core/time/facility-time';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { NamedRecords } from './route-loading';
import { mirrorFilters } from './create-page-filter';
import {
  defaultEventListFilters,
  ResidentsFilterComponentActions,
  RoutineMarListFilterPageActions,
  uiResidentsFilterFeature,
  uiRoutineMarListPageFeature,
} from './page-filters';

/** The store with a user and a route, of which nothing is known. */
function start() {
  const started = startStore();
  for (const name of ['user', 'router']) started.store.addReducer(name, () => ({}));
  return started;
}
const ft = new FacilityTime('America/Los_Angeles');

it('a filter stands in the address, so that a link shows the same; the one of residents does not', async () => {
  const { store, read } = start();
  for (const { name, reducer } of [uiRoutineMarListPageFeature, uiResidentsFilterFeature])
    store.addReducer(name, reducer as never);
  const router = TestBed.inject(Router);
  TestBed.runInInjectionContext(mirrorFilters);
  expect(read(uiRoutineMarListPageFeature.selectFilters)).toBe(null);

  // Only `Date` is faked, and just while the default range is computed, so `settled` below waits
  // in real time. Counted with both ends, 60 days back from March 15 reach January 15: 15 + 28 +
  // 17.
  vi.useFakeTimers({ now: new Date('2025-03-15T20:00:00Z'), toFake: ['Date'] });
  const { dateRange } = defaultEventListFilters(ft);
  vi.useRealTimers();
  const filters = { state: { pop: false, created: true, pass: true, omit: true }, missedOnly: false, dateRange };
  store.dispatch(RoutineMarListFilterPageActions.filterChanged(filters));
  await settled();
  const address = router.parseUrl(router.url);
  expect(read(uiRoutineMarListPageFeature.selectFilters)).toBe(filters);
  expect(address.queryParams).toEqual({
    state: '{"created":true,"omit":true,"pass":true,"pop":false}',
    missedOnly: 'false',
    type: 'preset',
    preset: 'past60Days',
    year: '2025',
    startDate: '2025-01-15',
    endDate: '2025-03-15',
  });

  store.dispatch(ResidentsFilterComponentActions.filterChanged({ status: '', residentGroupId: 'g1' }));
  await settled();
  expect(read(uiResidentsFilterFeature.selectFilters)).toEqual({ status: '', residentGroupId: 'g1' });
  expect(router.url).toBe(router.serializeUrl(address));
});

it('what the URL names is loaded, unless it is here', async () => {
  const { server, store } = start();
  const url = signal<object>({});
  // The reducer reads the signal, so whichever action comes next makes it return the new URL. That
  // is why `arrive` dispatches a dummy action after setting it.
  store.addReducer('router', () => ({ state: { params: {}, queryParams: {}, ...url() } }));
  TestBed.inject(NamedRecords);
  const arrive = (params: object, queryParams = {}) => {
    url.set({ params, queryParams });
    store.dispatch({ type: 'arrive' });
    TestBed.tick();
    // Emptying the list means that the next `arrive` returns its own requests alone.
    return server.calls.splice(0);
  };
  server.send('residents', 'created', { id: 'known' });
  expect(arrive({ residentId: 'known' })).toEqual([]);
  const [call, ...others] = arrive({}, { residentId: 'new' });
  expect(others).toEqual([]);
  expect(call).toMatchObject({ method: 'get', path: 'residents', id: 'new' });
  await call!.answer({ id: 'new' });
  // the record of its doses brings only the doses
  const query = { batchId: 'b1' };
  // The resident was answered above and is not fetched again: an array match also compares the
  // length, so a second call would fail here.
  expect(arrive({ residentId: 'new', medicationBatchId: 'b1' })).toMatchObject([
    { method: 'find', path: 'medications', params: { query } },
  ]);
});
