import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, contentChildren, input, TemplateRef } from '@angular/core';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmCell } from './cell';
import { VrmItem } from './item-template';
import { ListBase } from './list-base';
import { VrmListFrame } from './list-frame';
import { VrmVirtualRows } from './virtual-rows';

/** One fact of each record. Wide windows show these in columns, phones below each other, each with its label. */
export interface Column<T> {
  label: string;
  /** For a column that `*vrmCell` draws, there is none. */
  text?: (record: T) => string | number | null | undefined;
  /** How many times as wide as the others. */
  width?: number;
}

/**
 * A list of records with all that a list needs besides: search, filter, selection, thousands of rows, and a face for
 * every state. A page says what loads them (`loader`), what it shows when there are none (a `vrm-placeholder` in it) and
 * how a record is drawn: by `*vrmItem`, or by `columns` of `items`, some of them by `*vrmCell`.
 */
@Component({
  selector: 'vrm-list',
  imports: [NgTemplateOutlet, VrmListFrame, VrmPlaceholder, VrmVirtualRows],
  templateUrl: './list.html',
  styleUrl: './list.css',
})
export class VrmList<T extends { readonly id: string }> extends ListBase<T> {
  readonly items = input<readonly T[]>();
  readonly columns = input<readonly Column<T>[]>();
  /** Where the list stands in a card already, it draws none. */
  readonly withoutCard = input(false);

  private readonly item = contentChild<VrmItem<T>>(VrmItem);
  private readonly cells = contentChildren<VrmCell<T>>(VrmCell);
  protected readonly template = computed(() => this.item()?.template);
  protected readonly drawings = computed((): Readonly<Record<string, TemplateRef<unknown> | undefined>> =>
    Object.fromEntries(this.cells().map((cell) => [cell.vrmCellColumn(), cell.template])),
  );
  protected readonly tracks = computed(() =>
    this.columns()
      ?.map(({ width = 1 }) => `minmax(0, ${width}fr)`)
      .join(' '),
  );

  readonly all = computed(() => this.items() ?? this.item()?.vrmItemOf() ?? []);
  readonly shown = computed(() => {
    const [passes, isFound] = [this.passes(), this.isFound()];
    return this.all().filter((record) => passes(record) && isFound(record));
  });
}
