import { DestroyRef, inject, Injectable, Injector, OnDestroy, signal } from '@angular/core';
import { Router } from '@angular/router';
import { appInfo } from '../../core/device/app-info';
import { AppUpdateService } from '../../core/device/app-update.service';
import { DeviceSettings } from '../../core/device/device-settings';
import { logger } from '../../core/logging/logger';
import { settings } from '../../core/settings';
import { followServer } from '../../core/time/clock';
import type { LoginData } from '../session/user.state';
import { Call } from './call';
import { RequestExtras } from './request-extras';
import { CallParams, classOf, Query, ServerError, Service, ServiceClient } from './service';

/** Calls that need no session. All others wait until one that the line took along has been taken up again. */
const OPEN = ['authentication', 'auth-management', 'app-updates', 'forms'];
/** A change of facility names no way to sign in: the server goes by whose line it is. */
const needsSession = ({ path, args: [data] }: Call) =>
  !OPEN.includes(path) || (path === 'authentication' && !(data as { strategy?: string }).strategy);
/** Before a server that is overloaded or restarting is asked again. */
const RETRY_PAUSE = 3000;
/** Events after which somebody may have other permissions. */
const RIGHTS_CHANGED = ['facility-user-roles', 'role-permissions', 'facility-users'].flatMap((path) =>
  ['created', 'patched', 'removed'].map((event) => `${path} ${event}`),
);
/** Their changes without a condition reach the caller's own records only. */
const OWN_RECORDS = ['notifications', 'acknowledgements'];

/** Whoever helps a user follows their calls in the log; developers have the network tools. */
const isTraced = !['develop', 'test'].includes(settings.environment);

/** connecting: nothing is known yet; up: connected; ready: connected and, if anybody is, signed in. */
type Line = 'connecting' | 'down' | 'up' | 'ready';

/** The one connection to the server. */
@Injectable({ providedIn: 'root' })
export class ApiClientService extends ServiceClient implements OnDestroy {
  readonly reconnects = signal(0);
  readonly online = signal(true);
  /** A session that this page began and that the server has not ended. */
  readonly signedIn = signal(false);
  /** The session that this device had is over, and the user did not end it. A password only helps if it has expired. */
  readonly sessionEnded = signal<'' | 'expired' | 'withdrawn'>('');
  /** What the server said when it last took up the session again. Permissions may have changed. */
  readonly renewal = signal<LoginData | undefined>(undefined);

  private readonly device = inject(DeviceSettings);
  private readonly extras = inject(RequestExtras);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly calls = new Set<Call>();
  private line: Line = 'connecting';
  /** While other sessions begin, events still belong to the last one. */
  private entering = 0;
  private connections = 0;
  private renewing?: Promise<boolean>;
  /**
   * A missing permission renews the session once, until roles change again: some pages are always refused. What the app
   * offers then follows the permissions of now.
   */
  private wasRenewed = false;

  private readonly socket = this.loadSocket().then(({ connect }) => {
    const address = appInfo.platform !== 'web' && settings.mobileApiUrl ? settings.mobileApiUrl : settings.apiUrl;
    logger.debug(`Connecting to API: ${address || location.origin}`);
    const socket = connect(address);
    socket.on('connect', () => void this.connected());
    socket.on('connect_error', () => this.lost());
    for (const event of RIGHTS_CHANGED) socket.on(event, () => void (this.wasRenewed = false));
    socket.on('disconnect', (reason: string) => {
      // the server ended it on purpose, and only then the socket does not come back by itself
      if (reason === 'io server disconnect') socket.connect();
      if (reason !== 'io client disconnect') this.lost();
    });
    return socket;
  });

  constructor() {
    super();
    // A phone without a network would keep its line for most of a minute, as if everything could still be recorded.
    const renew = () => void this.connectAgain();
    const events = ['offline', 'online'];
    for (const event of events) addEventListener(event, renew);
    inject(DestroyRef).onDestroy(() => events.forEach((event) => removeEventListener(event, renew)));
  }

  /** The device's network has changed. The socket itself would notice only when the server stays silent. */
  private async connectAgain() {
    if (navigator.onLine && this.line !== 'down') return;
    this.lost();
    (await this.socket).close().open();
  }

  /** The line may break before the code that speaks over it has come. */
  private async loadSocket(): Promise<typeof import('./socket')> {
    try {
      return await import('./socket');
    } catch {
      this.lost();
      await new Promise((again) => setTimeout(again, RETRY_PAUSE));
      return this.loadSocket();
    }
  }

  service(path: string): Service {
    return {
      find: (params) => this.call('find', path, [], params),
      get: (id, params) => this.call('get', path, [id], params),
      create: (data, params) => this.call('create', path, [data], params),
      patch: (id, changes, params) => this.call('patch', path, [id, changes], params),
      remove: (id, params) => this.call('remove', path, [id], params),
      on: (event, listener) =>
        void this.socket.then((socket) =>
          socket.on(`${path} ${event}`, (message: unknown) => this.entering > 0 || listener(message)),
        ),
    };
  }

  /** Begins a session, takes one up again, or moves it to another facility. */
  async authenticate(credentials: object): Promise<LoginData> {
    const token = 'accessToken' in credentials ? (credentials.accessToken as string) : undefined;
    // a session that is only taken up again goes on hearing what colleagues do
    if (!token) this.entering++;
    try {
      const loginData = (await this.call('create', 'authentication', [credentials])) as LoginData;
      // another tab has signed out in the meantime, which this reply must not undo
      if (token && !this.device.isCurrent(token)) throw sessionOver();
      return this.entered(loginData);
    } catch (error) {
      // Only a refused token ends the session. A server that is slow or restarting must not sign anybody out, nor must
      // a facility that lets this user not in: the old one still does.
      const { code } = error as ServerError;
      if (token && [401, 403].includes(code) && this.device.isCurrent(token)) {
        this.sessionEnded.set(code === 401 ? 'expired' : 'withdrawn');
        this.forget();
      }
      throw error;
    } finally {
      if (!token) this.entering--;
    }
  }

  /** The server has opened a session on this line. */
  entered(loginData: LoginData) {
    followServer(loginData.serverTime);
    this.device.set('ACCESS_TOKEN', loginData.accessToken);
    this.signedIn.set(true);
    this.sessionEnded.set('');
    return loginData;
  }

  /** Ends the session on both sides: the server knows a user by the connection, so that begins anew. */
  async leave() {
    this.forget();
    this.line = 'connecting';
    for (const call of [...this.calls]) call.lose();
    (await this.socket).close().open();
  }

  /** Another tab has signed out. Whoever goes on here needs the password. */
  lock() {
    void this.leave();
    this.sessionEnded.set('expired');
  }

  ngOnDestroy() {
    void this.socket.then((socket) => socket.close());
  }

  private forget() {
    this.device.set('ACCESS_TOKEN', null);
    this.signedIn.set(false);
  }

  private async call(
    method: string,
    path: string,
    args: unknown[],
    params: CallParams = {},
    isAgain = false,
  ): Promise<unknown> {
    const { query = {}, userAction, requestId } = params;
    refuseEverything(method, path, args, query);
    const $extras = this.extras.forCall(userAction, requestId);
    const label = `${method.toUpperCase()} (${path})`;
    const told = { method, path, args, params: { query: { ...query, $extras } } };
    if (isTraced) logger.traceStart(label, told);
    try {
      const reply = await this.answerTo(method, path, [...args, { ...query, $extras }]);
      // without the reply: that would be the residents' records, copied to whoever keeps the log
      if (isTraced) logger.traceEnd(label, told);
      return reply;
    } catch (error) {
      const next = isAgain ? undefined : await this.renewedAfter(error as ServerError, path);
      if (next === 'again') return this.call(method, path, args, params, true);
      throw this.process(next === 'over' ? sessionOver() : (error as ServerError), $extras);
    }
  }

  /** The server may have withdrawn the session or some permissions. Tells what becomes of the call that it refused. */
  private async renewedAfter({ code }: ServerError, path: string) {
    const hasEnded = code === 401;
    if (OPEN.includes(path) || !this.signedIn() || !(hasEnded || (code === 403 && !this.wasRenewed))) return undefined;
    this.wasRenewed = true;
    const isTold = await (this.renewing ??= this.tookUpSession().finally(() => (this.renewing = undefined)));
    if (!hasEnded || !isTold) return undefined;
    return this.signedIn() ? 'again' : 'over';
  }

  private async answerTo(method: string, path: string, args: unknown[]): Promise<unknown> {
    const call = new Call(method, path, args, (ended) => this.calls.delete(ended));
    this.calls.add(call);
    if (this.line === 'down') call.hurry();
    this.sendWaiting();
    try {
      return await call.answer;
    } catch (error) {
      const isLost = classOf(error) === 'timeout' && this.line === 'down';
      if (!isLost || method !== 'create' || !needsSession(call)) throw error;
      // The server may have saved the new record. It knows the request by its id and saves nothing twice.
      return this.answerTo(method, path, args).catch((later: unknown) => {
        throw classOf(later) === 'no-connection' ? error : later;
      });
    }
  }

  private sendWaiting() {
    for (const call of this.calls) {
      const mayGo = this.line === 'ready' || (this.line === 'up' && !needsSession(call));
      if (mayGo && !call.isSent) call.send(async (...message) => (await this.socket).emit(...message));
    }
  }

  private async connected() {
    const connection = ++this.connections;
    const isOver = () => connection !== this.connections || this.line !== 'up';
    this.line = 'up';
    this.wasRenewed = false;
    this.online.set(true);
    this.sendWaiting();
    const hadSession = this.signedIn();
    while (!(await this.tookUpSession())) {
      // without its session the line would be of no use, and every call on it refused
      if (!isOver()) await new Promise((over) => setTimeout(over, RETRY_PAUSE));
      if (isOver()) return;
    }
    if (isOver()) return;
    if (hadSession && this.signedIn()) this.reconnects.update((count) => count + 1);
    this.line = 'ready';
    this.sendWaiting();
  }

  /** False: the server could not tell whether the session still holds. */
  private async tookUpSession() {
    const accessToken = this.signedIn() && this.device.get('ACCESS_TOKEN');
    if (!accessToken) return true;
    try {
      this.renewal.set(await this.authenticate({ strategy: 'jwt', accessToken }));
      return true;
    } catch (error) {
      const { code } = error as ServerError;
      return code < 500 && code !== 408;
    }
  }

  private lost() {
    this.line = 'down';
    this.online.set(false);
    for (const call of [...this.calls]) {
      // its answer would come over the old line
      if (call.isSent) call.lose();
      else call.hurry();
    }
  }

  /** What a failure means for the whole app, whoever asked. */
  private process(error: ServerError, extras: { requestId: string }): ServerError {
    const failure = { ...error, data: { requestId: extras.requestId, ...error.data, extras } };
    // what the server says names residents and medications, and the log leaves the device
    logger.error(`Request failed: ${classOf(error)}`, failure.data);
    if (classOf(error) === 'geofence-violation-error') void this.router.navigateByUrl('/geofence-violation');
    if (classOf(error) === 'app-out-of-date-error') void this.injector.get(AppUpdateService).replaceOutdated();
    return failure;
  }
}

const sessionOver = (): ServerError => ({
  name: 'SessionOver',
  className: 'not-authenticated',
  code: 401,
  message: 'Your session has ended. Nothing was changed.',
});

/** A change with id null whose condition got lost on the way would reach every record that there is. */
function refuseEverything(method: string, path: string, [id, body]: unknown[], query: Query) {
  if ((method !== 'patch' && method !== 'remove') || id !== null || OWN_RECORDS.includes(path)) return;
  const hasCondition = Object.entries(query).some(([name, value]) => !name.startsWith('$') && value !== undefined);
  const namesRecords = Array.isArray(body) && body.length > 0 && body.every((record) => record?.id);
  const isCommand = !!query.$actions?.length && !Object.keys((body as object | undefined) ?? {}).length;
  if (!hasCondition && !namesRecords && !isCommand)
    logger.throw(`Refused to ${method} all ${path}: no record is named`, { query });
}
