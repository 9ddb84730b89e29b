/*
 * Guards the pages behind the sign-in: resumes the session, waits for the location where a
 * geofence is enforced, then loads the facility's data. Page code and icons load alongside without
 * being awaited. A failure leads to the login page with a reason and the requested address, or to
 * a page of its own for a geofence violation.
 */
import { inject } from '@angular/core';
import { ActivatedRouteSnapshot, CanActivateFn, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { logger } from '../../core/logging/logger';
import { classOf } from '../../data/server/service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { FacilityInitializationService } from '../../data/session/facility-initialization.service';
import { UserSelectors } from '../../data/session/user.state';
import { loadIcons } from '../../ui/components/icon';
import { reasonOf } from '../auth/problem';
import { SignInNotice } from '../auth/sign-in-notice';
import { GeolocationService } from '../location/geolocation.service';
import { setSplashText } from '../startup/splash';

/** Loads the code of a page early. If that fails, the router loads it again and reports the error. */
async function loadPage({ firstChild, routeConfig }: ActivatedRouteSnapshot): Promise<void> {
  // Goes down the matched routes, starting each level's component together with its child's.
  // Catching at each level keeps a failed load from becoming an unhandled rejection.
  await Promise.all([routeConfig?.loadComponent?.(), firstChild && loadPage(firstChild)]).catch(() => undefined);
}

/** Loads the records that all pages need before any page behind the sign-in opens. */
export const initDataGuard: CanActivateFn = async (route, { url }) => {
  const router = inject(Router);
  const notice = inject(SignInNotice);
  const authentication = inject(AuthenticationService);
  const initialization = inject(FacilityInitializationService);
  const geolocation = inject(GeolocationService);
  // Only the signal is taken here. Its value is read after `resume()`, when the user's state can
  // have changed.
  const geofenceEnforced = inject(Store).selectSignal(UserSelectors.selectGeofenceEnforced);
  const toLogin = router.parseUrl('/login');
  // while the records are on their way
  void loadPage(route);
  void loadIcons();
  try {
    // Without a session there is nothing to explain, so no notice is set.
    if (!(await authentication.resume())) return toLogin;
    if (geofenceEnforced()) await geolocation.waitForGeolocation();
    setSplashText('Fetching facility data...');
    await initialization.initialize();
    return true;
  } catch (error) {
    // Has to come before the logging and the notice, which are meant for other failures.
    if (classOf(error) === 'geofence-violation-error') return router.parseUrl('/geofence-violation');
    logger.error('Initialization Data Fetch Failed', { error });
    notice.text.set(`${reasonOf(error)} You are still logged in.`);
    // Keeps the address that was asked for, as the redirect replaces it.
    notice.wanted.set(url);
    return toLogin;
  }
};
