import { Logtail } from '@logtail/browser';
import { RemoteLogClient } from './remote-log';

/** The client adds the current URL as it is. Passing our own replaces it with one without tokens. */
export function connect(sourceToken: string): RemoteLogClient {
  const client = new Logtail(sourceToken, { throwExceptions: true });
  return {
    log: (message, level, context) =>
      client.log(message, level, { ...context, url: (context as { currentUrl: string }).currentUrl }),
  };
}
