import { Component, computed, inject, input } from '@angular/core';
import { ActivatedRoute, isActive, Router, RouterLink } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Needs, PermissionService } from '../../store/session/permission.service';
import { VrmIcon } from './icon';
import type { IconName } from './icon-names';

/** Who lacks what it needs doesn't see it. */
export interface Tab extends Needs {
  label: string;
  icon: IconName;
  /** Path of the child route. */
  path: string;
  /** Its pages. It shows only to those who may open one of them. */
  pages?: readonly (Needs & { link?: string })[];
}

/**
 * Groups pages under tabs: a bar at the bottom on phones, a rail beside the page on wide windows. Use it as the
 * component of a route and describe the tabs in its data: `data: { label: 'Residents', tabs: RESIDENTS_TABS }`.
 */
@Component({
  selector: 'vrm-tabs-page',
  imports: [IonRouterLinkWithHref, IonRouterOutlet, RouterLink, VrmIcon],
  host: { class: 'ion-page' },
  template: `
    <nav [attr.aria-label]="label()">
      @for (tab of offered(); track tab.path) {
        <a [routerLink]="tab.link" routerDirection="root" [attr.aria-current]="tab.isOpen() ? 'page' : null">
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
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  protected readonly offered = computed(() =>
    this.tabs().flatMap(({ pages = [{}], ...tab }) => {
      const first = this.authorization.meets(tab) && pages.find((page) => this.authorization.meets(page));
      if (!first) return [];
      const url = this.router.createUrlTree([tab.path], { relativeTo: this.route });
      // straight to the page: a redirect would keep the page before it alive
      return { ...tab, link: first.link ?? url, isOpen: isActive(url, this.router, { queryParams: 'ignored' }) };
    }),
  );
}
