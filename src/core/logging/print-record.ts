import { LogLevel, LogRecord } from './config';
import { logger } from './logger';
import { getSavedConsole } from './saved-console';

/** Marks the report of a failed print, so that it isn't reported again. */
const SENTINEL = 'BROWSER_CONSOLE_SENTINEL';

const COLOURS: Partial<Record<LogLevel, string>> = {
  debug: '#5b6b7f7F',
  info: '#0b6bcb',
  warn: '#b25e09',
  error: '#c62828',
  yell: '#c62828',
};

/** `2024-03-05 4:07:09.080 PM`, in the device's own time. */
export function formatTimestamp(isoText: string) {
  const time = new Date(isoText);
  const digits = (value: number, length = 2) => String(value).padStart(length, '0');
  const date = [time.getFullYear(), digits(time.getMonth() + 1), digits(time.getDate())].join('-');
  const clock = [time.getHours() % 12 || 12, digits(time.getMinutes()), digits(time.getSeconds())].join(':');
  return `${date} ${clock}.${digits(time.getMilliseconds(), 3)} ${time.getHours() < 12 ? 'AM' : 'PM'}`;
}

const without = (fields: unknown, ...names: string[]) =>
  Object.fromEntries(Object.entries(fields ?? {}).filter(([name, value]) => value != null && !names.includes(name)));

/** Prints one line that expands to the metadata and the call stack. */
export function printRecord(level: LogLevel, message: string, record: LogRecord) {
  try {
    const context = JSON.stringify(without(record.verimoContext, 'accessToken', 'geofenceEnforced'));
    const line = [`[${formatTimestamp(record.timestamp)}] ${level}: ${message}`];
    if (record.traceId) line.push(`[${record.traceId}]`);
    if (context !== '{}') line.push(context);
    getSavedConsole('groupCollapsed')(`%c${line.join(' ')}`, `color: ${COLOURS[level]}; font-weight: 200;`);
    const { metadata } = record;
    const isFields = typeof metadata === 'object' && !Array.isArray(metadata);
    const entry = isFields ? without(metadata, 'callStack') : metadata;
    if (entry !== undefined && Object.keys(entry as object).length) getSavedConsole('log')(entry);
    getSavedConsole('log')(`stack trace\n${record.callStack?.join('\n')}`);
    getSavedConsole('groupEnd')();
  } catch (error) {
    if ((record.metadata as { SENTINEL?: string })?.SENTINEL === SENTINEL) return;
    logger.error('Failed to log to console', { error, level, message, SENTINEL });
  }
}
