import { createServer } from 'node:http';
import { feathers } from '@feathersjs/feathers';
import socketio from '@feathersjs/socketio';
import { hears, withheld } from '../records/access.ts';
import { areas, loadAreas, type Service } from '../records/areas.ts';
import { Call, type Event } from '../records/call.ts';
import { Database } from '../records/database.ts';
import { pathOf } from '../records/names.ts';
import { without } from '../records/relations.ts';
import { otherService, recordService, serverUrlOf, type Work } from '../records/service.ts';
import { internal, keys } from '../records/table.ts';
import { accountActions } from '../session/account.ts';
import { authentication, type EndSessions, type Enter } from '../session/authentication.ts';
import { initialization } from '../session/initialization.ts';
import { hasEnded, isOver, sessionOf } from '../session/login.ts';
import type { Settings } from '../settings.ts';
import { startClock } from './clock.ts';
import { connections } from './connections.ts';
import { admitted, named } from './hooks.ts';
import { testSwitches } from './test-switches.ts';
import { web } from './web.ts';

/** Clients served from elsewhere: the development server, and the phone app's own page. */
const otherPages = /^(https?|capacitor|ionic):\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;
/** A page of tasks shrinks to a twentieth. Short messages stay as they are, and no connection keeps memory for this. */
const perMessageDeflate = { threshold: 4096, serverNoContextTakeover: true };
/** A client's signs of life wait behind the file that it is sending. At 50 kB a second, 15 MB take this long. */
const pingTimeout = 300_000;
const events = ['created', 'patched', 'removed', 'batchUpdate', 'archivedAll', 'readAll'];
/** Records behind sessions. When one changes, permissions change immediately. */
const basis = ['facilityUsers', 'facilityUserRoles', 'roles', 'rolePermissions', 'facilitySettings'];

export async function start(settings: Settings, fill: (work: Work, settings: Settings) => Promise<void>) {
  await loadAreas();
  const database = new Database(settings.database);
  const app: any = feathers(); // its types lack channels and null ids
  const limits = { maxHttpBufferSize: 50_000_000, perMessageDeflate, pingTimeout };
  app.configure(socketio({ allowEIO3: true, ...limits, cors: { origin: otherPages } }));

  // `constructor` is a path that no service has, but every object
  const { lookup } = app;
  app.lookup = (path: string | null) => (path && Object.hasOwn(app.services, path) ? lookup.call(app, path) : null);

  const work: Work = (session, options, task) => {
    const call = new Call(database, session, options);
    const result = database.transaction(() => {
      const done = task(call);
      call.finish();
      return done;
    });
    if (call.events.some(({ key }) => basis.includes(key))) renewSessions(call);
    call.events.forEach(publish);
    return result;
  };

  const publish = ({ key, name, payload, about, addressees }: Event) => {
    if (key === 'outbox') settings.log(emailLine(payload));
    if (internal.includes(key)) return;
    const service = app.service(pathOf(key));
    service.emit(name, payload, { app, service, path: pathOf(key), result: payload, key, about, addressees });
  };
  const emailLine = ({ to, subject, link }: Event['payload']) =>
    `Email to ${to}: ${subject}${link ? ` ${settings.address}${link}` : ''}`;

  // one channel for all: sessions decide which events and fields each connection receives
  app.on('connection', (connection: any) => app.channel('all').join(connection));
  app.publish((payload: Event['payload'], { key, about, addressees }: any) => {
    const listeners = app.channel('all').filter((listener: any) => hears(key, about, listener, addressees));
    const secretOf = ({ session }: any) => withheld(key, payload, session).join();
    return [...new Set<string>(listeners.connections.map(secretOf))].map((secret) =>
      listeners.filter((one: any) => secretOf(one) === secret).send(without(payload, secret.split(','))),
    );
  });

  const enter: Enter = (connection, session) => {
    connection.session = session && { ...session, serverUrl: serverUrlOf(connection) };
  };
  const renewSessions = (call: Call) => {
    for (const connection of app.channel('all').connections) {
      const { userId, facilityId } = connection.session ?? {};
      if (!userId) continue;
      try {
        enter(connection, { ...sessionOf(call, userId, facilityId), id: connection.session.id });
      } catch {
        enter(connection); // no longer works here
      }
    }
  };

  const endSessions: EndSessions = (user) => {
    for (const connection of app.channel('all').connections)
      if (connection.session?.userId === user['id'] && hasEnded(user, connection.session.id)) enter(connection);
  };

  /** Also ends connections over which nobody asks for anything: they would go on hearing about residents. */
  const endOldSessions = () => {
    for (const { feathers, conn } of app.io.sockets.sockets.values()) {
      if (!feathers.session?.id || !isOver(feathers.session.id, settings.sessionHours)) continue;
      enter(feathers);
      conn.close(); // clients connect anew, and ask for the password
    }
  };

  const services = Object.assign({}, ...areas.map((area) => area.services)) as Record<string, Service>;
  const open = Object.keys(services).filter((path) => services[path]!.open);
  app.hooks([
    named(settings.log),
    admitted(['authentication', 'auth-management', 'app-updates', 'connections', ...open]),
  ]);
  app.use('authentication', authentication(work, enter, endSessions, settings.sessionHours));
  app.use('auth-management', accountActions(work, enter, endSessions));
  app.use('initialization', initialization(work));
  app.use('connections', connections(app, work));
  app.use('app-updates', { get: async () => ({ type: 'no-update' }) });
  for (const path in services) app.use(path, otherService(path, services[path]!, work));
  for (const key of keys.filter((key) => !internal.includes(key)))
    app.use(pathOf(key), recordService(key, work), {
      events: ['created', 'patched', 'removed'],
      serviceEvents: events,
    });

  await fill(work, settings);
  const switches = settings.testSwitches ? testSwitches(app, database, work) : {};
  const http = createServer(web(settings, database, switches));
  await app.setup(http);
  await new Promise<void>((listening, failed) => {
    http.once('error', failed).listen(settings.port, settings.host, listening);
  });
  const stopClock = startClock(work, settings.log); // only now: without a port, nothing would ever stop it
  const sessionTimer = setInterval(endOldSessions, 1000);
  return {
    port: (http.address() as { port: number }).port,
    work,
    content: () => database.content(),
    async stop() {
      stopClock();
      clearInterval(sessionTimer);
      const closed = new Promise((done) => app.io.close(done));
      http.closeAllConnections(); // browsers keep theirs open for minutes
      await closed;
      database.close();
    },
  };
}
