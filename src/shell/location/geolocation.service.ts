import { inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { GeolocationPosition } from '@capacitor/geolocation';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';
import { Geolocation, geolocationFeature, GeolocationActions } from '../../data/session/geolocation.state';
import { setSplashText } from '../startup/splash';

/** "disabled": location services are off; "denied": this app may not use them. */
export type LocationServicesState = 'prompt' | 'granted' | 'denied' | 'disabled';

const PATIENCE = 20_000;
const request = { enableHighAccuracy: true, timeout: PATIENCE, maximumAge: 0 };
/** An older position must not decide who may enter. */
const FRESH = 10_000;
/**
 * Seconds after which a new request is worthwhile. Failures expire sooner, because the user may have just switched
 * location services on.
 */
const STALE_AFTER = { success: 60, other: 10 };

/** Keeps the device's location, which is sent with every call. The server decides whether it is permitted. */
@Injectable({ providedIn: 'root' })
export class GeolocationService {
  readonly locationServicesState = signal<LocationServicesState>('prompt');
  private readonly store = inject(Store);
  private readonly phone = inject(PhoneBridge);
  readonly geolocation = this.store.selectSignal(geolocationFeature.selectGeolocation);
  private lastAttempt = 0;
  /** A slow device answers late and only once, so the next attempt uses the pending request. */
  private pending?: Promise<GeolocationPosition>;
  private isListening = false;

  initialize() {
    void this.getCurrentGeolocation();
    if (this.isListening) return;
    this.isListening = true;
    document.addEventListener('click', () => {
      const { status } = this.geolocation();
      const age = (Date.now() - this.lastAttempt) / 1000;
      if (age > (status === 'success' ? STALE_AFTER.success : STALE_AFTER.other)) void this.getCurrentGeolocation();
    });
  }

  /** Resolves after an attempt, whether it succeeded or not. The server decides what follows. */
  async waitForGeolocation() {
    if (this.geolocation().status === 'success' && Date.now() - this.lastAttempt < FRESH) return;
    setSplashText('Determining your location...');
    const { status } = await this.getCurrentGeolocation();
    if (status === 'error') setSplashText('An error occurred getting your location');
  }

  async getCurrentGeolocation(): Promise<Geolocation> {
    this.lastAttempt = Date.now();
    const state = await this.askPermission();
    this.locationServicesState.set(state);
    if (state === 'denied' || state === 'disabled') return this.fail(`Location services are ${state}`);
    if (!['success', 'loading'].includes(this.geolocation().status)) this.save({ status: 'loading', location: {} });
    try {
      this.pending ??= this.phone.geolocation().then(({ Geolocation }) => Geolocation.getCurrentPosition(request));
      const position = await within(PATIENCE, this.pending);
      if (!position) {
        logger.warn('Getting the user location is taking longer than expected');
        return this.fail('Getting the current position timed out.');
      }
      this.pending = undefined;
      const { latitude, longitude, accuracy, altitudeAccuracy, altitude, speed, heading } = position.coords;
      const location = { latitude, longitude, accuracy, altitudeAccuracy, altitude, speed, heading };
      return this.save({ status: 'success', location });
    } catch (error) {
      this.pending = undefined;
      logger.error('Error getting current geolocation', { error });
      return this.fail((error as Error | null)?.message || 'unknown error');
    }
  }

  private async askPermission(): Promise<LocationServicesState> {
    try {
      const { Geolocation } = await this.phone.geolocation();
      let { location } = await Geolocation.checkPermissions();
      // a browser asks for permission by itself when the location is requested
      if (location.startsWith('prompt') && this.phone.platform !== 'web')
        ({ location } = await Geolocation.requestPermissions());
      return location === 'prompt-with-rationale' ? 'prompt' : location;
    } catch (error) {
      logger.error('An error occurred while checking/requesting geolocation permission.', { error });
      return 'disabled';
    }
  }

  private fail(message: string) {
    return this.save({ status: 'error', message, location: {} });
  }

  private save(geolocation: Geolocation) {
    this.lastAttempt = Date.now();
    const timestamp = new Date().toISOString();
    this.store.dispatch(GeolocationActions.saveGeolocation({ geolocation: { ...geolocation, timestamp } }));
    return geolocation;
  }
}

/** The promise's result, or `undefined` if it takes too long. */
async function within<T>(time: number, promise: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<undefined>((resolve) => (timer = setTimeout(resolve, time)));
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}
