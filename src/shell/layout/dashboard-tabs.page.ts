/*
 * Shows the dashboard's tabs as a row of links above an outlet for the chosen tab. The links are
 * relative to the page's own route, and the router marks the active one for screen readers. They
 * navigate as root, so switching tabs starts a new page stack instead of adding to the last one.
 */
import { Component, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { PermissionService } from '../../store/organisation/permission.service';
import { VrmIcon } from '../../ui/components/icon';
import { DASHBOARD_TABS } from './areas';

@Component({
  selector: 'vrm-dashboard-tabs-page',
  imports: [IonRouterLinkWithHref, IonRouterOutlet, RouterLink, RouterLinkActive, VrmIcon],
  host: { class: 'ion-page' },
  template: `
    <nav aria-label="Dashboard">
      @for (tab of tabs; track tab.path) {
        <a
          [routerLink]="tab.path"
          routerDirection="root"
          routerLinkActive
          ariaCurrentWhenActive="page"
          [class.not-on-rail]="tab.permission && !authorization.hasPermission(tab.permission)"
        >
          <vrm-icon [name]="tab.icon" />{{ tab.label }}
        </a>
      }
    </nav>
    <div class="outlet"><ion-router-outlet [animated]="false" /></div>
  `,
  styleUrl: './dashboard-tabs.page.css',
})
export class DashboardTabsPage {
  protected readonly authorization = inject(PermissionService);
  /**
   * The path also tracks the tabs in the template, so it must be unique.
   */
  protected readonly tabs = DASHBOARD_TABS;
}
