import { computed, linkedSignal, Signal } from '@angular/core';
import { Loader, loader } from '../../../data/loading/loader';
import type { PageEvent } from '../../../data/requests/requests';

interface Kept<T> {
  /** Tasks of the list that are in the store. */
  tasks: Signal<readonly T[]>;
  /** Ids of the tasks that stay in place: see `keptRows`. */
  kept: Signal<ReadonlySet<string>>;
  stored: Signal<Readonly<Partial<Record<string, unknown>>>>;
  list: Loader;
  load(ids: readonly string[]): PageEvent;
}

/**
 * Keeps tasks in place that colleagues finished while the connection was lost. The list doesn't contain them any more
 * when it is loaded again, so they leave the store. They are loaded by their ids, to show what became of them.
 */
export function keptTasks<T extends { readonly id: string }>({ tasks, kept, stored, list, load }: Kept<T>) {
  const all = linkedSignal<{ now: readonly T[]; ids: ReadonlySet<string>; known: object }, readonly T[]>({
    source: () => ({ now: tasks(), ids: kept(), known: stored() }),
    computation: ({ now, ids, known }, before) => {
      const gone = before?.value.filter(({ id }) => ids.has(id) && !(id in known)) ?? [];
      return gone.length ? [...now, ...gone] : now;
    },
  });
  const gone = computed(() =>
    all()
      .flatMap(({ id }) => (id in stored() ? [] : id))
      .sort(),
  );
  loader('finished tasks', () => (list.state() === 'ready' && gone().length ? load(gone()) : []));
  return all.asReadonly();
}
