/*
 * Sets up logging at startup: first the transports, then, once the browser is idle, the console
 * shim. Until the shim is in place, console calls go straight to the browser.
 */
import { RemoteLogTransport } from '../outside/remote-log';
import { settings } from '../settings';
import { BrowserConsoleTransport } from './browser-console';
import { LoggerConfig, LogTransport } from './config';
import { Later } from './later';

/** Call this before anything else in the app. */
export function configureLogging() {
  // V8 keeps ten frames by default, too few for long call chains.
  (Error as { stackTraceLimit?: number }).stackTraceLimit = 100;
  const transports: LogTransport[] = [new BrowserConsoleTransport()];
  const token = settings.logSourceTokens[settings.environment];
  // An environment without a token logs to the console alone.
  if (token)
    transports.push(new RemoteLogTransport(() => import('../outside/logtail').then(({ connect }) => connect(token))));
  LoggerConfig.configure({ activeEnvironment: settings.environment, transports });
  new Later(() => import('./console-shim')).do(({ installConsoleShim }) => installConsoleShim());
}
