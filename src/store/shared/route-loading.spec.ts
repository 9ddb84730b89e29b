import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ROUTER_NAVIGATED } from '@ngrx/router-store';
import { FacilityTime } from '../../core/time/facility-time';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { loadOnArrival } from './route-loading';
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

it('the record of doses finds the medication that it is about', () => {
  const { server, store } = start();
  TestBed.runInInjectionContext(loadOnArrival);
  const routeConfigPath = '/residents/:residentId/medications/:medicationBatchId/mars';
  const routerState = { routeConfigPath, params: { medicationBatchId: 'b1' } };
  store.dispatch({ type: ROUTER_NAVIGATED, payload: { routerState } } as never);
  expect(server.calls.map(({ path, params: { query } }) => [path, query])).toEqual([
    ['medications', { batchId: 'b1', active: true }],
  ]);
});

it('a page about a resident finds them in the store, and asks for them once', async () => {
  const { server, store } = start();
  TestBed.runInInjectionContext(loadOnArrival);
  const arrive = (residentId: string) => {
    const routerState = { routeConfigPath: '/residents/:residentId/facesheet', params: { residentId } };
    store.dispatch({ type: ROUTER_NAVIGATED, payload: { routerState } } as never);
  };
  server.send('residents', 'created', { id: 'known' });
  arrive('known');
  arrive('new');
  expect(server.calls.map(({ method, path, id }) => [method, path, id])).toEqual([['get', 'residents', 'new']]);
  await server.last.answer({ id: 'new' });
  arrive('new');
  expect(server.calls).toHaveLength(1);
});
