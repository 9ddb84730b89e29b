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
import { outline } from './outline';
import { ErrorReportClient } from './error-reports';

type Event = Parameters<typeof captureEvent>[0];
type Transport = ReturnType<typeof makeFetchTransport>;
type Envelope = Parameters<Transport['send']>[0];

/** Masks an envelope. Its parts are pairs of header and content; the header of a text contains the text's length. */
export function maskEnvelope([header, parts]: Envelope): Envelope {
  const masked = (parts as [{ length?: number }, unknown][]).map(([partHeader, content]) => {
    const safe = mask(content);
    return typeof safe === 'string'
      ? [{ ...partHeader, length: new TextEncoder().encode(safe).length }, safe]
      : [partHeader, safe];
  });
  return [header, masked] as Envelope;
}

/** Events leave with the form of their data only. */
function outlined<Kind extends Event>(event: Kind): Kind {
  const { breadcrumbs, extra, request } = event;
  return {
    ...event,
    ...(extra && { extra: outline(extra) }),
    ...(request && { request: outline(request) }),
    ...(breadcrumbs && {
      breadcrumbs: breadcrumbs.map(({ category, data, level, timestamp, type }) => ({
        ...{ category, level, timestamp, type, data: outline(data, 'url') },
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
        ...{ maskAllText: true, maskAllInputs: true, blockAllMedia: true, useCompression: false },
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
      setUser(user ? { id: user.id, email: user.email } : null);
      setTags({ facilityId: place?.facilityId ?? null, orgId: place?.orgId ?? null });
    },
  };
}
