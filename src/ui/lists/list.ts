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

/** One fact of each record. Wide windows show these in columns, phones below each other, each with its label. */
export interface Column<T> {
  label: string;
  text: (record: T) => string | number | null | undefined;
  /** How many times as wide as the others. */
  width?: number;
}

const REASONS: Readonly<Record<string, string>> = {
  timeout: 'The server did not respond.',
  'no-connection': 'No connection to the server.',
};

/**
 * A list of records with all that a list needs besides: search, filter, selection, thousands of rows, and a face for
 * every state. A page says which records (`entity`), how to load them again (`retry`), what it shows when there are none
 * (a `vrm-placeholder` in it) and how a record is drawn: by `*vrmItem`, or by `columns` of `items`.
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
  /** Whose requests the list waits for, and whose failure it tells. */
  readonly entity = input<EntityKey>();
  /** For what does not come from the store. */
  readonly loading = input<boolean>();
  readonly retry = output();

  /** What the search box asks for: "Search residents". Without it there is none. */
  readonly searchPlaceholder = input('');
  /** The fields in which the typed text is looked for. */
  readonly searchFields = input<readonly string[]>([]);
  /** Only records that pass are shown: a test, or a query as the server knows it. */
  readonly filter = input<((record: T) => boolean) | object>();
  readonly selections = input<Selections<T>>();
  /** Where the list stands in a card already, it draws none. */
  readonly withoutCard = input(false);
  readonly searchText = model('');

  private readonly store = inject(Store);
  private readonly item = contentChild<VrmItem<T>>(VrmItem);
  protected readonly template = computed(() => this.item()?.template);
  protected readonly all = computed(() => this.items() ?? this.item()?.vrmItemOf() ?? []);

  /** Of the type of record, as far as the store knows. */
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
  /** Before the first request has come and gone, nobody may say that there is nothing. */
  private readonly hasAsked = linkedSignal<boolean, boolean>({
    source: () => !this.slice() || this.slice()!.loading() || this.slice()!.loaded() || !!this.slice()!.error(),
    computation: (asks, before) => asks || !!before?.value,
  });
  protected readonly isWaiting = computed(() => this.loading() ?? (!!this.slice()?.loading() || !this.hasAsked()));
  protected readonly failure = computed(() => {
    // once all were here, an error is about something else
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
    // joined, so that a first and a last name are found together, too
    const fits = textFinder(typed),
      fields = this.searchFields();
    return shown.filter((record: any) => fits(fields.map((field) => record[field] ?? '').join(' ')));
  });
}
