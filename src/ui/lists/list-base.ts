import { computed, Directive, input, model, Signal } from '@angular/core';
import { textFinder } from '../../core/matcher/contains-text';
import { matchesQuery } from '../../core/matcher/matches-query';
import type { Loader } from '../../data/loading/loader';
import type { Selections } from './selections';

/** The inputs that all lists share, and which records they show. `VrmListFrame` draws the search box and the states. */
@Directive()
export abstract class ListBase<T extends { readonly id: string }> {
  /** Loads the records. The list is never called empty before the loader is ready. */
  readonly loader = input<Loader>();
  /** For records that something else loads. Once that has failed, a list without records doesn't say that there are none. */
  readonly loading = input<boolean | 'failed'>(false);
  /** The user may not view such records. A list with a `loader` knows this by itself. */
  readonly withheld = input(false);

  /** Placeholder of the search box: "Search residents". Without it there is no search box. */
  readonly searchPlaceholder = input('');
  /** The fields that are searched. */
  readonly searchFields = input<readonly string[]>([]);
  /** Shows only matching records. Takes a test function or a server query. */
  readonly filter = input<((record: T) => boolean) | object>();
  /** Whom search and filter leave: "active residents". Others may exist, and aren't to be entered again. */
  readonly among = input('');
  readonly selections = input<Selections<T>>();
  readonly searchText = model('');

  /** All records or groups, and those that match search and filter. */
  abstract readonly all: Signal<readonly unknown[]>;
  abstract readonly shown: Signal<readonly unknown[]>;

  protected readonly typed = computed(() => this.searchText().trim());
  protected readonly passes = computed((): ((record: T) => boolean) => {
    const filter = this.filter();
    if (!filter) return () => true;
    return typeof filter === 'function' ? (filter as (record: T) => boolean) : matchesQuery(filter);
  });
  /** The fields are joined, so that a first and a last name match together. */
  protected readonly isFound = computed((): ((record: T, heading?: string) => boolean) => {
    const typed = this.typed();
    if (!typed) return () => true;
    const fits = textFinder(typed);
    const fields = this.searchFields();
    return (record: any, heading = '') =>
      fits([heading, ...fields.map((field) => record[field] ?? '')].join(' ').trim());
  });
}
