import { Component, computed, inject, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import type { PermissionId } from '../../core/permissions/permissions';
import { PermissionService } from '../../store/organisation/permission.service';
import { VrmIcon } from './icon';
import type { IconName } from './icon-names';

export interface Tab {
  label: string;
  icon: IconName;
  /** Of the child route. */
  path: string;
  permission?: PermissionId;
  /** All of them have to be on. */
  featureFlags?: readonly FeatureFlagId[];
}

/**
 * Pages that belong together: a bar at the thumb on phones, a rail beside the page on wide windows. A route names it as
 * its component and says in its data what it holds: `data: { label: 'Residents', tabs: RESIDENTS_TABS }`.
 */
@Component({
  selector: 'vrm-tabs-page',
  imports: [IonRouterLinkWithHref, IonRouterOutlet, RouterLink, RouterLinkActive, VrmIcon],
  host: { class: 'ion-page' },
  template: `
    <nav [attr.aria-label]="label()">
      @for (tab of offered(); track tab.path) {
        <a [routerLink]="tab.path" routerDirection="root" routerLinkActive ariaCurrentWhenActive="page">
          <vrm-icon [name]="tab.icon" />{{ tab.label }}
        </a>
      }
    </nav>
    <div class="outlet"><ion-router-outlet [animated]="false" /></div>
  `,
  styleUrl: './tabs.page.css',
})
export class VrmTabsPage {
  readonly label = input.required<string>();
  readonly tabs = input.required<readonly Tab[]>();

  private readonly authorization = inject(PermissionService);
  protected readonly offered = computed(() =>
    this.tabs().filter(
      ({ permission, featureFlags = [] }) =>
        (!permission || this.authorization.hasPermission(permission)) &&
        this.authorization.hasFeatureFlags(...featureFlags),
    ),
  );
}
