import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { fullAddress } from '../../core/helpers/full-address';
import { AuthenticationService, DEFAULT_ROUTE } from '../../data/session/authentication.service';
import { UserSelectors } from '../../data/session/user.state';
import { loadIcons, VrmIcon } from '../../ui/components/icon';
import { VrmNoticePage } from '../auth/notice-page';
import { GeofenceFacts } from './geofence-facts';
import { violationMessage, violationState } from './geofence-violation';
import { GeolocationService } from './geolocation.service';

interface NativeSettings {
  open(screen: { optionAndroid: string; optionIOS: string }): Promise<unknown>;
}

/** Some roles are valid only at the facility. This page explains why the server refused the user's location. */
@Component({
  selector: 'vrm-geofence-violation-page',
  imports: [GeofenceFacts, VrmIcon, VrmNoticePage],
  templateUrl: './geofence-violation.page.html',
  styleUrl: './geofence-violation.page.css',
})
export default class GeofenceViolationPage {
  private readonly authentication = inject(AuthenticationService);
  private readonly location = inject(GeolocationService);
  private readonly onPhone = inject(PhoneBridge).platform !== 'web';
  protected readonly fullAddress = fullAddress;
  private readonly store = inject(Store);
  private readonly facilityId = this.store.selectSignal(UserSelectors.selectFacilityId);
  protected readonly facilities = this.store.selectSignal(UserSelectors.selectUserFacilities);

  protected readonly state = computed(() =>
    violationState(this.location.locationServicesState(), this.location.geolocation().status, this.onPhone),
  );
  protected readonly message = computed(() => violationMessage(this.state(), this.onPhone, navigator.userAgent));
  protected readonly settingsScreen = computed(() => {
    if (!this.onPhone) return undefined;
    if (this.state() === 'location-disabled')
      return { name: 'Location Settings', optionAndroid: 'location', optionIOS: 'locationServices' };
    return this.state() === 'location-denied'
      ? { name: 'App Settings', optionAndroid: 'application_details', optionIOS: 'app' }
      : undefined;
  });

  /** The distances, if both locations are known. */
  protected readonly place = computed(() => {
    const { status, location } = this.location.geolocation();
    const facility = this.facilities().find(({ id }) => id === this.facilityId());
    const { point, radius } = facility?.geofence ?? {};
    if (status !== 'success' || !point || !radius) return undefined;
    const user = location as Record<'latitude' | 'longitude' | 'accuracy', number>;
    return { name: facility!.displayName || facility!.name, fence: { point, radius }, user };
  });

  constructor() {
    void loadIcons();
  }

  /** Restarts the app, which also asks for the location again. */
  protected retry() {
    location.assign(DEFAULT_ROUTE);
  }

  protected logout() {
    return this.authentication.logout();
  }

  protected changeFacility(facilityId: string) {
    return this.authentication.switchToFacility({ facilityId });
  }

  /** On phones this needs the package capacitor-native-settings. */
  protected async openSettings({ optionAndroid, optionIOS }: { optionAndroid: string; optionIOS: string }) {
    const { registerPlugin } = await import('@capacitor/core');
    await registerPlugin<NativeSettings>('NativeSettings').open({ optionAndroid, optionIOS });
  }
}
