import { Component, EventEmitter, input, Output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { VrmPage } from '../../../ui/components/page';

const TABS = [
  { label: 'Residents', path: 'residents' },
  { label: 'General', path: 'general' },
] as const;

/** The frame of the dashboard's notebook: what is written about residents, and about the facility. */
@Component({
  selector: 'vrm-dashboard-notebook',
  imports: [IonRouterLinkWithHref, RouterLink, VrmPage],
  template: `
    <vrm-page title="Notebook" (refreshed)="refreshed.emit($event)">
      <nav page-bar class="segment-bar" aria-label="Notebook">
        <div class="segment">
          @for (tab of tabs; track tab.path) {
            <a
              routerDirection="root"
              [attr.aria-current]="tab.path === current() ? 'page' : null"
              [routerLink]="['/dashboard/notebook', tab.path]"
            >
              {{ tab.label }}
            </a>
          }
        </div>
      </nav>
      <div class="column"><ng-content /></div>
      <ng-content select="[page-footer]" ngProjectAs="[page-footer]" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmDashboardNotebookFrame {
  readonly current = input.required<(typeof TABS)[number]['path']>();
  /** As for `vrm-page`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  protected readonly tabs = TABS;
}
