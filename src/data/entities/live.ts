/*
 * Listens on the service of every record type and dispatches what `toActions` makes of each
 * message. Call it once, in an injection context: each call adds another set of listeners.
 */
import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { ServiceClient, isBulk } from '../server/service';
import { entityKeys } from './entities';
import { pathOf } from './names';
import { toActions } from './normaliser';
import { EntityEvent } from './events';

/** When a schedule changes, its tasks are planned again, and the server reports all of them in one event. */
interface TaskBatch {
  createdTasks: unknown[];
  patchedTasks: unknown[];
  deletedTaskIds: string[];
}

/** Puts the server's live events into the store. */
export function listenToServer() {
  const store = inject(Store);
  const client = inject(ServiceClient);
  for (const key of entityKeys) {
    const service = client.service(pathOf(key));
    const bring = (event: EntityEvent, message: unknown) =>
      toActions(key, event, message).forEach((action) => store.dispatch(action));

    // Server event, then the store's event for one record and for several. Archiving and marking
    // as read have none of their own and count as patches.
    for (const [event, one, many] of [
      ['created', 'created', 'batchCreated'],
      ['patched', 'patched', 'batchPatched'],
      ['removed', 'removed', 'batchRemoved'],
      ['archivedAll', 'patched', 'batchPatched'],
      ['readAll', 'patched', 'batchPatched'],
    ] as const)
      service.on(event, (message) => bring(isBulk(message) ? many : one, message));

    service.on('batchUpdate', (message) => {
      const { createdTasks, patchedTasks, deletedTaskIds } = message as TaskBatch;
      if (createdTasks.length) bring('batchCreated', createdTasks);
      if (patchedTasks.length) bring('batchPatched', patchedTasks);
      // The normaliser reads ids from records, so each bare id is wrapped. Without a creation
      // time, the id alone tells what is gone.
      if (deletedTaskIds.length)
        bring(
          'batchRemoved',
          deletedTaskIds.map((id) => ({ id })),
        );
    });
  }
}
