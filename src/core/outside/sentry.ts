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

/** An envelope's parts are a header and its content each; the header of a text tells its length. */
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
      // A recording shows how a page was used, never what stands on it. Compressed, it could not be masked.
      replayIntegration({ maskAllText: true, maskAllInputs: true, blockAllMedia: true, useCompression: false }),
    ],
    tracePropagationTargets: [],
    tracesSampleRate: sampleRate,
    replaysSessionSampleRate: sampleRate,
    replaysOnErrorSampleRate: 1,
    ignoreErrors: ['NotAuthenticated', 'Forbidden'],
    // the one door that errors, traces and recordings all leave by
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
