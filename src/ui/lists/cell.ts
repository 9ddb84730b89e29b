import { Directive, inject, input, TemplateRef } from '@angular/core';
import type { ItemContext } from './item-template';

/**
 * Draws a column of a list that is more than a text: a control, a button, a pill.
 * `<vrm-select *vrmCell="let message of messages(); column: 'Medication'" label="Medication" … />`
 */
@Directive({ selector: '[vrmCell][vrmCellOf]' })
export class VrmCell<T> {
  readonly vrmCellOf = input.required<readonly T[]>();
  /** The label of the column. */
  readonly vrmCellColumn = input.required<string>();
  readonly template = inject<TemplateRef<ItemContext<T>>>(TemplateRef);

  static ngTemplateContextGuard<T>(cell: VrmCell<T>, context: unknown): context is ItemContext<T> {
    return !!cell && !!context;
  }
}
