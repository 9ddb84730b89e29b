/*
 * Drives the main menu: which areas it lists, whether it shows icons only, and what its actions
 * do. The lists and names are computed from the user's state and permissions, so they follow a
 * change without a reload. Actions that lead away from the menu close it first and wait for that,
 * while collapsing is a setting of the device that the frame reads as well.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { MenuController } from '@ionic/angular/menu-controller';
import { Store } from '@ngrx/store';
import { fullName } from '../../core/helpers/person-names';
import { AppUpdateService } from '../../core/device/app-update.service';
import { DeviceSettings } from '../../core/device/device-settings';
import { settings } from '../../core/settings';
import { AuthenticationService } from '../../data/session/authentication.service';
import { UserSelectors } from '../../data/session/user.state';
import { CurrentFacility } from '../../store/session/current-facility';
import { FacilityVM } from '../../store/facility/facilities';
import { PermissionService } from '../../store/session/permission.service';
import { VrmIcon } from '../../ui/components/icon';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmVersionMarker } from '../auth/version-marker';
import { AREAS } from './areas';
import { ReleaseNotes } from './release-notes';

@Component({
  selector: 'vrm-main-menu',
  imports: [IonRouterLinkWithHref, RouterLink, RouterLinkActive, VrmIcon, VrmVersionMarker],
  host: { '[class.collapsed]': 'collapsed()' },
  templateUrl: './main-menu.component.html',
  styleUrl: './main-menu.component.css',
})
export class MainMenuComponent {
  private readonly authentication = inject(AuthenticationService);
  private readonly authorization = inject(PermissionService);
  private readonly device = inject(DeviceSettings);
  private readonly menus = inject(MenuController);
  private readonly overlays = inject(OverlayService);
  private readonly releaseNotes = inject(ReleaseNotes);
  private readonly user = inject(Store).selectSignal(UserSelectors.selectUser);
  protected readonly facility = inject(CurrentFacility);
  protected readonly updates = inject(AppUpdateService);
  protected readonly settings = settings;

  /** Shows icons only. Applies to wide windows, where the menu is beside the page. */
  protected readonly collapsed = computed(() => this.device.get('MAIN_MENU_COLLAPSED'));
  /**
   * An area without permission and flag, such as Users, is listed for everybody. Documents needs
   * both `document.documents.view` and the `documents` flag; with only one of them it is left out.
   * The order of `AREAS` is kept.
   */
  protected readonly areas = computed(() =>
    AREAS.filter(
      ({ permission, featureFlag }) =>
        (!permission || this.authorization.hasPermission(permission)) &&
        (!featureFlag || this.authorization.hasFeatureFlags(featureFlag)),
    ),
  );
  protected readonly hasExperiments = computed(() => this.authorization.hasFeatureFlags('experiments'));
  /**
   * Falls back to "User" when the name comes out empty, for example while no user is loaded.
   */
  protected readonly fullUserName = computed(() => fullName(this.user()) || 'User');

  /**
   * Writes the setting only; `collapsed` is computed from it and never set directly.
   */
  protected toggle() {
    this.device.set('MAIN_MENU_COLLAPSED', !this.collapsed());
  }

  /**
   * Returns the promise, so that callers can wait until the menu is gone. The id must match
   * `menuId` in the frame's template.
   */
  protected close() {
    return this.menus.close('main');
  }

  /**
   * The modal's code is loaded on the first use. Cancelling gives undefined and leaves the menu
   * open with the facility unchanged. After a choice the menu closes before the switch starts,
   * because switching replaces the session's data.
   */
  protected async changeFacility() {
    const { ChangeFacilityModal } = await import('./change-facility.modal');
    const chosen = await this.overlays.showModal<FacilityVM>(ChangeFacilityModal);
    if (!chosen) return;
    await this.close();
    await this.authentication.switchToFacility({ facilityId: chosen.id });
  }

  /**
   * Runs without an argument to `show()`, so the notes count as opened by hand.
   */
  protected async showReleaseNotes() {
    await this.close();
    await this.releaseNotes.show();
  }

  protected async logout() {
    // whoever stays to save something is back on the page
    await this.close();
    // Returned rather than dropped, so a failure reaches the caller.
    return this.authentication.logout();
  }
}
