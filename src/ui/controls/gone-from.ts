import { computed, linkedSignal, type Signal } from '@angular/core';

/**
 * What a list has contained since it was first read, and no longer does: a colleague may delete what is chosen here, and it
 * can still be taken back. Read it on every path, because it only remembers lists that it was read with.
 */
export function goneFrom<T extends { id: unknown }>(list: Signal<readonly T[]>): Signal<readonly T[]> {
  const seen = linkedSignal<readonly T[], readonly T[]>({
    source: list,
    computation: (all, before) => [
      ...all,
      ...(before?.value ?? []).filter(({ id }) => !all.some((other) => other.id === id)),
    ],
  });
  return computed(() => seen().slice(list().length));
}
