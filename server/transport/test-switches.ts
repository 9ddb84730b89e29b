import { setTimeout as wait } from 'node:timers/promises';
import { FeathersError, Unavailable } from '@feathersjs/errors';
import type { Application } from '@feathersjs/feathers';
import { everywhere } from '../records/access.ts';
import type { Database } from '../records/database.ts';
import type { Work } from '../records/service.ts';

/** What one answers, if anything, goes back as JSON. */
export type Switches = Record<string, (query: URLSearchParams) => unknown>;

/**
 * Simulates failures for browser tests, by POST. Only available with TEST_SWITCHES=on.
 *
 *     /test/delay?ms=2000        every answer comes late; with &path=residents only those of one path;
 *                                ms=0 sends them at once, also those that are held back
 *     /test/reads                the page events that have read something since this was last asked
 *     /test/refuse?event=…       whatever this page event asks for fails; without an event: nothing
 *     /test/clock?of=browser     devices keep their own clock, which a test has set; of=server: they follow the server's
 *     /test/cut                  all lines break, as in a lost network
 *     /test/expire               every token made until now has expired; who is connected stays signed in
 *     /test/outdated?on=yes      the client is too old for the server; on=no ends it
 *     /test/app-updates?type=…   what phones hear when they ask for a new version; without a type: nothing new
 *     /test/outbox               the emails written so far, the newest first
 *     /test/all-read             everybody has confirmed all announcements, which open by themselves otherwise
 */
export function testSwitches(app: Application, database: Database, work: Work): Switches {
  let delay = 0;
  let slow = '';
  let outdated = false;
  let held = new AbortController();
  let update: object = {};
  let refused = '';
  const reads = new Set<string>();
  app.hooks([
    async ({ method, params, path }, next) => {
      const event = (params as { extras?: { userAction?: string } }).extras?.userAction;
      if (event && ['find', 'get'].includes(method)) reads.add(event);
      if (event && event === refused) throw new Unavailable('Refused for a test');
      if (outdated) throw new FeathersError('Too old', 'AppOutOfDateError', 400, 'app-out-of-date-error', {});
      await next();
      if (delay && (!slow || slow === path))
        await wait(delay, undefined, { signal: held.signal, ref: false }).catch(() => {});
    },
  ]);
  let keepsClock = false;
  app.service('authentication').hooks({
    after: { create: async ({ result }) => void (keepsClock && delete result.serverTime) },
  });
  app.service('app-updates').hooks({
    after: async (context) => void (context.result = { ...context.result, ...update }),
  });
  return {
    '/test/delay'(query) {
      [delay, slow] = [Number(query.get('ms')), query.get('path') ?? ''];
      held.abort();
      held = new AbortController();
    },
    '/test/reads': () => {
      const events = [...reads];
      reads.clear();
      return events;
    },
    '/test/refuse': (query) => void (refused = query.get('event') ?? ''),
    '/test/clock': (query) => void (keepsClock = query.get('of') === 'browser'),
    // a polite goodbye would keep clients from coming back
    '/test/cut': () => (app as any).io.sockets.sockets.forEach((socket: any) => socket.conn.close()),
    '/test/expire': () => void database.renewSecret(),
    '/test/outdated': (query) => void (outdated = query.get('on') === 'yes'),
    '/test/app-updates': (query) => void (update = Object.fromEntries(query)),
    '/test/outbox': () => work(everywhere, {}, (call) => call.list('outbox').reverse()),
    '/test/all-read': () =>
      work(everywhere, {}, (call) => {
        for (const { id } of call.list('acknowledgements', { isRead: false }))
          call.patch('acknowledgements', id, { isRead: true });
      }),
  };
}
