/*
 * Tests when the loader sends a request and what its state says in between. `start` fakes the
 * clock, puts a route into the store and collects the params of each request in `sent`. The tests
 * then answer those requests by calling `onSuccess` or `onError` themselves.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../../../core/time/facility-time.service';
import type { RequestParams } from '../../../../data/requests/requests';
import { startStore } from '../../../../data/testing/store';
import { recordLoader } from './loader';

const PATH = '/residents/:residentId/medications/mar/summary';

afterEach(() => vi.useRealTimers());

function start(routeConfigPath = PATH) {
  // 07:59:50 UTC is 23:59:50 of the day before in Los Angeles, ten seconds before the facility's
  // midnight.
  vi.useFakeTimers({ now: new Date('2027-01-01T07:59:50Z'), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const { store } = startStore();
  store.addReducer('router', () => ({ state: { routeConfigPath, params: {}, queryParams: {} } }));
  store.addReducer('user', () => ({}));
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  const question = signal('past week');
  const sent: RequestParams[] = [];
  const loader = TestBed.runInInjectionContext(() => recordLoader(PATH, question, (params) => sent.push(params)));
  // Runs the effects once, so that the request on arrival is already in `sent`.
  TestBed.tick();
  return { loader, question, sent };
}

it('says nothing of other days, and tells a failure as one', () => {
  const { loader, question, sent } = start();
  expect(loader.state()).toBe('loading');
  sent[0]!.onSuccess!({});
  expect(loader.state()).toBe('here');
  // A new question alone makes the old answer stale, before anything is sent.
  question.set('past month');
  expect(loader.state()).toBe('loading');
  loader.load();
  sent[1]!.onError!(new Error());
  expect(loader.state()).toBe('failed');
  loader.load();
  expect(loader.state()).toBe('loading');
});

it.each([
  [PATH, 2],
  ['/residents/:residentId/facesheet', 0],
])('at %s, the facility’s midnight makes it %i requests', (path, requests) => {
  const { sent } = start(path);
  // A minute passes midnight. On the loader's own route that makes one request on arrival and one
  // for the new day.
  vi.advanceTimersByTime(60_000);
  TestBed.tick();
  expect(sent).toHaveLength(requests);
});
