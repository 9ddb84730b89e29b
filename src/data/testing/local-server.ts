import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Action, Store } from '@ngrx/store';
import { settings } from '../../core/settings';
import { followServer } from '../../core/time/clock';
import { provideEntityStore } from '../entities/provide';
import { RequestUi } from '../requests/request-ui';
import { provideRootStore } from '../root-store';
import { ApiClientService } from '../server/api-client.service';
import { ServiceClient } from '../server/service';
import { ScreenLog } from './store';

/** Tests run on Node.js, but the app is compiled without its types. */
declare const process: { execPath: string; env: object; getBuiltinModule(name: string): any };

/** Starts a local server with demo data for one test. */
export async function startLocalServer() {
  // web sockets fail in the simulated browser; without them, the client uses plain requests
  vi.stubGlobal('WebSocket', undefined);
  const { spawn } = process.getBuiltinModule('node:child_process');
  const env = { ...process.env, PORT: '0', DATABASE: ':memory:', TEST_SWITCHES: 'on' };
  const child = spawn(process.execPath, ['server/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  const address = await new Promise<string>((resolve, reject) => {
    child.stdout.on('data', (text: object) => {
      const [, url] = /Verimo runs on (\S+)/.exec(String(text)) ?? [];
      if (url) resolve(url);
    });
    child.on('exit', (code: number) => reject(new Error(`The local server ended with ${code}`)));
  });
  // also after a failure: a running server would keep the tests from ending
  onTestFinished(() => void child.kill());
  return { address };
}

/** Another user of the same facility. */
export async function colleague(address: string, email: string, password = 'Verimo-demo-1') {
  const { connect } = await import('../server/socket');
  const socket = connect(address, { forceNew: true });
  const call = (method: string, path: string, ...args: unknown[]) =>
    new Promise<any>((resolve, reject) =>
      socket.emit(method, path, ...args, {}, (error: unknown, reply: unknown) =>
        error ? reject(error) : resolve(reply),
      ),
    );
  await call('create', 'authentication', { strategy: 'local', email, password });
  const heard: string[] = [];
  return {
    call,
    heard,
    listen: (event: string) => socket.on(event, ({ id }: { id: string }) => heard.push(`${event} ${id}`)),
    leave: () => socket.close(),
  };
}

/** The app's own connection and store, signed in to the local server. */
export async function startApp(address: string, email: string, slices?: Parameters<typeof provideEntityStore>[0]) {
  settings.apiUrl = address;
  const screen = new ScreenLog();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideRootStore(),
      { provide: ServiceClient, useExisting: ApiClientService },
      { provide: RequestUi, useValue: screen },
      provideEntityStore(slices),
    ],
  });
  const store = TestBed.inject(Store);
  // later tests set the time themselves
  onTestFinished(() => followServer(undefined));
  await TestBed.inject(ApiClientService).authenticate({ strategy: 'local', email, password: 'Verimo-demo-1' });
  return {
    screen,
    store,
    read: <Value>(selector: (state: any) => Value) => store.selectSignal(selector)(),
    /** Sends a page event and waits for its reply. */
    request: (event: (payload: any) => Action, payload: { params?: object; [field: string]: unknown } = {}) =>
      new Promise<any>((onSuccess, onError) =>
        store.dispatch(event({ ...payload, params: { ...payload.params, onSuccess, onError } })),
      ),
  };
}
