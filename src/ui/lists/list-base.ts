import { computed, Directive, input, model, Signal } from '@angular/core';
import { textFinder } from '../../core/matcher/contains-text';
import { matchesQuery } from '../../core/matcher/matches-query';
import type { Loader } from '../../data/loading/loader';
import type { Selections } from './selections';

/** What all lists share: where their records come from, and which of them are shown. `VrmListFrame` draws it. */
@Directive()
export abstract class ListBase<T extends { readonly id: string }> {
  /** What brings the records. Until it is ready, nobody may say that there are none. */
  readonly loader = input<Loader>();
  /** For what no loader brings. */
  readonly loading = input(false);

  /** What the search box asks for: "Search residents". Without it there is none. */
  readonly searchPlaceholder = input('');
  /** The fields in which the typed text is looked for. */
  readonly searchFields = input<readonly string[]>([]);
  /** Only records that pass are shown: a test, or a query as the server knows it. */
  readonly filter = input<((record: T) => boolean) | object>();
  readonly selections = input<Selections<T>>();
  readonly searchText = model('');

  /** Records or groups, and those that are left by search and filter. */
  abstract readonly all: Signal<readonly unknown[]>;
  abstract readonly shown: Signal<readonly unknown[]>;

  protected readonly typed = computed(() => this.searchText().trim());
  protected readonly passes = computed((): ((record: T) => boolean) => {
    const filter = this.filter();
    if (!filter) return () => true;
    return typeof filter === 'function' ? (filter as (record: T) => boolean) : matchesQuery(filter);
  });
  /** Joined, so that a first and a last name are found together, too. `heading` is what stands above the record. */
  protected readonly isFound = computed((): ((record: T, heading?: string) => boolean) => {
    const typed = this.typed();
    if (!typed) return () => true;
    const fits = textFinder(typed);
    const fields = this.searchFields();
    return (record: any, heading = '') =>
      fits([heading, ...fields.map((field) => record[field] ?? '')].join(' ').trim());
  });
}
