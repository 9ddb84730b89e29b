import { createHash } from 'node:crypto';
import { Conflict } from '@feathersjs/errors';
import type { Call } from './call.ts';
import type { Key } from './record-types.ts';
import type { Entry, Fields } from './relations.ts';

/**
 * Creates records once, however often a client sends the request. It sends it again if the response was lost, with the
 * same id of the request, and gets the records as they are by now. With other content it is refused, because the user
 * would believe that their latest changes were saved.
 */
export function once(call: Call, key: Key, request: unknown, create: () => any, response: Fields) {
  const requestId: string | undefined = call.options.$requestId;
  if (!requestId) return create();
  const content = createHash('sha256')
    .update(JSON.stringify([key, request]))
    .digest('base64');
  const [saved] = call.list('savedRequests', { requestId, createdBy: call.author });
  if (!saved) {
    const done = create();
    const recordIds = [done].flat().flatMap((entry) => entry?.id ?? []);
    call.create('savedRequests', { requestId, content, isList: Array.isArray(done), recordIds });
    return done;
  }
  const records = saved.recordIds.map((id) => call.shown.get(key, id, response) as Entry);
  if (saved.content === content) return saved.isList ? records : records[0];
  const time = call.inZone(saved.createdAt).toFormat('h:mm a');
  throw new Conflict(`This was already saved at ${time}, without your latest changes.`, { outdated: records });
}
