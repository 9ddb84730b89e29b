import { Component, computed, contentChild, inject, input, linkedSignal, model, output } from '@angular/core';
import { Store } from '@ngrx/store';
import { textFinder } from '../../core/matcher/contains-text';
import { matchesQuery } from '../../core/matcher/matches-query';
import type { EntityKey } from '../../data/entities/entities';
import { entitySelectors } from '../../data/entities/slice';
import { classOf } from '../../data/server/service';
import { VrmFailed, VrmPlaceholder } from '../components/placeholder';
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

const REASONS: Readonly<Record<string, string>> = {
  timeout: 'The server did not respond.',
  'no-connection': 'No connection to the server.',
};

/**
 * A list of records with search, filter, selection, virtual scrolling, and its loading, empty and failed states. The
 * page provides the record type (`entity`), a way to reload (`retry`), a `vrm-placeholder` for the empty list, and
 * either a row template (`*vrmItem`) or `columns` for `items`.
 */
@Component({
  selector: 'vrm-list',
  imports: [VrmFailed, VrmPlaceholder, VrmVirtualRows, VrmSearch, VrmSkeleton],
  templateUrl: './list.html',
  styleUrl: './list.css',
})
export class VrmList<T extends { readonly id: string }> {
  readonly items = input<readonly T[]>();
  readonly columns = input<readonly Column<T>[]>();
  /** The record type whose loading and failures the list shows. */
  readonly entity = input<EntityKey>();
  /** For records that aren't in the store. */
  readonly loading = input<boolean>();
  readonly retry = output();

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

  private readonly store = inject(Store);
  private readonly item = contentChild<VrmItem<T>>(VrmItem);
  protected readonly template = computed(() => this.item()?.template);
  protected readonly all = computed(() => this.items() ?? this.item()?.vrmItemOf() ?? []);

  /** The loading state of the record type. */
  private readonly slice = computed(() => {
    const entity = this.entity();
    if (!entity) return undefined;
    const { selectLoading, selectLoaded, selectError } = entitySelectors(entity);
    return {
      loading: this.store.selectSignal(selectLoading),
      loaded: this.store.selectSignal(selectLoaded),
      error: this.store.selectSignal(selectError),
    };
  });
  /** Until the first request has finished, the list must not claim to be empty. */
  private readonly hasAsked = linkedSignal<boolean, boolean>({
    source: () => !this.slice() || this.slice()!.loading() || this.slice()!.loaded() || !!this.slice()!.error(),
    computation: (asks, before) => asks || !!before?.value,
  });
  protected readonly isWaiting = computed(() => this.loading() ?? (!!this.slice()?.loading() || !this.hasAsked()));
  protected readonly failure = computed(() => {
    // after a successful load, an error belongs to some other request
    const error = !this.slice()?.loaded() && this.slice()?.error();
    return error ? { reason: REASONS[classOf(error) ?? ''] ?? '' } : undefined;
  });
  /** "medication tasks" */
  protected readonly what = computed(() =>
    (this.entity() ?? 'records').replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`),
  );
  protected readonly tracks = computed(() =>
    this.columns()
      ?.map(({ width = 1 }) => `minmax(0, ${width}fr)`)
      .join(' '),
  );

  protected readonly shown = computed(() => {
    const [filter, typed] = [this.filter(), this.searchText().trim()];
    let shown = this.all();
    if (filter) shown = shown.filter(typeof filter === 'function' ? (filter as () => boolean) : matchesQuery(filter));
    if (!typed) return shown;
    // joined, so that a first and a last name match together
    const fits = textFinder(typed),
      fields = this.searchFields();
    return shown.filter((record: any) => fits(fields.map((field) => record[field] ?? '').join(' ')));
  });
}
