import { computed, Signal } from '@angular/core';
import type { CareTaskGraph } from '../../../store/care/care';
import { asOpened } from '../../../ui/lists/as-opened';

/** A care task in a list. Its instructions may be others than those that the list was opened with. */
export type ListedCareTask = CareTaskGraph & { hasNewInstructions?: boolean };

/** Tells whether the instructions of open tasks have changed since a page or a form was opened. */
export function newInstructions(tasks: () => readonly CareTaskGraph[], page: () => string) {
  const before = asOpened(tasks, page, {
    keyOf: ({ carePlanItemId }) => carePlanItemId,
    textOf: ({ carePlanItem }) => carePlanItem && (carePlanItem.instructions?.trim() ?? ''),
  });
  return (task: CareTaskGraph) => task.currentState === 'scheduled' && !!before(task);
}

/** The tasks of a list, for its rows to say what has changed: whoever completes one does so for what they have read. */
export function withNewInstructions(
  tasks: () => readonly CareTaskGraph[],
  page: () => string,
): Signal<readonly ListedCareTask[]> {
  const hasNew = newInstructions(tasks, page);
  return computed(() => tasks().map((task) => (hasNew(task) ? { ...task, hasNewInstructions: true } : task)));
}
