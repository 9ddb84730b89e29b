/// <reference lib="esnext.disposable" />
import { LoggerConfig, type LogLevel, type LogOptions, type LogRecord, LogTransport } from './config';
import { cleanStack, serializeError } from './errors';
import { maskText } from './masker';
import { PlainConsoleTransport } from './plain-console';
import { getSavedConsole } from './saved-console';
import { transform } from './transformer';

// for `using timer = logger.timer(...)` in browsers without `Symbol.dispose`
(Symbol as { dispose: symbol }).dispose ??= Symbol('Symbol.dispose');

interface ThrowOptions extends LogOptions {
  logLevel?: Exclude<LogLevel, 'disabled'>;
  /** The part that a user may read: a text of its own, or `true` for the message. */
  safeMessage?: string | true;
}
type ThrowArgs =
  | [error: Error, message: string, payload?: object, options?: ThrowOptions]
  | [error: Error | string, payload?: object, options?: ThrowOptions];
type Label = string | { msg: string; suffix?: string };
type LevelLog = Pick<Logger, 'debug' | 'info' | 'warn' | 'error' | 'yell'>;

const nothing = () => undefined;
const silent: LevelLog = { debug: nothing, info: nothing, warn: nothing, error: nothing, yell: nothing };

/** The only way to log. Every record is masked before a transport gets it. */
class Logger {
  debug(message: string, metadata?: unknown, options?: LogOptions) {
    this.log('debug', message, metadata, options);
  }
  info(message: string, metadata?: unknown, options?: LogOptions) {
    this.log('info', message, metadata, options);
  }
  warn(message: string, metadata?: unknown, options?: LogOptions) {
    this.log('warn', message, metadata, options);
  }
  error(message: string, metadata?: unknown, options?: LogOptions) {
    this.log('error', message, metadata, options);
  }
  /** Logs at every level setting, in a way that is hard to miss. */
  yell(message: string, metadata?: unknown, options?: LogOptions) {
    const fire = '🔥'.repeat(5);
    const centered = message.padStart(message.length + Math.floor((50 - message.length) / 2)).padEnd(50);
    this.log('yell', `${fire} ${centered} ${fire}`, metadata, options);
  }

  /** Logs and throws in one step. `isLogged` tells later handlers that the error has been logged. */
  throw(...args: ThrowArgs): never {
    const [first, second] = args;
    const error = first instanceof Error ? first : new Error(String(first));
    const ownMessage = first instanceof Error && typeof second === 'string';
    const message = ownMessage ? second : error.message;
    const [payload, options] = args.slice(ownMessage ? 2 : 1) as [Record<string, unknown>?, ThrowOptions?];
    const { logLevel = 'error', safeMessage } = options ?? {};
    const overwritten = payload?.['error'] === undefined ? {} : { __original_error: payload['error'] };
    this[logLevel](message, { ...payload, error, ...overwritten }, options);
    if (safeMessage) Object.assign(error, { safeMessage: safeMessage === true ? message : safeMessage });
    throw Object.assign(error, { payload, isLogged: true });
  }

  assert(condition: unknown, ...args: ThrowArgs): asserts condition {
    if (!condition) this.throw(...args);
  }

  when = (condition: unknown): LevelLog => (condition ? this : silent);

  /** `using timer = logger.timer('import')` logs how long the rest of the block takes. */
  timer(name: string) {
    const start = performance.now();
    let last = start;
    const mark = (label: string) => {
      const now = performance.now();
      this.debug(`[TIMER(${name})] ${label} (${now - last}ms since last) (${now - start}ms since start)`);
      last = now;
    };
    this.debug(`[TIMER(${name})] start`);
    return { mark, [Symbol.dispose]: () => mark('stop') };
  }

  traceStart(label: Label, metadata?: unknown, options?: LogOptions) {
    this.debug(marked(label, '-->', 'Start'), metadata, options);
  }
  traceEnd(label: Label, metadata?: unknown, options?: LogOptions) {
    this.debug(marked(label, '<--', 'End'), metadata, options);
  }

  /** Silences everything except `yell`. */
  disable() {
    LoggerConfig.minLogLevel = 'disabled';
  }
  addTransport(transport: LogTransport) {
    LoggerConfig.transports.push(transport);
  }
  removeTransport(transport: LogTransport) {
    LoggerConfig.transports = LoggerConfig.transports.filter((other) => other !== transport);
  }

  log(level: LogLevel, message: string, metadata?: unknown, options: LogOptions = {}) {
    try {
      // building a record copies its metadata, so it is skipped if no transport wants it
      const transports = LoggerConfig.transports.filter((transport) => transport.shouldLog(level, options));
      if (!transports.length) return;
      const record = recordOf(metadata, options);
      for (const transport of transports) transport.log(level, maskText(message), record, options);
    } catch (error) {
      const failure = transform({ error: serializeError(error), level, message, metadata, options });
      getSavedConsole('error')('Failed to log', JSON.stringify(failure, null, 2));
    }
  }

  transform = transform;
}

function recordOf(metadata: unknown, options: LogOptions): LogRecord {
  const context = transform(LoggerConfig.verimoContext) as object;
  return {
    timestamp: new Date().toISOString(),
    traceId: traceIdOf(metadata),
    // without the frames of this function, `log` and the level's method
    callStack: cleanStack(new Error().stack)?.slice(3),
    metadata: transform(metadata, options),
    verimoContext: options.alert ? { ...context, alert: true } : context,
  };
}

/** The request id in the metadata, at the top or in one of its fields. */
function traceIdOf(metadata: any): string | undefined {
  const calls = [metadata, ...Object.values(metadata ?? {})] as any[];
  const requestId = calls.map((call) => call?.params?.entrypoint?.requestId).find(Boolean);
  return requestId ?? LoggerConfig.verimoContext['traceId'];
}

const marked = (label: Label, arrow: string, usual: string) => {
  const { msg, suffix = usual } = typeof label === 'string' ? { msg: label } : label;
  return `${msg} ${arrow} ${suffix}`;
};

LoggerConfig.transports = [new PlainConsoleTransport()];

export const logger: Logger = new Logger();
