import { Component, computed, contentChild, input, model } from '@angular/core';
import { textFinder } from '../../core/matcher/contains-text';
import { matchesQuery } from '../../core/matcher/matches-query';
import type { Loader } from '../../data/loading/loader';
import { VrmLoadState } from '../components/load-state';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmSkeleton } from '../components/skeleton';
import { VrmItem } from './item-template';
import { VrmVirtualRows } from './virtual-rows';
import { VrmSearch } from './search';
import { Selections } from './selections';

/** A column of a table. Phones show the columns below each other, each with its label. */
export interface Column<T> {
  label: string;
  text: (record: T) => string | number | null | undefined;
  /** Relative width. The default is 1. */
  width?: number;
}

/**
 * A list of records with search, filter, selection, virtual scrolling, and its loading, empty and failed states. The
 * page provides the record type (`entity`), a way to reload (`retry`), a `vrm-placeholder` for the empty list, and
 * either a row template (`*vrmItem`) or `columns` for `items`.
 */
@Component({
  selector: 'vrm-list',
  imports: [VrmLoadState, VrmPlaceholder, VrmVirtualRows, VrmSearch, VrmSkeleton],
  templateUrl: './list.html',
  styleUrl: './list.css',
})
export class VrmList<T extends { readonly id: string }> {
  readonly items = input<readonly T[]>();
  readonly columns = input<readonly Column<T>[]>();
  /** What brings the records. Until it is ready, nobody may say that there are none. */
  readonly loader = input<Loader>();
  /** For what no loader brings. */
  readonly loading = input(false);

  /** Placeholder of the search box: "Search residents". Without it there is no search box. */
  readonly searchPlaceholder = input('');
  /** The fields that are searched. */
  readonly searchFields = input<readonly string[]>([]);
  /** Shows only matching records. Takes a test function or a server query. */
  readonly filter = input<((record: T) => boolean) | object>();
  readonly selections = input<Selections<T>>();
  /** For a list that is already inside a card. */
  readonly withoutCard = input(false);
  readonly searchText = model('');

  private readonly item = contentChild<VrmItem<T>>(VrmItem);
  protected readonly template = computed(() => this.item()?.template);
  protected readonly all = computed(() => this.items() ?? this.item()?.vrmItemOf() ?? []);

  /** Only then can it be said that there are none. */
  protected readonly isKnown = computed(() => {
    const loader = this.loader();
    return !loader || (loader.state() === 'ready' && !loader.failure());
  });
  protected readonly tracks = computed(() =>
    this.columns()
      ?.map(({ width = 1 }) => `minmax(0, ${width}fr)`)
      .join(' '),
  );

  protected readonly shown = computed(() => {
    const filter = this.filter();
    const typed = this.searchText().trim();
    let shown = this.all();
    if (filter) shown = shown.filter(typeof filter === 'function' ? (filter as () => boolean) : matchesQuery(filter));
    if (!typed) return shown;
    // joined, so that a first and a last name match together
    const fits = textFinder(typed);
    const fields = this.searchFields();
    return shown.filter((record: any) => fits(fields.map((field) => record[field] ?? '').join(' ')));
  });
}
