/*
 * Runs the real loader with the root store, the router and Ionic's way of keeping routes, against
 * a fake server whose replies the tests give one by one. `start` sets this up and signs in, `goTo`
 * opens a URL, and `loaderAt` makes a loader as if it were a field of the page there. That URL
 * must have been opened before, because a page records its route when it is created. Requests are
 * sent by effects, which run in `TestBed.tick`. `queries` empties the log of calls, so it returns
 * only what was asked since the log was last emptied.
 */
import {
  Component,
  createEnvironmentInjector,
  EnvironmentInjector,
  inject,
  Injector,
  runInInjectionContext,
  signal,
  ViewContainerRef,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter, RouteReuseStrategy, RouterOutlet } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { Store } from '@ngrx/store';
import { provideEntityStore } from '../entities/provide';
import { ask, pageEvents } from '../requests/page-events';
import { RequestUi } from '../requests/request-ui';
import { provideRootStore } from '../root-store';
import { Query, ServiceClient } from '../server/service';
import { AppActions, AuthenticationActions } from '../session/user.state';
import { FakeServer } from '../testing/fake-server';
import { ScreenLog } from '../testing/store';
import { loader } from './loader';
import { WithheldRecords } from './withheld';

const Page = pageEvents('Test Loader', { 'Get Rooms': ask.get('rooms'), 'Get Care Tasks': ask.get('careTasks') });
const rooms = (query: Query) => Page.getRooms({ params: { query } });
const careTasks = (query: Query) => Page.getCareTasks({ params: { query } });

/** Ionic keeps a page when the user leaves it, and so does this test: it makes loaders for the route of a page. */
const routes = new Map<string, ActivatedRoute>();
@Component({ template: '<router-outlet />', imports: [RouterOutlet] })
class AnyPage {
  constructor() {
    const route = inject(ActivatedRoute);
    const own = route.snapshot;
    // The key joins the URL segments of the route and its parents. Opening /residents/a/rooms
    // fills residents/a with the route of the frame and residents/a/rooms with that of its child.
    routes.set(own.pathFromRoot.flatMap(({ url }) => url.map(({ path }) => path)).join('/'), route);
  }
}
const anyPage = (path: string, children?: object[]) => ({ path, component: AnyPage, ...(children && { children }) });

async function start() {
  const server = new FakeServer();
  const screen = new ScreenLog();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        anyPage('residents/:residentId', [anyPage(''), anyPage('rooms'), anyPage('rooms/tasks')]),
        { path: 'ordering', children: [anyPage('residents/:residentId/rooms')] },
      ]),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
      provideRootStore(),
      { provide: ServiceClient, useValue: server },
      { provide: RequestUi, useValue: screen },
      provideEntityStore(),
    ],
  });
  const store = TestBed.inject(Store);
  const signIn = (facilityId: string) => {
    const loginData = {
      user: {},
      facilityUser: { id: '1', orgId: '1', facilityId },
      permissions: [],
      facilityList: [],
    };
    store.dispatch(AuthenticationActions.loginSuccess({ loginData: loginData as never }));
  };
  signIn('one');
  const harness = await RouterTestingHarness.create();
  const goTo = async (url: string) => {
    await harness.navigateByUrl(url);
    TestBed.tick();
  };
  const loaderAt = (url: string | undefined, ...asks: Parameters<typeof loader>) => {
    // Without a URL, the loader gets the router's root route. That has no `routeConfig`, so the
    // loader counts as being on its page under every URL, like one in a modal.
    const providers = url === undefined ? [] : [{ provide: ActivatedRoute, useValue: routes.get(url) }];
    const injector = createEnvironmentInjector(providers, TestBed.inject(EnvironmentInjector));
    const made = runInInjectionContext(injector.get(Injector), () => loader(...asks));
    TestBed.tick();
    return made;
  };
  const queries = () => server.calls.splice(0).map(({ params }) => params.query);
  return { goTo, loaderAt, queries, screen, server, signIn, store };
}

describe('a loader', () => {
  it('knows nothing before the answer to its present question, and keeps what it knows while it asks again', async () => {
    const { loaderAt, screen, server } = await start();
    const floor = signal(1);
    // Each round sends two calls, rooms first: 0 and 1 for floor 1, 2 and 3 for floor 2, 4 and 5
    // for floor 3. Then come 6 and 7 for the refresh, 8 and 9 for the reconnect, 10 and 11 for the
    // last refresh.
    const made = loaderAt(undefined, 'rooms', () => [rooms({ floor: floor() }), careTasks({})]);
    expect([made.state(), server.calls.length]).toEqual(['loading', 2]);
    await server.calls[0]!.answer([]);
    expect(made.state()).toBe('loading'); // a part of the answer is none
    await server.calls[1]!.answer([]);
    expect(made.state()).toBe('ready');

    floor.set(2);
    // The state compares the key of the question with the answered one, so it changes as soon as
    // the floor does, before an effect has sent anything.
    expect(made.state()).toBe('loading');
    TestBed.tick();
    floor.set(3);
    TestBed.tick();
    for (const call of server.calls.slice(2, 4)) await call.answer([]);
    expect(made.state()).toBe('loading'); // that was about the second floor
    // The failed call never lowers the number of unanswered ones, so it stops at 1 and the reply
    // to the other call can't make the state ready.
    await server.calls[4]!.fail({ className: 'timeout' });
    await server.calls[5]!.answer([]);
    expect([made.state(), made.failure()]).toEqual(['failed', 'The server did not respond in time.']);

    const ended = vi.fn();
    made.refresh({ complete: ended });
    expect([made.state(), made.failure()]).toEqual(['loading', undefined]);
    await server.calls[6]!.answer([]);
    // The refresher ends when both calls have completed, not with the first reply.
    expect(ended).not.toHaveBeenCalled();
    await server.calls[7]!.answer([]);
    expect([made.state(), ended.mock.calls.length]).toEqual(['ready', 1]);

    // A new connection asks the same question again. Its key is still the answered one, so the
    // state stays ready while the requests run.
    server.reconnects.set(1);
    TestBed.tick();
    expect([made.state(), made.isRunning()]).toEqual(['ready', true]);
    // A failure doesn't undo the earlier answer, so the loader is ready and forbidden at once. The
    // withheld type is taken from the event that failed, as there is no reply to look into.
    await server.calls[8]!.fail({ code: 403 });
    await server.calls[9]!.answer([]);
    expect([made.state(), made.isForbidden(), made.withheld()]).toEqual(['ready', true, ['rooms']]);
    // A refresh drops the old failure at once only if the state isn't ready. Here it stays until
    // both replies have come.
    made.refresh();
    expect(made.failure()).toBeDefined(); // still out of date
    await server.calls[10]!.answer([]);
    await server.calls[11]!.answer([]);
    expect([made.state(), made.failure(), made.isRunning(), made.withheld()]).toEqual(['ready', undefined, false, []]);
    // The loader dispatches its events with `skip` in their error messages, because the page shows
    // the failure itself.
    expect(screen.shown).toEqual([]);
  });

  it('tells relations that the server left out from empty ones, until the user may view them', async () => {
    const { loaderAt, server } = await start();
    // The loader passes what it learns to this same instance, which is why the last value in
    // `found` changes with the replies.
    const everywhere = TestBed.inject(WithheldRecords);
    const $eager = { residents: { allergies: true, contacts: { phones: true } } };
    const made = loaderAt(undefined, 'rooms', () => rooms({ $eager }));
    const found = () => [made.withheld(), made.isComplete(), everywhere.has('allergies')];
    expect(found()).toEqual([[], false, false]);
    // one resident without contacts says nothing of their phones
    const residents = (more: object) => [{ id: 'r', residents: [{ id: 'a', contacts: [], ...more }] }];
    await server.last.answer(residents({}));
    expect(found()).toEqual([['allergies'], false, true]);
    made.refresh();
    await server.last.answer(residents({ allergies: [] }));
    expect(found()).toEqual([[], true, false]);
    made.refresh();
    await server.last.answer([]); // no rooms, so nothing that could be withheld
    expect(found()).toEqual([[], true, false]);
  });

  it('does not get in the way of another one that asks for something else by the same event', async () => {
    const { loaderAt, server } = await start();
    // Both events have the same type. They differ in the floor and in `reader`, which is made of
    // the loader's own number and the position of the event.
    const made = [1, 2].map((floor) => loaderAt(undefined, 'rooms', () => rooms({ floor })));
    for (const call of server.calls) await call.answer([]);
    expect(made.map(({ state }) => state())).toEqual(['ready', 'ready']);
  });

  // With `undefined` the question has no events and is never marked as answered. An empty list has
  // nothing to wait for, so `load` marks it as answered at once.
  it.each([
    ['is not known yet', undefined, 'loading'],
    ['is nothing', [], 'ready'],
  ])('whose question %s asks nothing', async (_, asked, state) => {
    const { loaderAt, server } = await start();
    expect([loaderAt(undefined, 'rooms', () => asked).state(), server.calls]).toEqual([state, []]);
  });

  it('asks while the user is on its page, under whatever URL that is', async () => {
    const { goTo, loaderAt, queries } = await start();
    const load = (url: string) => loaderAt(url, 'rooms', ({ params }) => rooms({ url, of: params['residentId'] }));
    await goTo('/residents/a/rooms');
    load('residents/a');
    load('residents/a/rooms');
    expect(queries()).toEqual([
      { url: 'residents/a', of: 'a' },
      { url: 'residents/a/rooms', of: 'a' },
    ]);
    // a page that is still there says nothing of other residents or pages, but its frame goes on
    await goTo('/residents/a/rooms/tasks');
    // The rooms page has no child routes, so a longer URL that begins with its pattern doesn't
    // count as its own. The frame was there all the time: no new visit, and the same key.
    expect(queries()).toEqual([]);
    // The pattern is the same as before, so only the value of `residentId` shows that this is not
    // the page of a.
    await goTo('/residents/b/rooms');
    expect(queries()).toEqual([]);
    load('residents/b/rooms');
    expect(queries()).toEqual([{ url: 'residents/b/rooms', of: 'b' }]);
    // Here the parameters are the same as on the page before, and only the pattern differs.
    await goTo('/ordering/residents/b/rooms');
    load('ordering/residents/b/rooms');
    expect(queries()).toEqual([{ url: 'ordering/residents/b/rooms', of: 'b' }]);
    await goTo('/residents/a/rooms');
    expect(queries()).toHaveLength(2); // comes back to both
    // The new query string makes `ask` run again, but it returns the same content. The key stays
    // the same and nothing is sent.
    await goTo('/residents/a/rooms?floor=2');
    expect(queries()).toEqual([]);
  });

  it('asks again when the user comes back to a page that slept meanwhile', async () => {
    const { goTo, queries } = await start();
    await goTo('/residents/a/rooms');
    // Ionic takes a page that was left out of change detection
    @Component({ template: '' })
    class Outlet {
      readonly place = inject(ViewContainerRef);
    }
    @Component({ template: '' })
    class SleepingPage {
      /**
       * As a field of a component, the loader has an effect that runs only when the component is
       * checked for changes.
       */
      readonly loader = loader('rooms', () => rooms({}));
    }
    const providers = [{ provide: ActivatedRoute, useValue: routes.get('residents/a/rooms') }];
    const environmentInjector = createEnvironmentInjector(providers, TestBed.inject(EnvironmentInjector));
    const { place } = TestBed.createComponent(Outlet).componentInstance;
    const { changeDetectorRef } = place.createComponent(SleepingPage, { environmentInjector });
    TestBed.tick();
    expect(queries()).toHaveLength(1);
    // From here on the effect sleeps. Leaving and coming back would cancel out in a signal that
    // nobody reads, but the subscription in `currentPage` still counts the visit.
    changeDetectorRef.detach();
    await goTo('/residents/a/rooms/tasks');
    await goTo('/residents/a/rooms');
    expect(queries()).toEqual([]);
    changeDetectorRef.reattach();
    // The effect wakes up, finds a higher number of visits and asks once.
    TestBed.tick();
    expect(queries()).toHaveLength(1);
  });

  it('of a live list does not ask again when the user comes back, unless events may have been missed', async () => {
    // Only the date is faked. Timers stay real, so navigation and replies go on as usual.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const { goTo, loaderAt, server } = await start();
    const comeBack = async () => {
      await goTo('/residents/a');
      await goTo('/residents/a/rooms');
      const asked = server.calls.splice(0);
      for (const call of asked) await call.answer([]);
      return asked.length;
    };
    await goTo('/residents/a/rooms');
    loaderAt('residents/a/rooms', 'rooms', () => rooms({}), { isLive: true });
    expect([await comeBack(), await comeBack()]).toEqual([2, 0]); // twice, because nothing had come yet

    await goTo('/residents/a');
    // This is set while the user is away, because on the page it would cause a request at once. On
    // the way back, the connection is no longer that of the latest reply, so the list is loaded
    // once.
    server.reconnects.set(1);
    expect([await comeBack(), await comeBack()]).toEqual([1, 0]);

    // One minute more than a live list is trusted for. The reply to the first return starts a new
    // period, so the second return asks nothing.
    vi.setSystemTime(Date.now() + 11 * 60_000);
    expect([await comeBack(), await comeBack()]).toEqual([1, 0]);
  });

  it('of numbers that the server calculates asks for them twice a minute, while the user is there', async () => {
    // Starts on a full minute, so that the steps below end exactly on the half minutes.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-01T08:00:00Z') });
    onTestFinished(() => void vi.useRealTimers());
    const { goTo, loaderAt, queries } = await start();
    await goTo('/residents/a/rooms');
    loaderAt('residents/a/rooms', 'rooms', () => rooms({}), { isCounted: true });
    const askedAfter = (seconds: number) => {
      vi.setSystemTime(Date.now() + seconds * 1000);
      document.dispatchEvent(new Event('visibilitychange')); // looks at the clock
      TestBed.tick();
      return queries().length;
    };
    // The clock goes from 08:00:00 to 08:00:20, still in the first half minute, then to 08:00:30
    // and 08:01:00, which each begin a new one.
    expect([queries().length, askedAfter(20), askedAfter(10), askedAfter(30)]).toEqual([1, 0, 1, 1]);
    await goTo('/residents/a');
    // Another half minute begins, but the loader sends nothing while its page isn't shown.
    expect(askedAfter(30)).toBe(0);
  });

  it('knows nothing of another facility, nor of the same one after its records were cleared', async () => {
    const { loaderAt, queries, server, signIn, store } = await start();
    const made = loaderAt(undefined, 'rooms', () => rooms({}));
    await server.last.answer([]);
    // The second round signs in to the same facility again. Its id and the query are as before, so
    // only the count of clearings makes the key a new one.
    for (const facilityId of ['two', 'two']) {
      queries();
      store.dispatch(AppActions.clearStore());
      TestBed.tick();
      // Between clearing and signing in there is no facility, so the question is empty: the old
      // answer no longer counts, and nothing is sent yet.
      expect([made.state(), queries()]).toEqual(['loading', []]);
      signIn(facilityId);
      TestBed.tick();
      expect(made.state()).toBe('loading');
      await server.last.answer([]);
      expect(made.state()).toBe('ready');
    }
  });
});
