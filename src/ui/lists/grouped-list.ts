/*
 * Shows records under headings, either as plain sections or as expanders. A directive in the
 * page's template supplies both the groups and the template for one record; search and filter from
 * the base class then reduce these groups to the ones shown. Which groups are open is kept in two
 * sets of ids: one of opened groups, used without search text, and one of closed groups, used
 * while there is some. Ending a search therefore brings back the earlier state.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  contentChild,
  Directive,
  inject,
  input,
  linkedSignal,
  signal,
  TemplateRef,
} from '@angular/core';
import { toggled } from '../../core/helpers/toggled';
import { VrmPlaceholder } from '../components/placeholder';
import { VrmExpander } from './expander';
import type { ItemContext } from './item-template';
import { ListBase } from './list-base';
import { VrmListFrame } from './list-frame';
import { VrmVirtualRows } from './virtual-rows';

/**
 * The id keys the rendered groups and the sets of open and closed ones, so it has to be unique
 * within a list.
 */
export interface Group<T> {
  /** Names aren't unique: two residents may have the same. */
  id: string;
  /** The heading. */
  name: string;
  /**
   * Without items a group counts as having 0 records: its heading says (0), and the flat type
   * draws no card below it.
   */
  items?: readonly T[];
}

/** `<vrm-general-list-item *vrmGroupItem="let document of groups()" [title]="document.name" />` */
@Directive({ selector: '[vrmGroupItem][vrmGroupItemOf]' })
export class VrmGroupItem<T> {
  /**
   * Angular binds the "of" part of the template expression to this input. It takes groups, yet the
   * variable after "let" is a single record, because the template is drawn once per record.
   */
  readonly vrmGroupItemOf = input.required<readonly Group<T>[]>();
  readonly template = inject<TemplateRef<ItemContext<T>>>(TemplateRef);

  /**
   * Read by the template type checker: T is inferred from the bound groups, so the variable after
   * "let" has the type of their records.
   */
  static ngTemplateContextGuard<T>(item: VrmGroupItem<T>, context: unknown): context is ItemContext<T> {
    return !!item && !!context;
  }
}

/**
 * Records under headings. The groups are open, or collapsed until the user opens them. Search, filter, selection and load
 * states work as in `vrm-list`. A search includes the headings and opens the groups that it finds.
 */
@Component({
  selector: 'vrm-grouped-list',
  imports: [NgTemplateOutlet, VrmExpander, VrmListFrame, VrmPlaceholder, VrmVirtualRows],
  template: `
    <vrm-list-frame [of]="this">
      <ng-content />
      @if (shown().length) {
        <div records class="groups">
          @for (group of shown(); track group.id; let at = $index) {
            @if (type() === 'flat') {
              <section>
                <div class="section-head">
                  <h2><ng-container [ngTemplateOutlet]="heading" /></h2>
                </div>
                @if (group.items?.length) {
                  <div class="card"><ng-container [ngTemplateOutlet]="rows" /></div>
                }
              </section>
            } @else {
              <vrm-expander class="card" [body]="rows" [open]="isOpen(group.id)" (openChange)="toggle(group.id)">
                <span expander-head><ng-container [ngTemplateOutlet]="heading" /></span>
              </vrm-expander>
            }
            <ng-template #heading>
              @if (header(); as own) {
                <ng-container [ngTemplateOutlet]="own" [ngTemplateOutletContext]="{ $implicit: group, index: at }" />
              } @else {
                {{ group.name }} ({{ group.items?.length ?? 0 }})
              }
            </ng-template>
            <ng-template #rows>
              <div role="list">
                <vrm-rows [items]="group.items ?? []" [selections]="selections()" [template]="item().template" />
              </div>
            </ng-template>
          }
        </div>
      }
      <ng-content select="vrm-placeholder, vrm-callout" ngProjectAs="vrm-placeholder">
        <vrm-placeholder icon="file-document-outline" title="No records found" />
      </ng-content>
    </vrm-list-frame>
  `,
  styles: `
    :host {
      display: block;
    }
    .groups {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-3);
    }
  `,
})
export class VrmGroupedListComponent<T extends { readonly id: string }> extends ListBase<T> {
  /**
   * Flat sections ignore the open state and show their rows at all times.
   */
  readonly type = input<'flat' | 'accordion'>('flat');

  protected readonly item = contentChild.required<VrmGroupItem<T>>(VrmGroupItem);
  /**
   * An optional template of the page's own, marked #header. It gets the group as its implicit
   * value and the position as index, and replaces the default name with the count.
   */
  protected readonly header = contentChild<TemplateRef<unknown>>('header');
  private readonly open = signal<ReadonlySet<string>>(new Set());
  /** Groups that the user closed during a search. */
  private readonly closed = linkedSignal<string, ReadonlySet<string>>({
    source: this.typed,
    // Runs whenever the trimmed search text changes, so "an" and then "ann" starts again with no
    // group closed, while a trailing space changes nothing.
    computation: () => new Set<string>(),
  });

  readonly all = computed(() => this.item().vrmGroupItemOf());
  /** Groups without records are shown, unless a search or a filter left them empty. */
  readonly shown = computed((): readonly Group<T>[] => {
    if (!this.filter() && !this.typed()) return this.all();
    const passes = this.passes();
    const isFound = this.isFound();
    // The group's name is searched together with each record's fields, so a match in the heading
    // alone keeps all its records that pass the filter. The groups are copied, because the input
    // must stay as it is.
    return this.all()
      .map((group) => ({ ...group, items: group.items?.filter((one) => passes(one) && isFound(one, group.name)) }))
      .filter(({ items }) => items?.length);
  });

  /** For a button that opens or closes all groups. */
  readonly allOpen = computed(() => this.shown().length > 0 && this.shown().every(({ id }) => this.isOpen(id)));

  toggleAll() {
    const ids = this.shown().map(({ id }) => id);
    const areOpen = this.allOpen();
    // During a search the set holds the closed groups, so opening all means emptying it. Without
    // one it holds the open groups, and the same action fills it with the ids shown.
    if (this.typed()) this.closed.set(new Set(areOpen ? ids : []));
    else this.open.set(new Set(areOpen ? [] : ids));
  }

  protected isOpen(id: string) {
    return this.typed() ? !this.closed().has(id) : this.open().has(id);
  }

  protected toggle(id: string) {
    // Both sets are toggled alike, although adding an id closes a group in one and opens it in the
    // other.
    const ids = this.typed() ? this.closed : this.open;
    ids.update((before) => toggled(before, id));
  }
}
