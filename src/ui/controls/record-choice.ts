import { booleanAttribute, computed, contentChild, Directive, input, TemplateRef } from '@angular/core';
import { matchesQuery } from '../../core/matcher/matches-query';
import { Control } from './control';

type Test<T> = (record: T) => boolean;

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

  /** The value for a record: the record itself or its id. */
  heldOf(record: T): unknown {
    return this.recordAsValue() ? record : this.keyOf(record);
  }

  nameOf(record: T) {
    return (record as { name?: string }).name;
  }
}
