/*
 * Checks what the logger makes of a call before a transport gets it: which levels pass, the trace
 * id, the call stack and the alert mark, and how metadata is turned into plain, limited and masked
 * data. Each test logs into a fresh `Sink` and reads the entry back, mostly through `logged`.
 * `LoggerConfig` is shared by all loggers, so tests may change it freely only because it is
 * restored after each.
 */
import { LoggerConfig, LogOptions } from './config';
import { logger } from './logger';
import { Sink } from './testing/sink';

/**
 * Builds a token that `looksLikeJwt` accepts: three parts joined by dots, without the `=` padding,
 * which its pattern doesn't allow. The third part can be any text, because nothing here verifies
 * it.
 */
const jwt = (claims: object) => `${btoa('{"alg":"HS256"}')}.${btoa(JSON.stringify(claims))}.c2ln`.replaceAll('=', '');

describe('logger', () => {
  const before = { ...LoggerConfig };
  let sink: Sink;
  beforeEach(() => {
    sink = new Sink();
    // `configure` resets what it isn't given, so the minimum is `debug` again and the context is
    // empty.
    LoggerConfig.configure({ activeEnvironment: 'develop', transports: [sink] });
  });
  afterEach(() => void Object.assign(LoggerConfig, before));

  // Logs at `info` and returns the metadata as the transport received them, after all conversion.
  const logged = (metadata: unknown, options?: LogOptions) => {
    logger.info('test', metadata, options);
    return sink.last.record.metadata as any;
  };

  it('passes what reaches the minimum, and yells always', () => {
    LoggerConfig.minLogLevel = 'warn';
    logger.info('no');
    logger.warn('yes');
    logger.disable();
    logger.error('no');
    // `disable` shuts out even errors, but `yell` has the level Infinity, which is above 100, the
    // level of `disabled`.
    logger.yell('fire');
    expect(sink.entries.map(({ level }) => level)).toEqual(['warn', 'yell']);
    // The text is centred in 50 characters: 23 + 4 + 23.
    expect(sink.last.message).toBe(`${'🔥'.repeat(5)} ${' '.repeat(23)}fire${' '.repeat(23)} ${'🔥'.repeat(5)}`);
  });

  it('takes the request id as trace id, else the one of the context', () => {
    const call = { params: { entrypoint: { requestId: 'r1' } } };
    // An array is evaluated from left to right, so the record is logged before its trace id is
    // read.
    expect([logged(call), sink.last.record.traceId][1]).toBe('r1');
    expect([logged({ context: call }), sink.last.record.traceId][1]).toBe('r1');
    LoggerConfig.verimoContext = { traceId: 't1' };
    expect([logged({}), sink.last.record.traceId][1]).toBe('t1');
  });

  it('knows who called', () => {
    const giveDose = () => logger.info('given');
    giveDose();
    // The first frame must be the caller, with the logger's own frames removed.
    expect(sink.last.record.callStack?.[0]).toMatch(/^giveDose /);
  });

  it('marks one record as alert, not the context of the next', () => {
    LoggerConfig.verimoContext = { geofenceEnforced: true };
    logger.error('a', {}, { alert: true });
    expect(sink.last.record.verimoContext).toEqual({ geofenceEnforced: true, alert: true });
    // If the mark were written into the shared context instead of a copy, this record would carry
    // it too.
    logger.error('b');
    expect(sink.last.record.verimoContext).toEqual({ geofenceEnforced: true });
  });

  it('throws what it has logged', () => {
    const cause = new Error('cause');
    // Returns what was thrown, or undefined if nothing was.
    const caught = (work: () => void) => {
      try {
        work();
      } catch (error) {
        return error as any;
      }
    };
    // A text becomes a new error that carries the metadata as its payload. `isLogged` keeps
    // GlobalErrorHandler from logging it again.
    expect(caught(() => logger.throw('Not found', { id: 3 }))).toMatchObject({
      message: 'Not found',
      payload: { id: 3 },
      isLogged: true,
    });
    expect(sink.last).toMatchObject({ level: 'error', message: 'Not found', record: { metadata: { id: 3 } } });
    // An existing error is thrown as it is, the same object. It takes the field `error` in the
    // metadata, so the caller's own value moves to `__original_error`.
    expect(caught(() => logger.throw(cause, { error: 'first' }))).toBe(cause);
    expect(sink.last.record.metadata).toMatchObject({ error: { message: 'cause' }, __original_error: 'first' });
    const options = { logLevel: 'warn', safeMessage: true } as const;
    // The condition 0 is falsy, so this throws. The options lower the level to `warn` and put the
    // text on the error as `safeMessage`.
    expect(caught(() => logger.assert(0, cause, 'Told', {}, options)).safeMessage).toBe('Told');
    expect(sink.last).toMatchObject({ level: 'warn', message: 'Told' });
    expect(caught(() => logger.assert(1, 'fine'))).toBeUndefined();
  });

  it('times a block, also one that fails', () => {
    expect(() => {
      // `using` disposes of the timer when the block is left, also by an exception, which is why
      // "stop" is logged without a call.
      using timer = logger.timer('import');
      timer.mark('read');
      throw new Error();
    }).toThrow();
    // Durations differ with each run, so they are replaced before the comparison.
    const messages = sink.entries.map(({ message }) => message.replace(/[\d.]+ms/g, 'Nms'));
    const times = '(Nms since last) (Nms since start)';
    expect(messages).toEqual([
      '[TIMER(import)] start',
      `[TIMER(import)] read ${times}`,
      `[TIMER(import)] stop ${times}`,
    ]);
  });

  it('never fails its caller', () => {
    const write = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // With its only transport failing, the logger has to fall back to the console instead of
    // throwing at its caller.
    sink.log = () => {
      throw new Error('sink is full');
    };
    const metadata: Record<string, unknown> = { password: 's3cret' };
    // A reference to itself would make a plain `JSON.stringify` throw, so the fallback has to cope
    // with that as well.
    metadata['self'] = metadata;
    logger.error('lost', metadata);
    expect(write).toHaveBeenCalledWith('Failed to log', expect.stringContaining('sink is full'));
    // The fallback must mask as the normal path does.
    expect(write.mock.calls.join()).not.toContain('s3cret');
    write.mockRestore();
  });

  describe('metadata', () => {
    it('become plain data', () => {
      // `private` exists only for the type checker, so `number1` is an ordinary field at run time
      // and is logged. The getter is read, although it lives on the prototype, while the method is
      // left out.
      class Room {
        private readonly number1 = 12;
        get label() {
          return `Room ${this.number1}`;
        }
        open() {
          return true;
        }
      }
      const data = {
        set: new Set([1, 2]),
        map: new Map([['a', 1]]),
        date: new Date(0),
        promise: Promise.resolve(),
        symbol: Symbol('s'),
        list: [() => 1, document.body, new Event('x')],
        room: new Room(),
        json: { toJSON: () => ({ a: 1 }) },
        nothing: null,
      };
      expect(logged(data)).toEqual({
        set: [1, 2],
        map: { a: 1 },
        date: { __date: '1970-01-01T00:00:00.000Z' },
        promise: '[PROMISE]',
        symbol: '[SYMBOL(Symbol(s))]',
        list: ['[FUNCTION]', '<HTMLElement>', '<Event>'],
        room: { number1: 12, label: 'Room 12' },
        json: { a: 1 },
        nothing: null,
      });
    });

    it('are cut where they lead back, go deep or grow without end', () => {
      const item: Record<string, unknown> = {};
      item['self'] = item;
      const data = { items: [item], back: {} };
      data.back = data;
      // The mark names the path at which the object was first met, or [ROOT] for the metadata
      // themselves.
      expect(logged(data)).toEqual({ items: [{ self: '[CIRCULAR: items.[0]]' }], back: '[CIRCULAR: [ROOT]]' });

      let deep: object = { last: true };
      // Puts `last` 20 levels down, where the limit cuts it off. The check after next removes one
      // level, and the innermost object is then kept.
      for (let level = 0; level < 20; level++) deep = { deep };
      expect(JSON.stringify(logged(deep))).toContain('"[DEPTH_LIMIT(20)]"');
      expect(JSON.stringify(logged((deep as any).deep))).toContain('{"last":true}');

      let wide: object = {};
      // Both sides are the same object, so there are just 20 objects but 2 ** 19 = 524288 paths to
      // the innermost. Nothing is circular or too deep, yet written out in full it would be about
      // ten million characters, so a limit on the total is needed.
      for (let level = 0; level < 19; level++) wide = { left: wide, right: wide };
      expect(JSON.stringify(logged(wide)).length).toBeLessThan(2_000_000);
    });

    it('keep a thousand characters of each end of a text', () => {
      const text = (length: number) => 'ab '.repeat(length).slice(0, length);
      expect(logged(text(999))).toBe(text(999));
      // 2500 characters are cut to the first and last thousand, with the total length noted at the
      // end.
      const cut = logged(text(2500));
      expect(cut.startsWith(`${text(1000)}...\n          \n`)).toBe(true);
      expect(cut.endsWith('\n          (truncated, total length: 2500)')).toBe(true);
      expect(logged(text(5000), { disableTruncation: true })).toBe(text(5000));
    });

    it('tell of a token what it says, never the token', () => {
      // Valid for 3600 seconds, an hour that is long past, hence `isExpired` below.
      const token = jwt({ sub: 'u1', iat: 1_700_000_000, exp: 1_700_003_600, jti: 'j', facilityId: 'f1' });
      LoggerConfig.verimoContext = { accessToken: token };
      const summary = { __jwt: true, alg: 'HS256', userId: 'u1', facilityId: 'f1', isExpired: true };
      // The first token is recognized by its form, under a name that says nothing. `resetToken`
      // isn't a JWT and is masked because of its name.
      const metadata = logged({ any: token, accessToken: token, resetToken: 'abc' });
      expect(metadata).toMatchObject({ any: summary, accessToken: summary, resetToken: '[TOKEN]' });
      expect(metadata.any.jti).toBeUndefined();
      // Looks at the whole entry, because the context holds the token too.
      expect(JSON.stringify(sink.last)).not.toContain(token.slice(0, 30));
    });

    it('hide persons in production, unless asked', () => {
      LoggerConfig.activeEnvironment = 'production';
      const person = { firstName: 'Ann', lastName: null, password: 'x' };
      // A null stays null, which shows that the name is missing without revealing anything.
      expect(logged(person)).toEqual({ firstName: '[NAME]', lastName: null, password: '[PASSWORD]' });
      // Turning redaction off brings back names, never passwords.
      expect(logged(person, { disableRedaction: true })).toEqual({ ...person, password: '[PASSWORD]' });
    });

    it('show errors with their fields, causes and frames', () => {
      const cause = new Error('inner');
      // `config` and `isLogged` are among the fields that `serializeError` omits; `className` is
      // not and must survive.
      const error = Object.assign(new Error('outer', { cause }), { className: 'timeout', isLogged: true, config: 1 });
      // The second line belongs to the message and the last frame is internal to Node, so one
      // frame remains.
      error.stack = 'Error: outer\nsecond line\n    at give (dose.ts:3:1)\n    at node:internal/x';
      // Closes a circle: the error's cause is caused by the error itself.
      cause.cause = error;
      expect(logged({ error })).toEqual({
        error: {
          name: 'Error',
          message: 'outer',
          className: 'timeout',
          cause: expect.objectContaining({ message: 'inner', cause: '[CIRCULAR: error]' }),
          stack: ['give (dose.ts:3:1)'],
        },
      });
    });
  });
});
