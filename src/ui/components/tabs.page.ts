import { Component, computed, inject, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import type { PermissionId } from '../../core/permissions/permissions';
import { PermissionService } from '../../store/session/permission.service';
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
        <a
          [routerLink]="tab.path"
          routerDirection="root"
          routerLinkActive
          ariaCurrentWhenActive="page"
          [class.not-on-rail]="!isPermitted(tab)"
        >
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

  /** The bar on phones has the same places for everybody; the rail leaves out what the user may not see. */
  readonly fixedBar = input(false);

  private readonly authorization = inject(PermissionService);
  protected readonly offered = computed(() =>
    this.tabs().filter(
      (tab) =>
        (this.fixedBar() || this.isPermitted(tab)) && this.authorization.hasFeatureFlags(...(tab.featureFlags ?? [])),
    ),
  );

  protected isPermitted({ permission }: Tab) {
    return !permission || this.authorization.hasPermission(permission);
  }
}
