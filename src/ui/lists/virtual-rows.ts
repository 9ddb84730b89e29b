import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  TemplateRef,
  viewChildren,
} from '@angular/core';
import type { ItemContext } from './item-template';
import { SoughtRows } from './row-place';
import { SelectableListItem } from './selectable-list-item';
import { Selections } from './selections';

const BLOCK = 10;
/** An estimate, until rows have been measured. */
const ROW_HEIGHT = 72;
/** Rows are drawn this far outside the visible part, so that fast scrolling shows no gaps. */
const AHEAD = 1200;

/** Ionic's content has its own scrolling element. */
type Scroller = HTMLElement & { getScrollElement?(): Promise<HTMLElement> };

/**
 * A list of any length that only draws the rows in and near the visible part. The others are replaced by empty blocks
 * of the same height, so rows can't keep state of their own.
 */
@Component({
  selector: 'vrm-rows',
  imports: [NgTemplateOutlet, SelectableListItem],
  template: `
    @for (block of blocks(); track $index; let at = $index) {
      @let isDrawn = !observes || inSight().has(at) || at === soughtBlock();
      <div #block [style.height.px]="isDrawn ? null : heightOf(at)">
        @for (item of isDrawn ? block : []; track item.id; let index = $index) {
          @let place = at * BLOCK + index;
          @let isSelected = !!selections()?.isSelected(item);
          <div
            class="item"
            vrmSelectable
            [attr.data-id]="item.id"
            [attr.role]="inTable() ? 'row' : 'listitem'"
            [attr.aria-posinset]="inTable() ? null : place + 1"
            [attr.aria-setsize]="inTable() ? null : items().length"
            [attr.aria-rowindex]="inTable() ? place + 2 : null"
            [class.selected]="isSelected"
            [item]="item"
            [selectable]="!!selections()"
            [selected]="isSelected"
            [selections]="selections()"
          >
            @if (selections()?.isEmpty() === false) {
              <span class="tick" [attr.role]="inTable() ? 'cell' : null">
                <input type="checkbox" aria-label="Select" [checked]="isSelected" />
              </span>
            }
            <ng-container
              [ngTemplateOutlet]="template()"
              [ngTemplateOutletContext]="{ $implicit: item, index: place }"
            />
          </div>
        }
      </div>
    }
  `,
  styleUrl: './virtual-rows.css',
})
export class VrmVirtualRows<T extends { readonly id: string }> {
  readonly items = input.required<readonly T[]>();
  readonly template = input.required<TemplateRef<ItemContext<T>>>();
  readonly selections = input<Selections<T>>();
  /** Whether the template draws table cells. */
  readonly inTable = input(false);

  protected readonly BLOCK = BLOCK;
  protected readonly blocks = computed(() => {
    const items = this.items();
    return Array.from({ length: Math.ceil(items.length / BLOCK) }, (_, at) =>
      items.slice(at * BLOCK, (at + 1) * BLOCK),
    );
  });
  protected readonly observes = !!globalThis.IntersectionObserver;
  protected readonly inSight = signal<ReadonlySet<number>>(new Set([0]));
  private readonly sought = inject(SoughtRows).ids;
  protected readonly soughtBlock = computed(() => {
    const places = new Map(this.sought().length ? this.items().map(({ id }, at) => [id, at]) : []);
    const id = this.sought().find((one) => places.has(one));
    return id === undefined ? undefined : Math.floor(places.get(id)! / BLOCK);
  });
  /** Average row height of each block. */
  private readonly heights: number[] = [];
  private readonly elements = viewChildren<ElementRef<HTMLElement>>('block');

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    let observer: IntersectionObserver | undefined;
    const start = async () => {
      const root = await host.closest<Scroller>('ion-content')?.getScrollElement?.();
      if (destroyed.destroyed) return;
      observer = new IntersectionObserver((seen) => this.look(seen), { root, rootMargin: `${AHEAD}px 0px` });
      destroyed.onDestroy(() => observer?.disconnect());
      watch();
    };
    const watch = () => this.elements().forEach(({ nativeElement }) => observer?.observe(nativeElement));
    afterRenderEffect({ read: () => watch() });
    // waits until the element is in the page, to find what scrolls it
    if (this.observes) afterNextRender(() => void start());
  }

  protected heightOf(at: number) {
    return (this.heights[at] ?? this.heights.find(Boolean) ?? ROW_HEIGHT) * this.blocks()[at]!.length;
  }

  private look(seen: readonly IntersectionObserverEntry[]) {
    const elements = this.elements().map(({ nativeElement }) => nativeElement);
    const inSight = new Set(this.inSight());
    for (const { target, isIntersecting, boundingClientRect } of seen) {
      // the whole page is hidden, and must look the same when it returns
      if (!boundingClientRect.height) continue;
      const at = elements.indexOf(target as HTMLElement);
      if (target.childElementCount) this.heights[at] = boundingClientRect.height / target.childElementCount;
      // a row that has the focus stays
      if (isIntersecting || target.contains(document.activeElement)) inSight.add(at);
      else inSight.delete(at);
    }
    this.inSight.set(inSight);
  }
}
