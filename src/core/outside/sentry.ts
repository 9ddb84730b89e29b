import {
  breadcrumbsIntegration,
  browserTracingIntegration,
  captureEvent,
  captureException,
  init,
  makeFetchTransport,
  replayIntegration,
  setTags,
  setUser,
} from '@sentry/browser';
import { mask } from '../logging/masker';
import { settings } from '../settings';
import type { ErrorReportClient } from './clients';
import { outline, outlineUrls, withoutQuotes } from './outline';

type Event = Parameters<typeof captureEvent>[0];
type EventHint = { originalException?: unknown };
type Transport = ReturnType<typeof makeFetchTransport>;
type Envelope = Parameters<Transport['send']>[0];

const eachText = (data: any, change: (text: string) => string): any => {
  if (typeof data === 'string') return change(data);
  if (Array.isArray(data)) return data.map((one) => eachText(one, change));
  if (Object.prototype.toString.call(data) !== '[object Object]') return data;
  return Object.fromEntries(Object.entries(data).map(([name, value]) => [name, eachText(value, change)]));
};

/** Masks an envelope. Its parts are pairs of header and content; the header of a text contains the text's length. */
export function maskEnvelope([header, parts]: Envelope): Envelope {
  const masked = (parts as [{ length?: number }, unknown][]).map(([partHeader, content]) => {
    const safe = eachText(mask(content), outlineUrls);
    return typeof safe === 'string'
      ? [{ ...partHeader, length: new TextEncoder().encode(safe).length }, safe]
      : [partHeader, safe];
  });
  return [header, masked] as Envelope;
}

/** What the server has said, in an error and the errors that caused it. It names residents and medications. */
function saidByServer(error: any, depth = 0): string[] {
  if (!error || typeof error !== 'object' || depth > 9) return [];
  const own = 'className' in error && error.message ? [String(error.message)] : [];
  return [...own, ...saidByServer(error.cause, depth + 1)];
}

/** Events leave with the form of their data only. */
export function outlined<Kind extends Event>(event: Kind, { originalException }: EventHint = {}): Kind {
  const { breadcrumbs, exception, extra, message, request } = event;
  const said = saidByServer(originalException);
  const hide = (text?: string) => text && withoutQuotes(said.reduce((all, one) => all.replaceAll(one, '[TEXT]'), text));
  return {
    ...event,
    ...(message && { message: hide(message) }),
    ...(exception && { exception: { values: exception.values?.map((one) => ({ ...one, value: hide(one.value) })) } }),
    ...(extra && { extra: outline(extra) }),
    ...(request && { request: outline(request) }),
    ...(breadcrumbs && {
      // the remote log has what was logged
      breadcrumbs: breadcrumbs
        .filter(({ category }) => category !== 'console')
        .map(({ category, data, level, timestamp, type }) => ({
          category,
          level,
          timestamp,
          type,
          data: outline(data, 'url'),
        })),
    }),
  } as Kind;
}

export function connect(): ErrorReportClient {
  const sampleRate = settings.production ? 0.01 : 0.1;
  init({
    dsn: settings.errorReportDsn,
    environment: settings.environment,
    release: `verimo@${settings.version}`,
    integrations: [
      browserTracingIntegration(),
      // the labels of clicked buttons name residents
      breadcrumbsIntegration({ dom: false }),
      // Recordings show how a page was used, but none of its contents. They are not compressed, so that they can be
      // masked.
      replayIntegration({
        maskAllText: true,
        maskAllInputs: true,
        blockAllMedia: true,
        useCompression: false,
        beforeAddRecordingEvent: (event) => ((event.data as { tag?: string }).tag === 'breadcrumb' ? null : event),
      }),
    ],
    tracePropagationTargets: [],
    tracesSampleRate: sampleRate,
    replaysSessionSampleRate: sampleRate,
    replaysOnErrorSampleRate: 1,
    beforeSend: outlined,
    beforeSendTransaction: outlined,
    ignoreErrors: ['NotAuthenticated', 'Forbidden'],
    // errors, traces and recordings are all sent through here
    transport(options) {
      const transport = makeFetchTransport(options);
      return { ...transport, send: (envelope) => transport.send(maskEnvelope(envelope)) };
    },
  });
  return {
    capture: (error) => void captureException(error),
    identify(user, place) {
      setUser(user ? { id: user.id } : null);
      setTags({ facilityId: place?.facilityId ?? null, orgId: place?.orgId ?? null });
    },
  };
}
