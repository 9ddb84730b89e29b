import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  computed,
  contentChild,
  contentChildren,
  inject,
  input,
  TemplateRef,
} from '@angular/core';
import { VrmInfoCardComponent } from '../cards/info-card';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmCell } from './cell';
import { VrmItem } from './item-template';
import { ListBase } from './list-base';
import { VrmListFrame } from './list-frame';
import { VrmVirtualRows } from './virtual-rows';

/** A column of a table. Phones show the columns below each other, each with its label. */
export interface Column<T> {
  label: string;
  /** Not needed for a column that `*vrmCell` draws. */
  text?: (record: T) => string | number | null | undefined;
  /** Relative width. The default is 1. */
  width?: number;
}

/**
 * A list of records with search, filter, selection, virtual scrolling, and its loading, empty and failed states. The
 * page provides the `loader`, a `vrm-placeholder` for the empty list, and either a row template (`*vrmItem`) or `columns`
 * for `items`. `*vrmCell` draws a column that is more than a text.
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
  /** For rows that are cards of their own. */
  readonly apart = input(false, { transform: booleanAttribute });

  private readonly item = contentChild<VrmItem<T>>(VrmItem);
  private readonly cells = contentChildren<VrmCell<T>>(VrmCell);
  protected readonly isInCard = !!inject(VrmInfoCardComponent, { optional: true });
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
    const passes = this.passes();
    const isFound = this.isFound();
    return this.all().filter((record) => passes(record) && isFound(record));
  });
}
