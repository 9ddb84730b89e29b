import { signal } from '@angular/core';
import { CallParams, Service, ServiceClient } from '../server/service';

/** A call that waits until the test answers it. */
export interface WaitingCall {
  method: string;
  path: string;
  id?: string | null;
  data?: unknown;
  params: CallParams;
  answer(reply: unknown): Promise<void>;
  fail(error: unknown): Promise<void>;
}

/** A server that is controlled by a test: it answers on command and sends live events. */
export class FakeServer extends ServiceClient {
  readonly reconnects = signal(0);
  readonly sessionEnded = signal('');
  readonly calls: WaitingCall[] = [];
  private readonly listeners = new Map<string, (message: unknown) => void>();

  get last() {
    return this.calls.at(-1)!;
  }

  service(path: string): Service {
    const wait = (method: string, params: CallParams = {}, sent: Partial<WaitingCall> = {}) =>
      new Promise<unknown>((resolve, reject) => {
        const answer = (reply: unknown) => (resolve(reply), settled());
        const fail = (error: unknown) => (reject(error), settled());
        this.calls.push({ method, path, params, ...sent, answer, fail });
      });
    return {
      find: (params) => wait('find', params),
      get: (id, params) => wait('get', params, { id }),
      create: (data, params) => wait('create', params, { data }),
      patch: (id, data, params) => wait('patch', params, { id, data }),
      remove: (id, params) => wait('remove', params, { id }),
      on: (event, listener) => void this.listeners.set(`${path} ${event}`, listener),
    };
  }

  send(path: string, event: string, message: unknown) {
    this.listeners.get(`${path} ${event}`)!(message);
  }
}

/** Waits for everything that can finish without a timer. */
export const settled = () => new Promise<void>((resolve) => setTimeout(resolve));
