import { DestroyRef, inject, Injectable, Injector, OnDestroy, signal } from '@angular/core';
import { Router } from '@angular/router';
import { appInfo } from '../../core/device/app-info';
import { DeviceSettings } from '../../core/device/device-settings';
import { UnsavedInput } from '../../core/device/unsaved-input';
import { logger } from '../../core/logging/logger';
import { settings } from '../../core/settings';
import { followServer, isUnsure, waitForSignIn } from '../../core/time/clock';
import type { LoginData } from '../session/user.state';
import { Call, canceled } from './call';
import { RequestExtras } from './request-extras';
import { CallParams, classOf, Query, ServerError, Service, ServiceClient } from './service';

/** Services that need no session. Calls to all others wait until the session has been resumed on a new connection. */
const OPEN = ['authentication', 'auth-management', 'app-updates', 'forms'];
/** Switching facilities sends no `strategy`: the server knows the user by the connection. */
const needsSession = ({ path, args: [data] }: Call) =>
  !OPEN.includes(path) || (path === 'authentication' && !(data as { strategy?: string } | null)?.strategy);
/** How long the server may give no sign of life after it was asked for one. */
const SIGN_PATIENCE = 20_000;
/** The pause before a server that is overloaded or restarting is called again. */
const RETRY_PAUSE = 3000;
/** Roles are changed permission by permission: their holders ask for theirs when nothing more has come for this long. */
const RIGHTS_PAUSE = 1000;
/** How often the device's clock is checked. */
const CLOCK_PAUSE = 10_000;
/** After a longer pause between two checks the device has slept. In hidden tabs browsers allow one a minute. */
const LONGEST_PAUSE = 90_000;
/** Events after which somebody may have other permissions. Most changes of staff members say nothing about them. */
const changesOf = (...paths: string[]) =>
  paths.flatMap((path) => ['created', 'patched', 'removed'].map((event) => `${path} ${event}`));
const ROLES_CHANGED = changesOf('facility-user-roles', 'role-permissions');
/** How long signing out waits for the server. */
const GOODBYE_PATIENCE = 2000;
/** How long a user who has canceled a file waits to hear whether it was faster. */
const CANCEL_PATIENCE = 5000;
/** Changes without a condition affect only the user's own records here. */
const OWN_RECORDS = ['notifications', 'acknowledgements'];

/** Support follows a user's calls in the log. Developers have the network tools. */
const isTraced = !['develop', 'test'].includes(settings.environment);

/** up: connected; ready: connected, and the session has been resumed if there is one. */
type Line = 'connecting' | 'down' | 'up' | 'ready';

/** The one connection to the server. */
@Injectable({ providedIn: 'root' })
export class ApiClientService extends ServiceClient implements OnDestroy {
  readonly reconnects = signal(0);
  readonly online = signal(true);
  /** Whether this page has a session that the server has not ended. */
  readonly signedIn = signal(false);
  /** Why the session ended, unless the user ended it. Entering the password again only helps if it has expired. */
  readonly sessionEnded = signal<'' | 'expired' | 'withdrawn'>('');
  /** The server's reply when the session was last resumed. Permissions may have changed. */
  readonly renewal = signal<LoginData | undefined>(undefined);

  private readonly device = inject(DeviceSettings);
  private readonly extras = inject(RequestExtras);
  private readonly router = inject(Router);
  private readonly unsaved = inject(UnsavedInput);
  private readonly injector = inject(Injector);
  private readonly calls = new Set<Call>();
  private line: Line = 'connecting';
  /** How many sign-ins are in progress. Meanwhile live events are ignored, because they belong to the last session. */
  private entering = 0;
  private connections = 0;
  /** When the clock was last checked. */
  private checkedAt = performance.now();
  /** The server's name for the current connection, or the latest one. */
  private connectionId = '';
  private renewing?: Promise<boolean>;
  /**
   * A call that is refused for its permission renews the session, so that the app offers only what is still allowed. Until
   * roles change again this happens once, because some pages are always refused.
   */
  private wasRenewed = false;
  private rightsTimer?: ReturnType<typeof setTimeout>;

  private readonly socket = this.loadSocket().then(({ connect }) => {
    const url = appInfo.platform !== 'web' && settings.mobileApiUrl ? settings.mobileApiUrl : settings.apiUrl;
    logger.debug(`Connecting to API: ${url || location.origin}`);
    const socket = connect(url);
    socket.on('connect', () => {
      this.connectionId = socket.id;
      void this.connected();
    });
    socket.on('connect_error', () => this.lost());
    for (const event of changesOf('facility-users')) socket.on(event, () => void (this.wasRenewed = false));
    for (const event of ROLES_CHANGED) socket.on(event, () => this.renewSoon());
    socket.on('disconnect', (reason: string) => {
      // after the server has ended it on purpose, the socket doesn't reconnect by itself
      if (reason === 'io server disconnect') socket.connect();
      if (reason !== 'io client disconnect') this.lost();
    });
    return socket;
  });

  constructor() {
    super();
    // Without this, a phone that has lost its network would seem connected for most of a minute.
    const renew = () => void this.connectAgain();
    const events = ['offline', 'online'];
    for (const event of events) addEventListener(event, renew);
    const checkClock = () => this.checkClock();
    document.addEventListener('visibilitychange', checkClock);
    const clock = setInterval(checkClock, CLOCK_PAUSE);
    inject(DestroyRef).onDestroy(() => {
      events.forEach((event) => removeEventListener(event, renew));
      document.removeEventListener('visibilitychange', checkClock);
      clearInterval(clock);
    });
  }

  /**
   * After the device has slept, its connection may be dead without a word, and the page hours old. Connecting anew also asks
   * for the time, which is needed if only the clock was set.
   */
  private checkClock() {
    const hasSlept = performance.now() - this.checkedAt > LONGEST_PAUSE || isUnsure();
    this.checkedAt = performance.now();
    if (!hasSlept || this.line !== 'ready') return;
    this.lost();
    void this.connectAnew();
  }

  /** Reconnects when the device's network has changed. The socket itself would notice that much later. */
  private async connectAgain() {
    if (navigator.onLine && this.line !== 'down') return;
    this.lost();
    await this.connectAnew();
  }

  private async connectAnew() {
    const socket = await this.socket;
    const { engine } = socket.io as unknown as { engine?: { onClose(reason: string): void } };
    socket.close();
    // it would close only after its last message, and take the new connection with it
    engine?.onClose('forced close');
    socket.open();
  }

  /** Loads the code of the socket, again and again if the connection is lost meanwhile. */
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

  /** Starts a session, resumes one or moves it to another facility. */
  async authenticate(credentials: object): Promise<LoginData> {
    const token = 'accessToken' in credentials ? (credentials.accessToken as string) : undefined;
    // a session that is only taken up again goes on hearing what colleagues do
    if (!token) this.entering++;
    // a sign-in is never sent again, so it must not begin on a connection that has died while the device slept
    if (!token) this.checkClock();
    try {
      const loginData = (await this.call('create', 'authentication', [credentials])) as LoginData;
      // another tab has signed out in the meantime, which this reply must not undo
      if (token && !this.device.isCurrent(token)) throw sessionOver();
      return this.entered(loginData);
    } catch (error) {
      // Only a refused token ends the session. A server that is slow or restarting must not sign anybody out. Neither
      // must a facility that refuses the user, because they are still signed in to the previous one.
      const { code } = error as ServerError;
      if (token && [401, 403].includes(code) && this.device.isCurrent(token)) {
        this.sessionEnded.set(code === 401 ? 'expired' : 'withdrawn');
        if (code === 401) this.device.dropToken();
        else this.device.set('ACCESS_TOKEN', null);
        this.signedIn.set(false);
      }
      throw error;
    } finally {
      if (!token) this.entering--;
    }
  }

  /** Call it when the server has started a session on this connection. */
  entered(loginData: LoginData) {
    followServer(loginData.serverTime);
    this.device.set('ACCESS_TOKEN', loginData.accessToken);
    this.signedIn.set(true);
    this.sessionEnded.set('');
    return loginData;
  }

  /** Ends the session on both sides. The server knows the user by the connection, so a new one is opened. */
  async leave() {
    this.forget();
    if (this.line === 'ready') {
      const goodbye = this.answerTo('remove', 'authentication', [null, { $extras: this.extras.forCall() }]);
      const patience = new Promise((resolve) => setTimeout(resolve, GOODBYE_PATIENCE));
      await Promise.race([goodbye.catch(() => undefined), patience]);
    }
    await this.startAgain();
  }

  private async startAgain() {
    this.line = 'connecting';
    for (const call of [...this.calls]) call.lose();
    await this.connectAnew();
  }

  /** Call it when another tab has signed out, and so ended the session. To continue, the user has to enter the password. */
  lock() {
    this.forget();
    void this.startAgain();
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
    const { query = {}, userAction, requestId, signal } = params;
    refuseEverything(method, path, args, query);
    const $extras = this.extras.forCall(userAction, requestId);
    const label = `${method.toUpperCase()} (${path})`;
    const told = { method, path, args, params: { query: { ...query, $extras } } };
    if (isTraced) logger.traceStart(label, told);
    try {
      const reply = await this.answerTo(method, path, [...args, { ...query, $extras }], signal);
      // without the reply, because residents' records must not be copied to the log
      if (isTraced) logger.traceEnd(label, told);
      return reply;
    } catch (error) {
      const next = isAgain ? undefined : await this.renewedAfter(error as ServerError, path);
      if (next === 'again') return this.call(method, path, args, params, true);
      throw this.process(next === 'over' ? sessionOver() : (error as ServerError), $extras);
    }
  }

  /**
   * The server may have ended the session or removed permissions. Renews it, and returns what to do with the refused
   * call.
   */
  private async renewedAfter({ code }: ServerError, path: string) {
    const hasEnded = code === 401;
    if (hasEnded && !OPEN.includes(path) && !this.signedIn()) return 'over';
    if (OPEN.includes(path) || !this.signedIn() || !(hasEnded || (code === 403 && !this.wasRenewed))) return undefined;
    this.wasRenewed = true;
    const isTold = await this.renew();
    if (!hasEnded || !isTold) return undefined;
    return this.signedIn() ? 'again' : 'over';
  }

  private renew() {
    return (this.renewing ??= this.tookUpSession().finally(() => (this.renewing = undefined)));
  }

  /** So that new permissions show at once. */
  private renewSoon() {
    this.wasRenewed = false;
    clearTimeout(this.rightsTimer);
    this.rightsTimer = setTimeout(() => void (this.line === 'ready' && this.renew()), RIGHTS_PAUSE);
  }

  private async answerTo(method: string, path: string, args: unknown[], signal?: AbortSignal) {
    const call = new Call(method, path, args, (ended) => this.end(ended));
    this.calls.add(call);
    if (this.line === 'down') call.hurry();
    const cancel = () => void this.cancel(call);
    signal?.addEventListener('abort', cancel, { once: true });
    if (signal?.aborted) cancel();
    else this.sendWaiting();
    return call.answer.finally(() => signal?.removeEventListener('abort', cancel));
  }

  /**
   * Ends a write whose user doesn't want to wait for its file. A browser goes on sending what it has begun, even after the
   * connection was closed. So the client connects anew, and the server ends the earlier connection and says whether the
   * write was complete. Whatever else was on its way is sent again.
   */
  private async cancel(call: Call) {
    if (!call.wasSent) return call.settle(canceled());
    const earlier = this.connectionId;
    this.calls.delete(call);
    if (this.line !== 'down') {
      this.line = 'connecting';
      for (const other of [...this.calls]) other.sendAgain();
      await this.connectAnew();
    }
    // a visitor's request belongs to the link that came with it
    const { $extras, accessToken } = call.args.at(-1) as { $extras: object; accessToken?: string };
    const late = new Promise<never>((_, reject) => setTimeout(() => reject(call.noAnswer()), CANCEL_PATIENCE));
    await Promise.race([this.answerTo('remove', 'connections', [earlier, { $extras, accessToken }]), late]).then(
      (reply) => {
        const { saved } = reply as { saved?: unknown };
        call.settle(saved ? undefined : canceled(), saved);
      },
      () => call.settle(call.noAnswer()),
    );
  }

  private sendWaiting() {
    for (const call of this.calls) {
      const mayGo = this.line === 'ready' || (this.line === 'up' && !needsSession(call));
      if (!mayGo || call.isSent) continue;
      call.send(this.timeOnLine(), async (...message) => (await this.socket).emit(...message));
      void this.expectSigns();
    }
  }

  private end(call: Call) {
    this.calls.delete(call);
    void this.expectSigns();
  }

  /** How long the messages take that are on their way. Whatever is sent now waits behind them. */
  private timeOnLine() {
    return [...this.calls].reduce((time, call) => time + (call.isSent ? call.timeOnLine : 0), 0);
  }

  /**
   * The question for a sign of life waits behind a file, too. The server would have every client wait for minutes, and no
   * user would learn in time that the connection is lost.
   */
  private async expectSigns() {
    const { engine } = (await this.socket).io as unknown as { engine?: object };
    Object.assign(engine ?? {}, { pingTimeout: SIGN_PATIENCE + this.timeOnLine() });
  }

  private async connected() {
    const connection = ++this.connections;
    const isOver = () => connection !== this.connections || this.line !== 'up';
    this.line = 'up';
    this.wasRenewed = false;
    this.online.set(true);
    void this.expectSigns();
    this.sendWaiting();
    const hadSession = this.signedIn();
    while (!(await this.tookUpSession())) {
      // without its session, every call on this connection would be refused
      if (!isOver()) await new Promise((over) => setTimeout(over, RETRY_PAUSE));
      if (isOver()) return;
    }
    if (isOver()) return;
    if (!this.signedIn()) waitForSignIn();
    else if (hadSession) this.reconnects.update((count) => count + 1);
    this.line = 'ready';
    this.sendWaiting();
  }

  /** Resumes the session on a new connection. False if the server couldn't tell whether it is still valid. */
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
      call.sendAgain();
      call.hurry();
    }
  }

  /** Handles failures that concern the whole app. */
  private process(error: ServerError, extras: { requestId: string }): ServerError {
    const failure = { ...error, data: { requestId: extras.requestId, ...error.data, extras } };
    // without the server's message: it names residents and medications, and the log leaves the device
    logger.error(`Request failed: ${classOf(error)}`, failure.data);
    // the page that explains it would close a form, which can be saved back at the facility
    if (classOf(error) === 'geofence-violation-error' && !this.unsaved.lostWith('page').length)
      void this.router.navigateByUrl('/geofence-violation');
    if (classOf(error) === 'app-out-of-date-error') void this.replaceOutdated();
    return failure;
  }

  private async replaceOutdated() {
    const { AppUpdateService } = await import('../../core/device/app-update.service');
    await this.injector.get(AppUpdateService).replaceOutdated();
  }
}

const sessionOver = (): ServerError => ({
  name: 'SessionOver',
  className: 'not-authenticated',
  code: 401,
  message: 'Your session has ended. Nothing was changed.',
});

/** Refuses changes with id null and without a condition, because they would affect all records. */
function refuseEverything(method: string, path: string, [id, body]: unknown[], query: Query) {
  if ((method !== 'patch' && method !== 'remove') || id !== null || OWN_RECORDS.includes(path)) return;
  const hasCondition = Object.entries(query).some(([name, value]) => !name.startsWith('$') && value !== undefined);
  const namesRecords = Array.isArray(body) && body.length > 0 && body.every((record) => record?.id);
  const isCommand = !!query.$actions?.length && !Object.keys((body as object | undefined) ?? {}).length;
  if (!hasCondition && !namesRecords && !isCommand)
    logger.throw(`Refused to ${method} all ${path}: no record is named`, { query });
}
