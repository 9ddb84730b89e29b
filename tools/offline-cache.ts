import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Writes the worker of the offline cache: Angular's own, with one difference. If the download of an update is cut off,
 * Angular's opens no page from the cache any more, although it still has the version before. Ours keeps that one.
 */
const root = join(import.meta.dirname, '..');
const angular = readFileSync(join(root, 'node_modules/@angular/service-worker/ngsw-worker.js'), 'utf8');
const givesUp =
  /this\.state = DriverReadyState\.EXISTING_CLIENTS_ONLY;\s*this\.stateMessage = `Degraded due to failed initialization[^;]*;/;
if (!givesUp.test(angular)) throw new Error('Angular has changed its worker: see if it still gives up its cache');
writeFileSync(join(root, 'src/assets/offline-cache.js'), angular.replace(givesUp, ''));
