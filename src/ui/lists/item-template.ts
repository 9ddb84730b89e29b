import { Directive, inject, input, TemplateRef } from '@angular/core';

export interface ItemContext<T> {
  $implicit: T;
  index: number;
}

/** How one record of a list is drawn: `<vrm-general-list-item *vrmItem="let room of rooms()" [title]="room.name" />`. */
@Directive({ selector: '[vrmItem][vrmItemOf]' })
export class VrmItem<T> {
  readonly vrmItemOf = input.required<readonly T[]>();
  readonly template = inject<TemplateRef<ItemContext<T>>>(TemplateRef);

  /** Tells the compiler what type the record has; nobody calls it. */
  static ngTemplateContextGuard<T>(item: VrmItem<T>, context: unknown): context is ItemContext<T> {
    return !!item && !!context;
  }
}
