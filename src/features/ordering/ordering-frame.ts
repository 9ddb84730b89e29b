/*
 * Wraps a list in a page whose bar shows links for the shared `ORDERING_PAGES`. The links are
 * drawn by `VrmSegmentLinks`, which gets the list and the current label; projected content goes to
 * the column or, if marked `page-floating`, on to the page.
 */
import { Component, EventEmitter, input, Output } from '@angular/core';
import { ORDERING_PAGES } from '../../ui/components/dashboard-pages';
import { VrmPage } from '../../ui/components/page';
import { VrmSegmentLinks } from '../../ui/components/segments';

/** The frame of both ordering lists, with tabs between them. */
@Component({
  selector: 'vrm-dashboard-orders',
  imports: [VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page title="Orders" (refreshed)="refreshed.emit($event)">
      <vrm-segment-links page-bar label="Orders" [current]="current()" [segments]="tabs" />
      <div class="column"><ng-content /></div>
      <ng-content select="[page-floating]" ngProjectAs="[page-floating]" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmDashboardOrders {
  /**
   * A label from the shared list, such as 'Orders', and not a path. Renaming a label there changes
   * what the pages must pass here.
   */
  readonly current = input.required<(typeof ORDERING_PAGES)[number]['label']>();
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  protected readonly tabs = ORDERING_PAGES;
}
