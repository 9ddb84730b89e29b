import {
  booleanAttribute,
  computed,
  contentChild,
  Directive,
  input,
  linkedSignal,
  Signal,
  TemplateRef,
} from '@angular/core';
import { matchesQuery } from '../../core/matcher/matches-query';
import { Control } from './control';
import type { Option } from './option';

type Test<T> = (record: T) => boolean;
const isSame = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((value, at) => value === b[at]);

/**
 * The base of radio and checkbox groups. Options are drawn by the templates `#label` and `#start`, or else by their
 * names.
 */
@Directive()
export abstract class RecordChoice<T, V> extends Control<V> {
  readonly list = input.required<readonly T[]>();
  readonly lookupKey = input('id');
  /** Shows short options side by side. */
  readonly inline = input(false);
  /** Uses whole records as values instead of their ids. */
  readonly recordAsValue = input(false, { transform: booleanAttribute });
  /** Shows only matching records. Takes a test function or a server query. */
  readonly filter = input<Test<T> | object>();
  /** Removes choices that the filter hides. Otherwise they stay, and are listed first. */
  readonly restrictToFiltered = input(false, { transform: booleanAttribute });

  readonly drawing = contentChild<TemplateRef<unknown>>('label');
  readonly start = contentChild<TemplateRef<unknown>>('start');

  /** The value as a list. */
  abstract readonly chosen: Signal<readonly unknown[]>;
  /** The user's last choice. It doesn't reorder the list, so no row moves under a finger. */
  protected latest: readonly unknown[] = [];
  private readonly first = linkedSignal<{ filter: unknown; chosen: readonly unknown[] }, readonly unknown[]>({
    source: () => ({ filter: this.filter(), chosen: this.chosen() }),
    computation: ({ filter, chosen }, before) =>
      before?.source.filter === filter && isSame(chosen, this.latest) ? before!.value : chosen,
  });

  /** The records that pass the filter. */
  readonly found = computed(() => {
    const filter = this.filter();
    if (!filter) return this.list();
    return this.list().filter(typeof filter === 'function' ? (filter as Test<T>) : matchesQuery(filter));
  });
  readonly shown = computed(() => {
    if (!this.filter() || this.restrictToFiltered()) return this.found();
    const first = new Set(this.first());
    const chosen = new Set(this.chosen());
    const found = new Set(this.found());
    const isFirst = (record: T) => first.has(this.heldOf(record));
    const isBelow = (record: T) => !isFirst(record) && (found.has(record) || chosen.has(this.heldOf(record)));
    return [...this.list().filter(isFirst), ...this.list().filter(isBelow)];
  });
  protected readonly shownValues = computed(() => this.shown().map((record) => this.heldOf(record)));

  keyOf(record: T) {
    return (record as Record<string, unknown>)[this.lookupKey()];
  }

  /** The value for a record: the record itself or its id. */
  heldOf(record: T): unknown {
    return this.recordAsValue() ? record : this.keyOf(record);
  }

  /** Records are options as well, as far as they have the same fields. */
  asOption(record: T): Partial<Option> {
    return record as Partial<Option>;
  }
}
