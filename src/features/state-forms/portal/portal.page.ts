/*
 * Frames the pages of the portal: an outlet for the child routes and, on screens at least 992
 * pixels wide, a navigation with a link to the overview. That link preserves the query, as the
 * token travels there and the guards ask for it. While the frame exists, it follows the facilities
 * in the store and sets the time zone from them, which the pages inside then use for their dates.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { entitySelectors } from '../../../data/entities/slice';
import { VrmIcon } from '../../../ui/components/icon';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** The frame of the portal. */
@Component({
  selector: 'vrm-portal-page',
  imports: [IonApp, IonRouterOutlet, RouterLink, RouterLinkActive, VrmIcon],
  template: `
    <ion-app>
      <div class="frame">
        <nav aria-label="Documents Portal">
          <a
            ariaCurrentWhenActive="page"
            queryParamsHandling="preserve"
            routerLink="/documents-portal/overview"
            routerLinkActive
          >
            <vrm-icon name="view-dashboard-variant" />Overview
          </a>
        </nav>
        <div class="outlet"><ion-router-outlet [animated]="false" /></div>
      </div>
    </ion-app>
  `,
  styles: `
    .frame {
      display: flex;
      height: 100%;
    }
    .outlet {
      position: relative;
      flex: 1;
    }
    nav {
      display: none;
    }
    @media (min-width: 992px) {
      nav {
        display: block;
        width: 6rem;
        padding: var(--vrm-2) 0;
        border-right: 1px solid var(--vrm-edge);
        background: var(--vrm-card);
      }
      a {
        display: grid;
        grid-template-columns: minmax(0, 1fr);
        gap: 2px;
        justify-items: center;
        padding: var(--vrm-3) 0;
        color: var(--vrm-text-soft);
        font: 500 0.875rem/1.125rem var(--vrm-font);
      }
      a[aria-current] {
        background: var(--vrm-area-tint);
        color: var(--vrm-area-ink);
        font-weight: 650;
      }
    }
  `,
})
export class PortalPage {
  /**
   * Nothing waits for the overlays to be ready, so a failure is swallowed here; otherwise it would
   * surface as an unhandled rejection.
   */
  constructor() {
    // now, so that a lost connection can be reported later
    inject(OverlayService)
      .ready()
      .catch(() => undefined);
    // Injected here and not in the callback below, because `inject` works while the constructor
    // runs but not when the store emits later.
    const ft = inject(FacilityTimeService);
    // days are those of the facility, wherever the visitor is
    inject(Store)
      .select(entitySelectors('facilities').selectAll)
      .pipe(takeUntilDestroyed())
      .subscribe((facilities) => {
        // The first facility with a time zone decides; those without one are skipped.
        const zone = facilities.find(({ timezone }) => timezone)?.timezone;
        // Before any facility is loaded the list is empty and the zone undefined, so the current
        // setting stays as it is.
        if (zone) ft.setTimezone(zone);
      });
  }
}
