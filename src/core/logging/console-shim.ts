/*
 * Replaces the methods of the global console with ones that write to the logger. Most go through
 * `pass`, which has `parseConsoleArgs` split the arguments into a message and data; counters,
 * timers and `dir` build their own message. The real methods are kept in `savedConsole`, which
 * also tells whether the shim is installed.
 */
import { serializeError } from './errors';
import { logger } from './logger';
import { savedConsole } from './saved-console';

type Level = 'debug' | 'info' | 'warn' | 'error';

/** Turns the arguments of a console method into a message and its metadata. */
export function parseConsoleArgs(args: unknown[]): { message: string; payload?: unknown } {
  const items: unknown[] = [];
  let last: unknown;
  for (const arg of args) {
    // Joins neighbouring texts only: 'a', 'b', { id: 1 }, 'c' becomes 'a b', { id: 1 }, 'c', so
    // the message is 'a b' and the rest is data.
    if (typeof arg === 'string' && typeof last === 'string') items.push(`${items.pop()} ${arg}`);
    else items.push(arg);
    last = arg;
  }
  const [first, ...rest] = items;
  if (first == null) return { message: '' };
  if (typeof first === 'string') return { message: first, payload: rest };
  const error = first instanceof Error && serializeError(first);
  // What begins with neither a text nor an error has no message of its own, so all items stay in
  // the payload.
  if (!error) return { message: '<UNKNOWN>', payload: items };
  return error['message']
    ? { message: String(error['message']), payload: { error, __arrayArgs: rest } }
    : { message: '<ERROR>', payload: items };
}

function pass(level: Level, args: unknown[], label?: string) {
  const { message, payload } = parseConsoleArgs(args);
  // A text alone leaves an empty `rest`, which is logged as no metadata rather than as [].
  const isEmpty = !payload || !Object.keys(payload).length;
  if (!message && isEmpty) return;
  logger[level](`[SHIM] ${label ? `${label}: ` : ''}${message}`, isEmpty ? undefined : payload);
}

const through =
  (level: Level, label?: string) =>
  (...args: unknown[]) =>
    pass(level, args, label);

/** Redirects the console to the logger, so that all output is masked and reaches every transport. */
export function installConsoleShim() {
  // A second run would save the shims as if they were the real methods, and those would be lost.
  if (savedConsole.size) return;
  const counts: Record<string, number> = {};
  const starts: Record<string, number> = {};
  const elapsed = (label: string) => (label in starts ? `${Date.now() - starts[label]!}ms` : 'UNKNOWN');

  const shims: Record<string, (...args: any[]) => void> = {
    assert: (condition, ...args) => condition || pass('error', args, 'ASSERT'),
    clear: () => undefined,
    count: (label = 'default') => logger.debug(`COUNT: ${label} = ${(counts[label] = (counts[label] ?? 0) + 1)}`),
    // The next `count` adds 1 to this and so starts at 1 again.
    countReset: (label = 'default') => (counts[label] = 0),
    dir: (value) => logger.debug('DIR:', value),
    dirxml: (value) => logger.debug('DIRXML:', value),
    table: through('debug', 'TABLE'),
    time: (label = 'default') => {
      starts[label] = Date.now();
      logger.debug(`TIMER START: ${label}`);
    },
    timeEnd: (label = 'default') => logger.debug(`TIMER END: ${label} = ${elapsed(label)}`),
    timeLog: (label = 'default') => logger.debug(`TIMER LOG: ${label} = ${elapsed(label)}`),
    trace: through('debug', 'TRACE'),
    debug: through('debug'),
    log: through('info'),
    info: through('info'),
    warn: through('warn'),
    error: through('error'),
  };
  const target = console as unknown as Record<string, (...args: unknown[]) => void>;
  for (const [name, shim] of Object.entries(shims)) {
    // Must come before the assignment below, which overwrites the real method. Each name in
    // `shims` has to exist on the console, or `bind` fails.
    savedConsole.set(name, target[name]!.bind(console));
    target[name] = shim;
  }
}
