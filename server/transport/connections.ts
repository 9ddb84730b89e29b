import type { Application } from '@feathersjs/feathers';
import { everywhere } from '../records/access.ts';
import { savedAnswer } from '../records/repeated.ts';
import type { Params, Work } from '../records/service.ts';

/**
 * For a client that has canceled a file while it was sent, and connected anew. `remove` ends its earlier connection, so that
 * whatever still comes over it is dropped. It answers with what the request has saved before, if anything.
 */
export const connections = (app: Application, work: Work) => ({
  async remove(id: string, { connection, extras }: Params) {
    const earlier = (app as any).io.engine.clients[id];
    earlier?.close(true);
    // a polite goodbye would wait until the whole file has come
    earlier?.request.socket.destroy();
    const requestId = extras?.['requestId'];
    return work(connection.session ?? everywhere, {}, (call) => ({ saved: requestId && savedAnswer(call, requestId) }));
  },
});
