/*
 * Checks the way of console output in both directions: from console calls through the shim to the
 * logger, and from log records to the browser console. The shim tests collect records in a `Sink`,
 * while the printing tests replace console methods with spies. Both change globals, the console
 * and `LoggerConfig`, so each test has to put them back for the next.
 */
import { BrowserConsoleTransport } from './browser-console';
import { LoggerConfig } from './config';
import { installConsoleShim } from './console-shim';
import { logger } from './logger';
import { formatTimestamp, printRecord } from './print-record';
import { savedConsole } from './saved-console';
import { Sink } from './testing/sink';

/**
 * `configure` writes into the one shared object, so a copy of its fields is enough to restore it.
 */
const before = { ...LoggerConfig };
afterEach(() => void Object.assign(LoggerConfig, before));

describe('console shim', () => {
  // Taken while the tests are being collected, before `beforeEach` installs any shim.
  const real = { ...console };
  let sink: Sink;
  const entries = () => sink.entries.map(({ level, message, record }) => [level, message, record.metadata]);
  beforeEach(() => {
    sink = new Sink();
    LoggerConfig.configure({ transports: [sink] });
    installConsoleShim();
    // The second call must find the shim installed and change nothing.
    installConsoleShim();
  });
  afterEach(() => {
    // Needed along with the restored methods: while `savedConsole` has entries,
    // `installConsoleShim` returns at once, and the next test would write to the real console.
    savedConsole.clear();
    Object.assign(console, real);
  });

  // Each row has a title, a console call and the one entry expected from it as level, message and
  // metadata.
  it.each<[string, () => void, unknown[]]>([
    ['texts and data', () => console.log('a', 'b', { id: 1 }, 'c'), ['info', '[SHIM] a b', [{ id: 1 }, 'c']]],
    ['text alone', () => console.warn('a'), ['warn', '[SHIM] a', undefined]],
    ['a number first', () => console.log(7, 'a'), ['info', '[SHIM] <UNKNOWN>', [7, 'a']]],
    ['a failed assertion', () => console.assert(false, 'a'), ['error', '[SHIM] ASSERT: a', undefined]],
    ['an unknown timer', () => console.timeEnd('x'), ['debug', 'TIMER END: x = UNKNOWN', undefined]],
    ['an object', () => console.dir({ id: 1 }), ['debug', 'DIR:', { id: 1 }]],
  ])('passes on %s, once', (_what, write, entry) => {
    write();
    expect(entries()).toEqual([entry]);
  });

  it('passes on errors as data, and nothing when there is nothing', () => {
    console.error(new Error('boom'), 7);
    expect(entries()).toEqual([
      ['error', '[SHIM] boom', { error: expect.objectContaining({ message: 'boom' }), __arrayArgs: [7] }],
    ]);
    // None of these three calls may add an entry: the first two yield neither message nor payload,
    // and the assertion holds.
    console.log();
    console.log(null, 'a');
    console.assert(true, 'a');
    expect(entries()).toHaveLength(1);
  });

  it('counts', () => {
    console.count('x');
    console.count('x');
    // Without the reset, the third count would be 3. Counters belong to one installation, so other
    // tests don't affect them.
    console.countReset('x');
    console.count('x');
    expect(entries().map(([, message]) => message)).toEqual(['COUNT: x = 1', 'COUNT: x = 2', 'COUNT: x = 1']);
  });
});

describe('browser console', () => {
  it('shows everything, in production only errors, and never what is for the remote log', () => {
    const transport = new BrowserConsoleTransport();
    const shown = (activeEnvironment: string) => {
      // Leaves the minimum level at its default, `debug`, so that the environment alone decides
      // what is shown.
      LoggerConfig.configure({ activeEnvironment, transports: [] });
      return (['debug', 'warn', 'error', 'yell'] as const).filter((level) => transport.shouldLog(level, {}));
    };
    expect(shown('develop')).toEqual(['debug', 'warn', 'error', 'yell']);
    expect(shown('production')).toEqual(['error', 'yell']);
    // The environment is still production, which lets errors through, so it is `noConsole` that
    // refuses this one.
    expect(transport.shouldLog('error', { noConsole: true })).toBe(false);
  });

  it('prints a line that opens to the metadata', () => {
    const group = vi.spyOn(console, 'groupCollapsed').mockImplementation(() => undefined);
    const write = vi.spyOn(console, 'log').mockImplementation(() => undefined);
    // Built from local time, as it is printed, so the test passes in any time zone. The hour 0
    // must appear as 12 AM.
    const timestamp = new Date(2024, 2, 5, 0, 7, 9, 80).toISOString();
    // Of the context, the line shows just the alert mark.
    const verimoContext = { accessToken: {}, geofenceEnforced: true, alert: true };
    const metadata = { id: 1, nothing: null };
    printRecord('warn', 'Late', { timestamp, traceId: 'r1', metadata, verimoContext });
    const line = '%c[2024-03-05 12:07:09.080 AM] warn: Late [r1] {"alert":true}';
    expect(group).toHaveBeenCalledWith(line, expect.stringMatching(/^color: #\w{6}; font-weight: 200;$/));
    // `nothing` is null and is left out of the printed metadata.
    expect(write).toHaveBeenCalledWith({ id: 1 });
    // Hours have no leading zero, but milliseconds are filled up to three digits: 5 becomes 005.
    expect(formatTimestamp(new Date(2024, 10, 25, 13, 0, 0, 5).toISOString())).toBe('2024-11-25 1:00:00.005 PM');
  });

  it('reports a failed print once', () => {
    vi.spyOn(console, 'groupCollapsed').mockImplementation(() => {
      throw new Error('no console');
    });
    const report = vi.spyOn(logger, 'error');
    const sink = new Sink();
    // The report of the failure goes to this same sink and fails as well. If that failure were
    // reported too, the two would call each other without end.
    sink.log = (level, message, record) => printRecord(level, message, record);
    LoggerConfig.configure({ transports: [sink] });
    logger.info('lost');
    expect(report).toHaveBeenCalledExactlyOnceWith(
      'Failed to log to console',
      expect.objectContaining({ message: 'lost' }),
    );
  });

  afterEach(() => vi.restoreAllMocks());
});
