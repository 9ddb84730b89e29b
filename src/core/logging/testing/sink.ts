import { LogLevel, LogOptions, LogRecord, LogTransport } from '../config';

interface Entry {
  level: LogLevel;
  message: string;
  record: LogRecord;
  options: LogOptions;
}

/** Collects log records, for tests that check what was logged. */
export class Sink extends LogTransport {
  readonly entries: Entry[] = [];

  log(level: LogLevel, message: string, record: LogRecord, options: LogOptions) {
    this.entries.push({ level, message, record, options });
  }

  get last() {
    return this.entries.at(-1)!;
  }
}
