import { setTimeout as wait } from 'node:timers/promises';
import io from 'socket.io-client';
import { ids } from '../demo/demo-facility.ts';
import { fillOnce } from '../demo/fill.ts';
import { serverIn } from '../records/access.ts';
import type { Fields } from '../records/relations.ts';
import type { Key } from '../records/record-types.ts';
import { settingsFrom } from '../settings.ts';
import { start } from '../transport/app.ts';

export const password = 'Verimo-demo-1';

/** Demo data of the last minute: creating it takes longer than many a test. */
let demo: { content: string | Uint8Array; until: number } = { content: '', until: 0 };

/** Starts a server for one test or test file, with data and clients of its own. */
export async function startServer(env: Record<string, string> = {}) {
  const settings = settingsFrom({ PORT: '0', DATABASE: ':memory:', ...env });
  const isUsual = !Object.keys(env).some((name) => /^(DATABASE|DEMO_)/.test(name));
  const database = isUsual && Date.now() < demo.until ? demo.content : settings.database;
  // many tests go on to other days, and their clients stay signed in
  const sessionHours = env['SESSION_HOURS'] ? settings.sessionHours : Infinity;
  const server = await start({ ...settings, sessionHours, database, log: () => {} }, fillOnce);
  if (isUsual && database !== demo.content) demo = { content: server.content(), until: Date.now() + 60_000 };
  const clients: Client[] = [];
  const connect = () => clients[clients.push(new Client(server.port)) - 1]!;
  return {
    ...server,
    connect,
    async signedIn(...names: string[]) {
      const all = names.map(connect);
      await Promise.all(all.map((client, index) => client.signIn(names[index]!)));
      return all;
    },
    /** Creates what follows from other records, such as a dose, and what no client can create by itself. */
    put: (key: Key, fields: Fields): any =>
      server.work(serverIn(ids.organization, ids.A), {}, (call) => call.create(key, fields)),
    fetch: (path: string, init?: RequestInit) => fetch(`http://127.0.0.1:${server.port}${path}`, init),
    async stop() {
      for (const { socket } of clients) socket.close();
      await server.stop();
    },
  };
}
export type Server = Awaited<ReturnType<typeof startServer>>;

/** A client with the same protocol as the app. It collects all events. */
export class Client {
  readonly socket: SocketIOClient.Socket;
  readonly heard: { event: string; payload: any }[] = [];

  constructor(port: number) {
    this.socket = io(`http://127.0.0.1:${port}`, { transports: ['websocket'], forceNew: true, reconnectionDelay: 50 });
    const { onevent } = this.socket as any;
    (this.socket as any).onevent = (packet: any) => {
      this.heard.push({ event: packet.data[0], payload: packet.data[1] });
      onevent.call(this.socket, packet);
    };
  }

  call(method: string, path: string, ...args: unknown[]): Promise<any> {
    return new Promise((resolve, reject) =>
      this.socket.emit(method, path, ...args, (error: unknown, answer: unknown) =>
        error ? reject(error) : resolve(answer),
      ),
    );
  }

  find = (path: string, query: object = {}) => this.call('find', path, query);
  get = (path: string, id: string | null, query: object = {}) => this.call('get', path, id, query);
  create = (path: string, data: object, query: object = {}) => this.call('create', path, data, query);
  patch = (path: string, id: string | null, data: object, query: object = {}) =>
    this.call('patch', path, id, data, query);
  /** The same for what the server asks about first: confirms all of it, as the app does after its question. */
  sure = (method: 'create' | 'patch', path: string, ...[first, second, third = {}]: any[]) => {
    const [args, query] = method === 'create' ? [[first], second] : [[first, second], third];
    return this.call(method, path, ...args, query ?? {}).catch(({ data, ...error }) => {
      if (!data?.reasons) throw error;
      return this.call(method, path, ...args, { ...query, $confirmed: data.reasons });
    });
  };
  remove = (path: string, id: string | null, query: object = {}) => this.call('remove', path, id, query);

  /** With a demo account, `admin`, or an email address. */
  signIn(who: string) {
    const email = who.includes('@') ? who : `${who}@example.org`;
    return this.create('authentication', { strategy: 'local', email, password });
  }

  changeTo(facilityId: string) {
    return this.create('authentication', { description: 'authenticateFacilityChange', facilityId });
  }

  events(start: string) {
    return this.heard.filter(({ event }) => event.startsWith(start));
  }

  /** Waits for an event and returns the newest one. */
  async hears(event: string) {
    // only failing tests use up the limit
    for (const end = Date.now() + 60_000; Date.now() < end; await wait(10)) {
      const found = this.events(event).at(-1);
      if (found) return found.payload;
    }
    throw new Error(`Nothing heard of "${event}"`);
  }
}
