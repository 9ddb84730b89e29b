import {
  browserTracingIntegration,
  captureException,
  init,
  makeFetchTransport,
  replayIntegration,
  setTags,
  setUser,
} from '@sentry/browser';
import { mask } from '../logging/masker';
import { settings } from '../settings';
import { ErrorReportClient } from './error-reports';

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

export function connect(): ErrorReportClient {
  const sampleRate = settings.production ? 0.01 : 0.1;
  init({
    dsn: settings.errorReportDsn,
    environment: settings.environment,
    release: `verimo@${settings.version}`,
    integrations: [
      browserTracingIntegration(),
      // Recordings show how a page was used, but none of its contents. They are not compressed, so that they can be
      // masked.
      replayIntegration({ maskAllText: true, maskAllInputs: true, blockAllMedia: true, useCompression: false }),
    ],
    tracePropagationTargets: [],
    tracesSampleRate: sampleRate,
    replaysSessionSampleRate: sampleRate,
    replaysOnErrorSampleRate: 1,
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
