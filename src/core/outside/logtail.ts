import { Logtail } from '@logtail/browser';
import { RemoteLogClient } from './remote-log';

/** The client adds the open address by itself, as it is; ours has no tokens in it. */
export function connect(sourceToken: string): RemoteLogClient {
  const client = new Logtail(sourceToken, { throwExceptions: true });
  return {
    log: (message, level, context) =>
      client.log(message, level, { ...context, url: (context as { currentUrl: string }).currentUrl }),
  };
}
