/** `disabled` is only a minimum level. `yell` passes every minimum. */
export const LOG_LEVELS = { debug: 0, info: 1, warn: 2, error: 3, disabled: 100, yell: Infinity };

export type LogLevel = keyof typeof LOG_LEVELS;

export interface LogOptions {
  /** Marks the record for whoever monitors the log. */
  alert?: boolean;
  /** Sends the record to the remote log only. */
  noConsole?: boolean;
  /** Keeps long texts whole. */
  disableTruncation?: boolean;
  /** Keeps personal fields readable. Passwords and tokens are always masked. */
  disableRedaction?: boolean;
}

export interface LogRecord {
  timestamp: string;
  traceId?: string;
  callStack?: string[];
  metadata: unknown;
  verimoContext: object;
}

export abstract class LogTransport {
  shouldLog(level: LogLevel, options: LogOptions): boolean;
  shouldLog(level: LogLevel) {
    return LOG_LEVELS[level] >= LOG_LEVELS[LoggerConfig.minLogLevel];
  }

  abstract log(level: LogLevel, message: string, record: LogRecord, options: LogOptions): void;
}

export abstract class ConsoleTransport extends LogTransport {
  override shouldLog(level: LogLevel, options: LogOptions) {
    return !options.noConsole && super.shouldLog(level, options);
  }
}

/** Until the app has started and set its transports, only errors are logged, and personal fields are masked. */
export const LoggerConfig = {
  verimoContext: {} as Record<string, unknown>,
  activeEnvironment: 'production',
  minLogLevel: 'warn' as LogLevel,
  transports: [] as LogTransport[],

  configure({ verimoContext = {}, activeEnvironment = 'develop', minLogLevel = 'debug', transports }: NewConfig) {
    Object.assign(LoggerConfig, { verimoContext, activeEnvironment, minLogLevel, transports });
  },
};

interface NewConfig {
  verimoContext?: Record<string, unknown>;
  activeEnvironment?: string;
  minLogLevel?: LogLevel;
  transports: LogTransport[];
}
