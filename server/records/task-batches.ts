/*
 * Creates, removes and reschedules tasks in bulk and gathers the changes of a call into one event
 * per task type and facility. The single changes go through `call.quietly()`, and their results
 * are pushed into the arrays of a payload that `batch` finds or starts. Because that payload is
 * shared, a later bulk change adds to the earlier event.
 */
import type { Call } from './call.ts';
import type { Body, Checked, Fields } from './query-types.ts';
import type { Records } from './record-types.ts';

type Tasks = 'careTasks' | 'medicationTasks';

/**
 * Tasks are created and removed by the hundred. All such changes in one call are sent as one event, after those of the
 * records that the tasks belong to.
 */
function batch(call: Call, key: Tasks) {
  const { facilityId } = call.session;
  const known = call.events.find(
    (event) => event.key === key && event.name === 'batchUpdate' && event.about.facilityId === facilityId,
  );
  // Creating 3 tasks and then 2 more of the same type finds the first payload again, so
  // `createdTasks` ends with 5. Callers push after the announcement, so the event has to keep
  // these same arrays.
  const payload = known?.payload ?? { createdTasks: [], patchedTasks: [], deletedTaskIds: [] };
  call.announce(key, 'batchUpdate', payload);
  return payload;
}

export function createTasks<Type extends Tasks>(call: Call, key: Type, tasks: Body<Type>[]): Records[Type][] {
  const quiet = call.quietly();
  const created = tasks.map((task: Fields) => quiet.create(key, task));
  const all = created.length ? batch(call, key).createdTasks : [];
  for (const task of created) all.push(task);
  return created;
}

export function removeTasks<Type extends Tasks, const Query extends object>(
  call: Call,
  key: Type,
  query: Query & Checked<Type, Query>,
): void;
export function removeTasks(call: Call, key: Tasks, query: Fields) {
  const quiet = call.quietly();
  const ids = call.list(key, query).map(({ id }) => id);
  // Without matches `batch` isn't called, so no empty event is announced.
  const all = ids.length ? batch(call, key).deletedTaskIds : [];
  for (const id of ids) {
    quiet.remove(key, id);
    all.push(id);
  }
}

/** Changes when tasks are due. */
export function moveTasks<Type extends Tasks, const Query extends object>(
  call: Call,
  key: Type,
  query: Query & Checked<Type, Query>,
  move: (scheduledFor: string) => string,
): void;
export function moveTasks(call: Call, key: Tasks, query: Fields, move: (scheduledFor: string) => string) {
  const quiet = call.quietly();
  const tasks = call.list(key, query);
  const all = tasks.length ? batch(call, key).patchedTasks : [];
  for (const { id, scheduledFor } of tasks) all.push(quiet.patch(key, id, { scheduledFor: move(scheduledFor) }));
}
