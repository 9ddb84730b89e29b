import { ConsoleTransport, type LogLevel, type LogRecord } from './config';
import { getSavedConsole } from './saved-console';

/** Writes records as text. Used until the app has set its transports, and where no app starts, as in tests. */
export class PlainConsoleTransport extends ConsoleTransport {
  log(level: LogLevel, message: string, { timestamp, metadata }: LogRecord) {
    getSavedConsole('log')(`${timestamp} ${level}: ${message}`, JSON.stringify(metadata, null, 2) ?? '');
  }
}
