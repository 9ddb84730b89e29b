/* What can happen to records of each type. `action-types.ts` has the texts. */

export const verbs = ['load', 'get', 'fetch', 'create', 'update', 'delete'] as const;
/** load: a whole list; get: a part of it; fetch: one record. Replies are merged into the store. */
export type Verb = (typeof verbs)[number];
type LiveEvent = 'created' | 'patched' | 'removed' | 'batchCreated' | 'batchPatched' | 'batchRemoved';
export type EntityEvent =
  `${Verb}${'Success' | 'Fail'}` | LiveEvent | 'add' | 'clear' | 'missingRemoved' | 'requestAdded' | 'requestRemoved';
export type EventActionTypes = Record<Verb | EntityEvent, string>;
