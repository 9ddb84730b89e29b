import { ConsoleTransport, LogLevel, LogRecord } from './config';
import { getSavedConsole } from './saved-console';

/** Writes records as text. It serves until the app has chosen its transports, and wherever no app starts, as in tests. */
export class PlainConsoleTransport extends ConsoleTransport {
  log(level: LogLevel, message: string, { timestamp, metadata }: LogRecord) {
    getSavedConsole('log')(`${timestamp} ${level}: ${message}`, JSON.stringify(metadata, null, 2) ?? '');
  }
}
