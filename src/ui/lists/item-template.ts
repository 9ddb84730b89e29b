import { Directive, inject, input, TemplateRef } from '@angular/core';

export interface ItemContext<T> {
  $implicit: T;
  index: number;
}

/** Draws one record of a list: `<vrm-general-list-item *vrmItem="let room of rooms()" [title]="room.name" />`. */
@Directive({ selector: '[vrmItem][vrmItemOf]' })
export class VrmItem<T> {
  readonly vrmItemOf = input.required<readonly T[]>();
  readonly template = inject<TemplateRef<ItemContext<T>>>(TemplateRef);

  /** Tells the compiler the type of the record. It is never called. */
  static ngTemplateContextGuard<T>(item: VrmItem<T>, context: unknown): context is ItemContext<T> {
    return !!item && !!context;
  }
}
