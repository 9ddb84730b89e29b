import { inject, Injectable } from '@angular/core';
import { OverlayService } from '../overlay/overlay.service';
import type { FilterQuestion } from './filter-sections';

/** Opens the filters of a page. Resolves to all filters, or `undefined` if the user canceled. */
@Injectable({ providedIn: 'root' })
export class FilterPopover {
  private readonly overlay = inject(OverlayService);

  ask<Filters extends object>(
    event: Event | undefined,
    question: FilterQuestion<Filters>,
  ): Promise<Filters | undefined> {
    const load = () => import('./filter.form');
    return this.overlay.showPopover<Filters>(load, question, { event, cssClass: 'form-popover', answersAtOnce: true });
  }
}
