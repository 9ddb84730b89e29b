import { inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../core/device/device-settings';
import { isEqual } from '../../core/helpers/is-equal';
import { LoggerConfig } from '../../core/logging/config';
import { logger } from '../../core/logging/logger';
import { AnalyticsService } from '../../core/outside/analytics.service';
import { ErrorReports } from '../../core/outside/error-reports';
import { RequestUi } from '../requests/request-ui';
import { ApiClientService } from '../server/api-client.service';
import { isWhole } from './access-token';
import { AuthManagementService } from './auth-management.service';
import { PageFacilities } from './page-facilities';
import { AppActions, AuthenticationActions, LoginData, UserSelectors } from './user.state';

export const DEFAULT_ROUTE = '/dashboard/overview';
/** How long signing out waits for the server to end push messages to this phone. */
const GOODBYE_PATIENCE = 2000;

/** Signs in and out, and switches between facilities. */
@Injectable({ providedIn: 'root' })
export class AuthenticationService {
  private readonly store = inject(Store);
  private readonly client = inject(ApiClientService);
  private readonly device = inject(DeviceSettings);
  private readonly analytics = inject(AnalyticsService);
  private readonly errorReports = inject(ErrorReports);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly pages = inject(PageFacilities);
  private readonly user = this.store.selectSignal(UserSelectors.selectUser);
  private readonly session = this.store.selectSignal(UserSelectors.selectUserState);
  private readonly isAuthenticated = this.store.selectSignal(UserSelectors.selectIsAuthenticated);
  private resuming?: Promise<boolean>;

  async login(email: string, password: string) {
    const { login, loginSuccess, loginFail } = AuthenticationActions;
    const credentials = { strategy: 'local', email, password, description: 'email/password login' };
    await this.enter(login, loginSuccess, loginFail, () => this.client.authenticate(credentials));
    await this.router.navigateByUrl(DEFAULT_ROUTE, { replaceUrl: true });
  }

  async signup(form: Parameters<AuthManagementService['completeSignup']>[0]) {
    const { signup, signupSuccess, signupFail } = AuthenticationActions;
    const complete = this.injector.get(AuthManagementService).completeSignup;
    await this.enter(signup, signupSuccess, signupFail, async () => this.client.entered(await complete(form)));
    await this.router.navigateByUrl(DEFAULT_ROUTE, { replaceUrl: true });
  }

  /** Resumes the session of an earlier visit, once. False if nobody is signed in. Throws if the server can't tell. */
  async resume(): Promise<boolean> {
    if (this.isAuthenticated()) return true;
    const accessToken = this.device.get('ACCESS_TOKEN');
    if (!isWhole(accessToken)) {
      if (accessToken) {
        this.device.set('ACCESS_TOKEN', null);
        this.client.sessionEnded.set('expired');
      }
      return false;
    }
    return (this.resuming ??= this.resumeWith(accessToken!).finally(() => (this.resuming = undefined)));
  }

  private async resumeWith(accessToken: string) {
    const { authenticateWithStoredToken, authenticateWithStoredTokenSuccess, authenticateWithStoredTokenFail } =
      AuthenticationActions;
    try {
      await this.enter(
        authenticateWithStoredToken,
        authenticateWithStoredTokenSuccess,
        authenticateWithStoredTokenFail,
        async () => {
          const loginData = await this.client.authenticate({ strategy: 'jwt', accessToken });
          const facilityId = this.pages.toReturnToAtStart(loginData);
          if (!facilityId) return loginData;
          return this.client.authenticate({ description: 'authenticateFacilityChange', facilityId });
        },
      );
      return true;
    } catch (error) {
      if (this.device.get('ACCESS_TOKEN')) throw error;
      return false;
    }
  }

  /** Starts a new session after one has ended. The page keeps everything that was typed. */
  async continueSession(password: string) {
    const { user, facilityId } = this.session();
    const credentials = { strategy: 'local', email: user!.email, password, description: 'email/password login' };
    let loginData = await this.client.authenticate(credentials);
    if (loginData.facilityUser.facilityId !== facilityId)
      loginData = await this.client.authenticate({ description: 'authenticateFacilityChange', facilityId });
    this.renewed(loginData);
    this.loadAgain();
  }

  /** Call it when the session was renewed: permissions may have changed. */
  renewed(loginData: LoginData) {
    const { permissions } = this.session();
    this.store.dispatch(AuthenticationActions.authenticateWithStoredTokenSuccess({ loginData }));
    this.remember(loginData);
    // no event tells of records that the user may not view: open pages lack them, or go on showing outdated ones
    if (!isEqual(permissions, this.session().permissions)) this.loadAgain();
  }

  private loadAgain() {
    this.client.reconnects.update((count) => count + 1);
  }

  switchToFacility({ facilityId, url = DEFAULT_ROUTE }: { facilityId: string; url?: string }) {
    return this.enterFacility(facilityId, () => this.router.navigateByUrl(url, { onSameUrlNavigation: 'reload' }));
  }

  /**
   * Blurs the page until the new facility has loaded, and `open` has opened another page. If that fails, the app restarts.
   * Resolves to false if the user stays because of unsaved input.
   */
  async enterFacility(facilityId: string, open?: () => Promise<unknown>) {
    const { authenticateFacilityChange, authenticateFacilityChangeSuccess, authenticateFacilityChangeFail } =
      AuthenticationActions;
    const ui = this.injector.get(RequestUi);
    if (!(await ui.mayLeave('app'))) return false;
    const close = ui.busy('Switching facilities...');
    document.documentElement.classList.add('blur-effect');
    const restore = () => {
      document.documentElement.classList.remove('blur-effect');
      close();
    };
    try {
      await this.enter(
        authenticateFacilityChange,
        authenticateFacilityChangeSuccess,
        authenticateFacilityChangeFail,
        () => this.client.authenticate({ description: 'authenticateFacilityChange', facilityId }),
      );
      // loaded here because it needs all types of records, which the public pages do without
      const { FacilityInitializationService } = await import('./facility-initialization.service');
      await this.injector.get(FacilityInitializationService).initialize();
      await open?.();
      return true;
    } catch (error) {
      logger.error('Error initializing after facility change', { error });
      restore();
      await ui.failed(error, { title: 'Failed to change the facility' });
      location.assign('/');
      return true;
    } finally {
      restore();
    }
  }

  /** Ends after the connection was replaced: the next sign-in must not use that of the last user. */
  async logout({ stay = false } = {}) {
    if (!(await this.injector.get(RequestUi).mayLeave('app'))) return;
    const userId = this.user()?.id;
    this.store.dispatch(AuthenticationActions.logout({ userId }));
    await this.unregisterPushToken(userId);
    await this.client.leave();
    this.analytics.reset();
    this.errorReports.forget();
    LoggerConfig.verimoContext = {};
    await this.device.commitChanges();
    if (!stay) await this.router.navigateByUrl('/login');
  }

  private async unregisterPushToken(userId: string | undefined) {
    const fcmToken = this.device.get('FCM_TOKEN');
    if (!fcmToken || !userId) return;
    const query = { $actions: [{ unregisterFcmToken: { fcmToken } }] };
    const told = this.client.service('users').patch(userId, {}, { query });
    try {
      const patience = new Promise<false>((resolve) => setTimeout(() => resolve(false), GOODBYE_PATIENCE));
      const isTold = await Promise.race([told.then(() => true), patience]);
      if (isTold) this.device.set('FCM_TOKEN', null);
      else logger.warn('The server was not told in time that this device gets no more push messages');
    } catch (error) {
      logger.error('Failed to unregister FCM token', { error });
    }
  }

  private async enter(
    begin: () => { type: string },
    success: (payload: { loginData: LoginData }) => { type: string },
    fail: (payload: { error: unknown }) => { type: string },
    authenticate: () => Promise<LoginData>,
  ) {
    // Somebody who came back to the sign-in page is still connected, and events of the old facility still arrive.
    this.store.dispatch(AppActions.clearStore());
    this.store.dispatch(begin());
    try {
      const loginData = await authenticate();
      this.store.dispatch(success({ loginData }));
      this.remember(loginData);
    } catch (error) {
      this.store.dispatch(fail({ error }));
      throw error;
    }
  }

  private remember({ accessToken, user, facilityUser, geofenceEnforced }: LoginData) {
    // every log record names its session; of the token it contains only the claims
    Object.assign(LoggerConfig.verimoContext, { accessToken, geofenceEnforced });
    this.analytics.identify(user);
    this.errorReports.identify(user, facilityUser);
    const known = this.device.get('EMAILS_ON_THIS_DEVICE');
    this.device.set('LAST_USED_EMAIL', user.email);
    this.device.set('EMAILS_ON_THIS_DEVICE', [...new Set([...known, user.email].map((email) => email.trim()))]);
  }
}
