import { computed, inject, linkedSignal } from '@angular/core';
import { Store } from '@ngrx/store';
import { isEqual } from '../../core/helpers/is-equal';
import { merged } from '../../core/helpers/merged';
import type { AnyRecord, Slices } from '../../data/entities/query-test';
import { storedRecord } from '../../data/entities/stored-record';

/**
 * The record that a form was opened with, and what has changed in the store since. A form may be given a record from another
 * screen, or one that was prepared for it. `lists` are those of its parts, such as `phones`.
 */
export function followStore<T extends { id: string }>(
  given: () => T | null | undefined,
  lists: () => readonly string[] = () => [],
) {
  const slices = inject(Store).selectSignal((state) => state as Slices);
  const now = computed(() => storedRecord(slices(), given()?.id, lists()), { equal: isEqual });
  const first = linkedSignal<AnyRecord | undefined, AnyRecord | undefined>({
    source: now,
    computation: (record, before) => (before?.value && before.value.id === given()?.id ? before.value : record),
  });
  return computed((): T | null | undefined => {
    const [record, start, current] = [given(), first(), now()];
    return record && start && current ? merged(start, record, current) : record;
  });
}
