/*
 * Decides which records the browser console shows and hands them to a printer that is loaded on
 * demand. Records that come before it has loaded wait in `Later`.
 */
import { ConsoleTransport, LOG_LEVELS, LoggerConfig, LogLevel, LogOptions, LogRecord } from './config';
import { Later } from './later';

/** In production, the console shows only errors. */
const BROWSER_CONSOLE_MIN_LEVELS: Record<string, LogLevel> = { production: 'error' };

export class BrowserConsoleTransport extends ConsoleTransport {
  private readonly printer = new Later(() => import('./print-record'));

  override shouldLog(level: LogLevel, options: LogOptions) {
    // An environment that isn't in the table starts at `debug`; the general minimum and
    // `noConsole` still apply through `super`.
    const minimum = BROWSER_CONSOLE_MIN_LEVELS[LoggerConfig.activeEnvironment] ?? 'debug';
    return LOG_LEVELS[level] >= LOG_LEVELS[minimum] && super.shouldLog(level, options);
  }

  log(level: LogLevel, message: string, record: LogRecord) {
    this.printer.do(({ printRecord }) => printRecord(level, message, record));
  }
}
