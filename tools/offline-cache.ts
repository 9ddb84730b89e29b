import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Writes the worker of the offline cache: Angular's own, with two differences.
 *
 * If the download of an update is cut off, Angular's opens no page from the cache any more, although it still has the
 * version before. Ours keeps that one. On localhost, Angular's holds all requests until the whole app is in the cache.
 * Ours waits for a quiet moment there, too.
 */
const root = join(import.meta.dirname, '..');
const angular = readFileSync(join(root, 'node_modules/@angular/service-worker/ngsw-worker.js'), 'utf8');
const givesUp =
  /this\.state = DriverReadyState\.EXISTING_CLIENTS_ONLY;\s*this\.stateMessage = `Degraded due to failed initialization[^;]*;/;
const holdsRequests = /if \(isLocalhost\(this\.scope\.registration\.scope\)\) \{\s*return initialize\(\);\s*\}/;
let worker = angular;
for (const step of [givesUp, holdsRequests]) {
  if (!step.test(worker)) throw new Error(`Angular has changed its worker: see if it still has ${step}`);
  worker = worker.replace(step, '');
}
writeFileSync(join(root, 'src/assets/offline-cache.js'), worker);
