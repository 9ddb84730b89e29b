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
  /** Path of the child route. */
  path: string;
  permission?: PermissionId;
  /** The tab shows only if all of these are on. */
  featureFlags?: readonly FeatureFlagId[];
}

/**
 * Groups pages under tabs: a bar at the bottom on phones, a rail beside the page on wide windows. Use it as the
 * component of a route and describe the tabs in its data: `data: { label: 'Residents', tabs: RESIDENTS_TABS }`.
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

  /** The bar on phones keeps the same places for everybody. The rail hides tabs that the user may not open. */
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
