import { booleanAttribute, computed, contentChild, Directive, input, TemplateRef } from '@angular/core';
import { matchesQuery } from '../../core/matcher/matches-query';
import { Control } from './control';

type Test<T> = (record: T) => boolean;

/** What the two lists to choose from share: records are drawn by `#label` and `#start`, else by their names. */
@Directive()
export abstract class RecordChoice<T, V> extends Control<V> {
  readonly list = input.required<readonly T[]>();
  readonly lookupKey = input('id');
  /** Puts short answers side by side. */
  readonly inline = input(false);
  /** Holds the records themselves instead of their ids. */
  readonly recordAsValue = input(false, { transform: booleanAttribute });
  /** Shows only the records that pass: a test, or a query as the server knows it. */
  readonly filter = input<Test<T> | object>();

  readonly drawing = contentChild<TemplateRef<unknown>>('label');
  readonly start = contentChild<TemplateRef<unknown>>('start');

  readonly shown = computed(() => {
    const filter = this.filter();
    if (!filter) return this.list();
    return this.list().filter(typeof filter === 'function' ? (filter as Test<T>) : matchesQuery(filter));
  });
  protected readonly shownValues = computed(() => this.shown().map((record) => this.heldOf(record)));

  keyOf(record: T) {
    return (record as Record<string, unknown>)[this.lookupKey()];
  }

  /** What the control holds of a record. */
  heldOf(record: T): unknown {
    return this.recordAsValue() ? record : this.keyOf(record);
  }

  nameOf(record: T) {
    return (record as { name?: string }).name;
  }
}
