import { Component, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { CurrentFacility } from '../../../store/session/current-facility';

/** The parts of the settings, in the `page-bar` place of their pages. */
@Component({
  selector: 'vrm-settings-bar',
  imports: [IonRouterLinkWithHref, RouterLink, RouterLinkActive],
  template: `
    <div class="segment-bar">
      <nav class="segment" aria-label="Settings">
        @for (part of ['general', 'notifications']; track part) {
          <a
            ariaCurrentWhenActive="page"
            routerDirection="root"
            routerLinkActive
            [routerLink]="['/facilities', facility()?.id, 'settings', part]"
          >
            {{ part.toUpperCase() }}
          </a>
        }
      </nav>
    </div>
  `,
})
export class VrmSettingsBar {
  protected readonly facility = inject(CurrentFacility).record;
}
