/*
 * Shows the general settings as panels in a shared frame. The panels are data from
 * `general-settings.ts`, and this page only picks the visible ones and decides how each is drawn:
 * as rows, or as the location settings if it is marked so.
 */
import { Component, computed, inject } from '@angular/core';
import { PermissionService } from '../../../store/session/permission.service';
import { SETTING_PANELS } from './general-settings';
import { VrmLocationSettings } from './location-settings';
import { VrmSettingRows } from './setting-rows';
import { VrmSettingsFrame } from './settings-frame';

/** How the facility works. Every change is saved by itself. */
@Component({
  selector: 'vrm-general-settings-page',
  imports: [VrmLocationSettings, VrmSettingRows, VrmSettingsFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-settings-frame current="GENERAL" [panels]="panels()">
      <ng-template let-panel>
        @if (panel.hasLocation) {
          <vrm-location-settings />
        } @else {
          <vrm-setting-rows [rows]="panel.rows" />
        }
      </ng-template>
    </vrm-settings-frame>
  `,
})
export default class VrmGeneralSettingsPage {
  private readonly authorization = inject(PermissionService);
  /**
   * A panel without a flag is shown to everybody. 'Communication Settings' needs
   * 'incident-reports' and is left out without it. The order of the list is kept.
   */
  protected readonly panels = computed(() =>
    SETTING_PANELS.filter(({ featureFlag }) => !featureFlag || this.authorization.hasFeatureFlags(featureFlag)),
  );
}
