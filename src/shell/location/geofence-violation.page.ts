/*
 * Turns a failed location check into an explanation and a set of ways out: retry, log out, change
 * facility or open the phone's settings. The location service's permission state and the stored
 * position are reduced by violationState to one state, and the message, the settings label and the
 * manual path are derived from it. These are signals, so a new location attempt updates the page
 * without further calls. The distances are worked out separately, from the selected facility's
 * geofence and the last position.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Store } from '@ngrx/store';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { fullAddress } from '../../core/helpers/full-address';
import { logger } from '../../core/logging/logger';
import { AuthenticationService, DEFAULT_ROUTE } from '../../data/session/authentication.service';
import { UserSelectors } from '../../data/session/user.state';
import { loadIcons, VrmIcon } from '../../ui/components/icon';
import { VrmNoticePage } from '../auth/notice-page';
import { VrmProblem } from '../auth/problem';
import { GeofenceFacts } from './geofence-facts';
import { settingsPath, violationMessage, violationState } from './geofence-violation';
import { GeolocationService } from './geolocation.service';

/** Some roles are valid only at the facility. This page explains why the server refused the user's location. */
@Component({
  selector: 'vrm-geofence-violation-page',
  imports: [GeofenceFacts, VrmIcon, VrmNoticePage, VrmProblem],
  templateUrl: './geofence-violation.page.html',
  styleUrl: './geofence-violation.page.css',
})
export default class GeofenceViolationPage {
  private readonly authentication = inject(AuthenticationService);
  private readonly location = inject(GeolocationService);
  private readonly phone = inject(PhoneBridge);
  private readonly onPhone = this.phone.platform !== 'web';
  protected readonly fullAddress = fullAddress;
  private readonly store = inject(Store);
  private readonly facilityId = this.store.selectSignal(UserSelectors.selectFacilityId);
  protected readonly facilities = this.store.selectSignal(UserSelectors.selectUserFacilities);

  protected readonly state = computed(() =>
    violationState(this.location.locationServicesState(), this.location.geolocation().status, this.onPhone),
  );
  protected readonly message = computed(() => violationMessage(this.state(), this.onPhone, navigator.userAgent));
  /**
   * Stays undefined in a browser, and on a phone in the two states that no settings screen can
   * mend, 'outside-geofence' and 'location-error'.
   */
  protected readonly settingsScreen = computed(() => {
    if (!this.onPhone) return undefined;
    if (this.state() === 'location-disabled') return 'Location Settings';
    return this.state() === 'location-denied' ? 'App Settings' : undefined;
  });
  /**
   * Writable, but falls back to empty as soon as the state changes, so a hint about one settings
   * screen does not outlive the state it was written for.
   */
  protected readonly problem = linkedSignal({ source: this.state, computation: () => '' });

  /** The distances, if both locations are known. */
  protected readonly place = computed(() => {
    const { status, location } = this.location.geolocation();
    const facility = this.facilities().find(({ id }) => id === this.facilityId());
    const { point, radius } = facility?.geofence ?? {};
    // A radius of 0 counts as no geofence, just like a missing facility or point.
    if (status !== 'success' || !point || !radius) return undefined;
    // The service stores an empty location while loading or after an error, so this cast holds
    // only because the status was checked first.
    const user = location as Record<'latitude' | 'longitude' | 'accuracy', number>;
    return { name: facility!.displayName || facility!.name, fence: { point, radius }, user };
  });

  constructor() {
    void loadIcons();
  }

  /** Restarts the app, which also asks for the location again. */
  protected retry() {
    // This is the browser's global location, not the injected service of the same name, so the
    // whole page is loaded anew.
    location.assign(DEFAULT_ROUTE);
  }

  protected logout() {
    return this.authentication.logout();
  }

  protected changeFacility(facilityId: string) {
    return this.authentication.switchToFacility({ facilityId });
  }

  protected async openSettings() {
    this.problem.set('');
    // Worked out before the first await, so the hint fits the state at the time of the tap.
    const path = settingsPath(this.state(), this.phone.platform);
    try {
      const { AndroidSettings, IOSSettings, NativeSettings } = await this.phone.nativeSettings();
      const { status } = await NativeSettings.open(
        this.state() === 'location-disabled'
          ? { optionAndroid: AndroidSettings.Location, optionIOS: IOSSettings.LocationServices }
          : { optionAndroid: AndroidSettings.ApplicationDetails, optionIOS: IOSSettings.App },
      );
      // A false status and a thrown error both end at the hint below.
      if (status) return;
    } catch (error) {
      // iPhones open only the app's own settings, unless the app declares more
      logger.warn('The settings could not be opened', { error });
    }
    this.problem.set(`The settings could not be opened. On your phone, go to ${path}.`);
  }
}
