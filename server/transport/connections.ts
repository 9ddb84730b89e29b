import type { Application } from '@feathersjs/feathers';
import { openSigningLink } from '../actions/documents/signing-links.ts';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Fields } from '../records/relations.ts';
import type { Params, Work } from '../records/service.ts';

/**
 * What a request has answered, if it was carried out, for who has sent it. That of a visitor has no author: it takes the
 * link with which they opened the document.
 */
function savedAnswer(call: Call, requestId: string, accessToken: unknown) {
  const opens = (id: unknown) => openSigningLink(call, accessToken).some(({ documentId }) => documentId === id);
  return call
    .as(everywhere)
    .list('savedRequests', { requestId })
    .find(({ createdBy, answer }) => (createdBy ? createdBy === call.author : opens((answer as Fields | null)?.['id'])))
    ?.answer;
}

/**
 * For a client that has canceled a file while it was sent, and connected anew. `remove` ends its earlier connection, so that
 * whatever still comes over it is dropped. It answers with what the request has saved before, if anything.
 */
export const connections = (app: Application, work: Work) => ({
  async remove(id: string, { connection, extras, query }: Params) {
    const earlier = (app as any).io.engine.clients[id];
    earlier?.close(true);
    // a polite goodbye would wait until the whole file has come
    earlier?.request.socket.destroy();
    const requestId = extras?.['requestId'];
    return work(connection.session ?? everywhere, {}, (call) => ({
      saved: requestId && savedAnswer(call, requestId, query['accessToken']),
    }));
  },
});
