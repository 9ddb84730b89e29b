/*
 * Wraps a list in a page with a bar of links, built from a constant in this file. The link whose
 * path equals `current` is marked as the current page. Content marked `page-floating` is projected
 * on under the same attribute, so that the inner page can pick it out, while other content goes
 * into the column.
 */
import { Component, EventEmitter, input, Output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { VrmPage } from '../../ui/components/page';

/**
 * `as const` keeps the paths as literal types, so `current` accepts only 'to-order' or 'orders'.
 * Each path is also the last segment of its link.
 */
const TABS = [
  { label: 'To Order', path: 'to-order' },
  { label: 'Orders', path: 'orders' },
] as const;

/** The frame of both ordering lists, with tabs between them. */
@Component({
  selector: 'vrm-dashboard-orders',
  imports: [IonRouterLinkWithHref, RouterLink, VrmPage],
  template: `
    <vrm-page title="Orders" (refreshed)="refreshed.emit($event)">
      <nav page-bar class="segment-bar" aria-label="Orders">
        <div class="segment">
          @for (tab of tabs; track tab.path) {
            <a
              routerDirection="root"
              [attr.aria-current]="tab.path === current() ? 'page' : null"
              [routerLink]="['/dashboard/ordering', tab.path]"
            >
              {{ tab.label }}
            </a>
          }
        </div>
      </nav>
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
   * A path, not a label. For the other tab the attribute value is null, which removes
   * `aria-current`.
   */
  readonly current = input.required<(typeof TABS)[number]['path']>();
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  protected readonly tabs = TABS;
}
