import { Component, computed, inject } from '@angular/core';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPage } from '../../../ui/components/page';
import { VrmExpander } from '../../../ui/lists/expander';
import { OpenPanels, VrmFoldButton } from './foldable';
import { SETTING_PANELS } from './general-settings';
import { VrmLocationSettings } from './location-settings';
import { VrmSettingRows } from './setting-rows';
import { VrmSettingsBar } from './settings-bar';

/** How the facility works. Every change is saved by itself. */
@Component({
  selector: 'vrm-general-settings-page',
  imports: [VrmExpander, VrmFoldButton, VrmLocationSettings, VrmPage, VrmSettingRows, VrmSettingsBar],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Settings">
      <vrm-settings-bar page-bar current="GENERAL" />
      <div class="column stack">
        <vrm-fold-button [panels]="open" />
        @for (panel of panels(); track panel.title) {
          <vrm-expander class="card" [open]="open.isOpen(panel.title)" (openChange)="open.set(panel.title, $event)">
            <span expander-head>{{ panel.title }}</span>
            <ng-template>
              @if (panel.hasLocation) {
                <vrm-location-settings />
              } @else {
                <vrm-setting-rows [rows]="panel.rows" />
              }
            </ng-template>
          </vrm-expander>
        }
      </div>
    </vrm-page>
  `,
})
export class VrmGeneralSettingsPage {
  private readonly authorization = inject(PermissionService);
  protected readonly panels = computed(() =>
    SETTING_PANELS.filter(({ featureFlag }) => !featureFlag || this.authorization.hasFeatureFlags(featureFlag)),
  );
  protected readonly open = new OpenPanels(() => this.panels().map(({ title }) => title));
}
