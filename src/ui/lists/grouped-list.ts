import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, Directive, inject, input, signal, TemplateRef } from '@angular/core';
import { VrmExpander } from './expander';
import type { ItemContext } from './item-template';
import { VrmVirtualRows } from './virtual-rows';
import { Selections } from './selections';

export interface Group<T> {
  /** Its heading, by which it is known. */
  name: string;
  items?: readonly T[];
}

/** `<vrm-general-list-item *vrmGroupItem="let document of groups()" [title]="document.name" />` */
@Directive({ selector: '[vrmGroupItem][vrmGroupItemOf]' })
export class VrmGroupItem<T> {
  readonly vrmGroupItemOf = input.required<readonly Group<T>[]>();
  readonly template = inject<TemplateRef<ItemContext<T>>>(TemplateRef);

  static ngTemplateContextGuard<T>(item: VrmGroupItem<T>, context: unknown): context is ItemContext<T> {
    return !!item && !!context;
  }
}

/** Records under headings. The groups are open, or collapsed until the user opens them. */
@Component({
  selector: 'vrm-grouped-list',
  imports: [NgTemplateOutlet, VrmExpander, VrmVirtualRows],
  template: `
    @for (group of groups(); track group.name; let at = $index) {
      @if (type() === 'flat') {
        <section>
          <div class="section-head">
            <h2><ng-container [ngTemplateOutlet]="heading" /></h2>
          </div>
          <div class="card"><ng-container [ngTemplateOutlet]="rows" /></div>
        </section>
      } @else {
        <vrm-expander class="card" [body]="rows" [open]="open().has(group.name)" (openChange)="toggle(group.name)">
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
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-3);
    }
  `,
})
export class VrmGroupedListComponent<T extends { readonly id: string }> {
  readonly type = input<'flat' | 'accordion'>('flat');
  readonly selections = input<Selections<T>>();

  protected readonly item = contentChild.required<VrmGroupItem<T>>(VrmGroupItem);
  protected readonly header = contentChild<TemplateRef<unknown>>('header');
  protected readonly groups = computed(() => this.item().vrmGroupItemOf());
  protected readonly open = signal<ReadonlySet<string>>(new Set());

  protected toggle(name: string) {
    this.open.update((open) => new Set(open.has(name) ? [...open].filter((other) => other !== name) : [...open, name]));
  }
}
