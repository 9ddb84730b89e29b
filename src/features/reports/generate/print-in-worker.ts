/*
 * Starts a worker for each call, hands it the request and turns its reply into a PDF blob or an
 * error.
 */
import type { PrintReply, PrintRequest } from './paper.worker';

/** Lays out a PDF beside the app. `signal` ends it. */
export function printInWorker(request: Omit<PrintRequest, 'base'>, signal: AbortSignal): Promise<Blob> {
  const worker = new Worker(new URL('./paper.worker', import.meta.url), { type: 'module' });
  const done = new Promise<Blob>((resolve, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    worker.addEventListener('error', () => reject(new Error('The PDF could not be created.')));
    worker.addEventListener('message', ({ data }: MessageEvent<PrintReply>) => {
      if ('error' in data) reject(new Error(data.error));
      else resolve(new Blob([data.bytes as Uint8Array<ArrayBuffer>], { type: 'application/pdf' }));
    });
  });
  // A worker has no document, so the base address for the assets has to come from here.
  worker.postMessage({ ...request, base: document.baseURI } satisfies PrintRequest);
  // Runs after success, failure and abort alike, so the worker doesn't outlive its one job.
  return done.finally(() => worker.terminate());
}
