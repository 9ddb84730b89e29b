/*
 * Checks what leaves the app through analytics, error reports and the remote log: ids and
 * technical values get through, while names, search words and secrets are masked. Most tests hand
 * in a fake client, by injection token or constructor. Work for a client is held back until it has
 * loaded, so a test makes its calls, runs the fake timers and only then looks at what arrived.
 * Settings and logger configuration are shared objects, changed before a service is created and
 * put back after each test.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import mixpanel from 'mixpanel-browser/dist/mixpanel-core.cjs';
import { LoggerConfig } from '../logging/config';
import { GlobalErrorHandler } from '../logging/error-handler';
import { logger } from '../logging/logger';
import { Sink } from '../logging/testing/sink';
import { settings } from '../settings';
import { ANALYTICS_CLIENT, AnalyticsService } from './analytics.service';
import type { AnalyticsClient, ErrorReportClient } from './clients';
import { ERROR_REPORT_CLIENT, ErrorReports } from './error-reports';
import { RemoteLogClient, RemoteLogTransport } from './remote-log';
import { maskEnvelope, outlined } from './sentry';

/**
 * Shallow copies, taken before a test can change anything. Writing them back restores the keys
 * that existed then; a key that a test adds would stay.
 */
const saved = { settings: { ...settings }, config: { ...LoggerConfig } };
let sink: Sink;
// Each test starts with a transport list that holds just its own sink, so a transport added by an
// earlier test doesn't receive records here.
beforeEach(() => {
  vi.useFakeTimers();
  sink = new Sink();
  LoggerConfig.configure({ activeEnvironment: 'production', transports: [sink] });
});
afterEach(() => {
  vi.useRealTimers();
  Object.assign(settings, saved.settings);
  Object.assign(LoggerConfig, saved.config);
});

/**
 * Has the form of a UUID because `outline` keeps an id by its form, whatever the property is
 * called. The `u1` below would be masked there, but `identify` hands an id on without outlining
 * it.
 */
const residentId = '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e02';
const ann = { id: 'u1', email: 'ann@example.org', firstName: 'Ann' };

describe('analytics', () => {
  // Shared by the tests of this block and not emptied between them. A test that compares the whole
  // list has to empty it first, unless it is the first to run.
  const told: unknown[][] = [];
  const client: AnalyticsClient = {
    identify: (...args) => told.push(['identify', ...args]),
    registerSuperProperties: (...args) => told.push(['register', ...args]),
    track: (...args) => told.push(['track', ...args]),
    reset: () => told.push(['reset']),
  };
  const connect = vi.fn(async () => client);

  // The key must be in the settings before the service is injected, because the service decides
  // while it is constructed whether it has a client at all.
  function start(analyticsToken: string) {
    settings.analyticsToken = analyticsToken;
    TestBed.configureTestingModule({ providers: [{ provide: ANALYTICS_CLIENT, useValue: connect }] });
    return TestBed.inject(AnalyticsService);
  }

  it('keeps what happens before its client is there, in order and without secrets', async () => {
    const analytics = start('project');
    analytics.identify(ann);
    // A property that is itself JSON is parsed, outlined by field and written as JSON again.
    // `outline` turns the token into `[TEXT]` first; `logger.transform` then runs over the result,
    // which is why `[TOKEN]` and `[NAME]` are expected below.
    const query = JSON.stringify({ accessToken: 's3cret', residentId, firstName: { $regex: 'Har' } });
    // The caller's `appInfo` must lose: the service spreads its own properties last.
    analytics.track('Page Viewed', { url: '/signup?token=s3cret', query, appInfo: 'mine' });
    analytics.reset();
    expect(told).toEqual([]);
    await vi.runAllTimersAsync();
    const event = {
      url: '/signup?token=[TOKEN]',
      query: `{"accessToken":"[TOKEN]","residentId":"${residentId}","firstName":"[NAME]"}`,
      eventName: 'Page Viewed',
      eventId: expect.any(String),
      appInfo: expect.objectContaining({ version: settings.version }),
    };
    expect(told).toEqual([['identify', 'u1'], ['track', 'Page Viewed', event], ['reset']]);
    expect(sink.entries).toMatchObject([{ level: 'debug', options: { noConsole: true } }]);
  });

  it('sends ids, numbers, dates and known words of a property, and never what somebody wrote', async () => {
    const analytics = start('project');
    told.length = 0;
    // Each value passes for another reason: `page` is a listed word, `time` and `date` match the
    // pattern, `residentId` is a UUID, and a number directly in the properties isn't outlined.
    // Inside a nested object, `count` would become `[NUMBER]`.
    const known = { page: 'Resident Medication Tasks', time: '8:00 AM', date: '2026-03-01', residentId, count: 2 };
    const own = { source: 'Residents Page', url: `/residents/${residentId}?search=Harold`, route: '/residents/:id' };
    const error = 'Unknown unit "Harold"';
    // `page` and `status` are technical names to `outline`, yet are masked here, because the
    // service passes a name on only for the properties in `OWN`. Otherwise a medication in
    // `status` would get out.
    const named = {
      residentName: 'Harold Lindqvist',
      page: 'Harold',
      status: 'Lisinopril',
      params: { name: 'Harold' },
    };
    analytics.registerSuperProperties({ facilityId: residentId, facilityName: 'Harold House' });
    analytics.track('known', { ...known, ...own, error, errorStack: `Error: ${error}` });
    analytics.track('named', named);
    await vi.runAllTimersAsync();
    expect(told).toMatchObject([
      ['register', { facilityId: residentId, facilityName: '[TEXT]' }],
      [
        'track',
        'known',
        { ...known, ...own, url: `/residents/${residentId}?search=[TEXT]`, error: 'Unknown unit "[TEXT]"' },
      ],
      ['track', 'named', { residentName: '[TEXT]', page: '[TEXT]', status: '[TEXT]', params: { name: '[TEXT]' } }],
    ]);
    // Also covers `errorStack`, which the partial match above doesn't mention.
    expect(JSON.stringify(told)).not.toMatch(/Harold|Lisinopril/);
  });

  it('leaves the time of an event to the service, whose own property has the same name', async () => {
    settings.analyticsToken = 'project';
    const service = (await import('./mixpanel')).connect();
    const track = vi.spyOn(mixpanel, 'track');
    service.track('medication_given', { time: '8:00 PM', residentId });
    // The clock is faked and stands still, so the moment that the library notes in `track` equals
    // the one computed here afterwards.
    const properties = { time: Date.now() / 1000, timeOfDay: '8:00 PM', residentId };
    expect(track.mock.results).toMatchObject([{ value: { properties } }]);
  });

  it('neither loads nor logs anything without a key', async () => {
    // Earlier tests have already called this shared mock.
    connect.mockClear();
    const analytics = start('');
    analytics.identify(ann);
    analytics.track('Page Viewed');
    await vi.runAllTimersAsync();
    expect(connect).not.toHaveBeenCalled();
    expect(sink.entries).toEqual([]);
  });
});

describe('errors that nobody caught', () => {
  const client = { capture: vi.fn(), identify: vi.fn() } satisfies ErrorReportClient;

  it('are logged once and reported', async () => {
    // Both are read when `ErrorReports` is constructed; with `develop` as the environment there
    // would be no client and nothing to count.
    Object.assign(settings, { errorReportDsn: 'https://key@errors.example.org/1', environment: 'production' });
    TestBed.configureTestingModule({
      providers: [
        { provide: ErrorHandler, useClass: GlobalErrorHandler },
        { provide: ERROR_REPORT_CLIENT, useValue: async () => client },
      ],
    });
    const handler = TestBed.inject(ErrorHandler);
    const outer = new Error('outer', { cause: new Error('inner') });
    handler.handleError(outer);
    expect(sink.last).toMatchObject({
      message: 'ErrorHandler caught an error',
      record: { metadata: { error: { message: 'outer' }, originalError: { message: 'inner' } } },
    });
    expect(() => logger.throw('known')).toThrow();
    // An error marked as logged, wrapped the way an unhandled rejection arrives. The handler has
    // to find the mark on the cause, not on the error it is given.
    const known = Object.assign(new Error('known'), { isLogged: true });
    handler.handleError(new Error('Unhandled promise rejection', { cause: known }));
    handler.handleError(undefined);
    // Three errors reach the handler but it logs two, the first and the `undefined` one; `known`
    // comes from `logger.throw`. All three are still captured, as the count below shows.
    expect(sink.entries.map(({ message }) => message)).toEqual([
      'ErrorHandler caught an error',
      'known',
      'ErrorHandler caught an error',
    ]);

    TestBed.inject(ErrorReports).identify(ann, { facilityId: 'f1', orgId: 'o1' });
    await vi.runAllTimersAsync();
    expect(client.capture).toHaveBeenCalledTimes(3);
    expect(client.identify).toHaveBeenCalledWith(ann, { facilityId: 'f1', orgId: 'o1' });
  });
});

it('error reports name nobody, whoever the server or the search spoke of', () => {
  // `className` marks an error of the server. `outlined` finds it through the cause of the
  // original exception and replaces its message wherever the event repeats it. The single quotes
  // around it wouldn't be enough, since `withoutQuotes` looks for double quotes only, as in the
  // second value.
  const refusal = { name: 'Conflict', className: 'conflict', message: 'Ann gave Lisinopril at 8:05 PM.' };
  const value = `'Conflict' captured as exception with message '${refusal.message}'`;
  const event = {
    type: undefined,
    exception: { values: [{ value }, { value: `Unexpected token 'A', "Ann fell" is not valid JSON` }] },
    breadcrumbs: [{ category: 'console', message: 'Ann', data: { arguments: ['Ann'] } }],
  };
  const sent = outlined(event, { originalException: new Error('outer', { cause: refusal }) });
  expect(sent.exception!.values!.map(({ value }) => value)).toEqual([
    "'Conflict' captured as exception with message '[TEXT]'",
    `Unexpected token 'A', "[TEXT]" is not valid JSON`,
  ]);
  const span = { attributes: { 'url.full': { value: `/residents?search=Ann&residentId=${residentId}` } } };
  const envelope = maskEnvelope([{}, [[{ type: 'span' }, span]]] as never);
  expect(JSON.stringify([sent, envelope])).not.toMatch(/Ann|Lisinopril/);
  expect(JSON.stringify(envelope)).toContain(`?search=[TEXT]&residentId=${residentId}`);
});

it('error reports and recordings leave without secrets, and with their true length', () => {
  // Two JSON documents in one string, so it can only be masked as text. The `é` takes two bytes in
  // UTF-8: a length counted in characters would be one too small.
  const recording = '{"segment_id":0}\n[{"href":"/signup?token=s3cret","text":"é"},{"href":"tel:(207) 555-0142"}]';
  const envelope = [
    { sent_at: 'now' },
    [
      [{ type: 'event' }, { request: { url: '/signup?token=s3cret' }, extra: { password: 's3cret' } }],
      [{ type: 'replay_recording', length: 0 }, recording],
    ],
  ];
  const [, [event, [header, text]]] = maskEnvelope(envelope as never) as any;
  // The URL has `[TEXT]` here, not `[TOKEN]` as in analytics, because `outlineUrls` runs after
  // `mask` and overwrites any parameter that isn't a UUID.
  expect(event[1]).toEqual({ request: { url: '/signup?token=[TEXT]' }, extra: { password: '[PASSWORD]' } });
  expect(text).toBe(recording.replace('s3cret', '[TEXT]').replace('(207) 555-0142', '[TEXT]'));
  expect(header.length).toBe(new Blob([text]).size);
});

describe('remote log', () => {
  const deliver = vi.fn<RemoteLogClient['log']>();

  beforeEach(() => {
    deliver.mockReset().mockResolvedValue(undefined);
    logger.addTransport(new RemoteLogTransport(async () => ({ log: deliver })));
  });

  it('tells with each record where the user was when it was made', async () => {
    history.replaceState(null, '', '/reset-password?token=s3cret');
    logger.info('early', { step: 1 }, { noConsole: true });
    // The page changes before the record is delivered. The transport must therefore read the URL
    // while logging, not when its client is ready.
    history.replaceState(null, '', '/login');
    await vi.runAllTimersAsync();
    const context = { metadata: { step: 1 }, currentUrl: `${location.origin}/reset-password?token=[TEXT]` };
    expect(deliver).toHaveBeenCalledExactlyOnceWith('early', 'info', expect.objectContaining(context));
  });

  it('learns nothing of what is recorded about a resident', async () => {
    // Having a `className`, this error loses its message, while the `Error` logged second keeps
    // its own and only has the one in its cause masked.
    const error = { className: 'conflict', code: 409, message: 'Ann gave Lisinopril at 8:05 PM.' };
    const body = { residentId, notes: 'Refused soup', weight: 150, amounts: [{ amount: '5' }] };
    history.replaceState(null, '', `/residents?search=Harold&residentId=${residentId}`);
    logger.error('Request failed', { method: 'create', path: 'shift-notes', args: [body], error });
    logger.error('Broken', { error: new Error('x is undefined', { cause: error }) });
    await vi.runAllTimersAsync();
    const [[, , refused], [, , broken]] = deliver.mock.calls as [string, string, any][] as any;
    expect(refused.metadata).toEqual({
      method: 'create',
      path: 'shift-notes',
      args: [{ residentId, notes: '[TEXT]', weight: '[NUMBER]', amounts: [{ amount: '[TEXT]' }] }],
      error: { className: 'conflict', code: 409, message: '[TEXT]' },
    });
    expect(refused.currentUrl).toBe(`${location.origin}/residents?search=[TEXT]&residentId=${residentId}`);
    expect(broken.metadata.error).toMatchObject({ name: 'Error', message: 'x is undefined' });
    expect(JSON.stringify(deliver.mock.calls)).not.toMatch(/Lisinopril|soup|Harold/);
  });

  it.each([
    ['one report', 'Too many requests', 1],
    ['silence when offline', 'Failed to fetch', 0],
  ])('answers a failed delivery with %s', async (_what, reason, reports) => {
    // Rejects each delivery, so the report of the first failure fails too. `SENTINEL` in its
    // metadata ends the chain there; without it, each report would cause another and the timers
    // would not run out.
    deliver.mockRejectedValue(new TypeError(reason));
    logger.info('lost');
    await vi.runAllTimersAsync();
    // The first entry is `lost` itself. Offline, `TypeError: Failed to fetch` matches `OFFLINE`
    // and nothing follows it.
    expect(sink.entries.map(({ message }) => message).slice(1)).toEqual(
      Array(reports).fill('Failed to send to the remote log'),
    );
  });
});

it('tries again when something cannot be loaded', async () => {
  // The single rejection is used up by the first call; the second gets the client set below. The
  // record logged before the failure must survive it and arrive once.
  const connect = vi.fn().mockRejectedValueOnce(new Error('offline'));
  const log = vi.fn(async () => undefined);
  connect.mockResolvedValue({ log });
  logger.addTransport(new RemoteLogTransport(connect));
  logger.info('kept');
  await vi.runAllTimersAsync();
  expect(connect).toHaveBeenCalledTimes(2);
  expect(log).toHaveBeenCalledOnce();
});
