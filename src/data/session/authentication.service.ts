import { inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../core/device/device-settings';
import { LoggerConfig } from '../../core/logging/config';
import { logger } from '../../core/logging/logger';
import { AnalyticsService } from '../../core/outside/analytics.service';
import { ErrorReports } from '../../core/outside/error-reports';
import { RequestUi } from '../requests/request-ui';
import { ApiClientService } from '../server/api-client.service';
import { usablePayload } from './access-token';
import { AuthManagementService } from './auth-management.service';
import { AppActions, AuthenticationActions, LoginData, UserSelectors } from './user.state';

export const DEFAULT_ROUTE = '/dashboard/overview';
/** The server is told which phone no longer gets this user's messages, but nobody waits long for that. */
const GOODBYE_PATIENCE = 2000;

/** The ways into a session, from one facility to another, and out. */
@Injectable({ providedIn: 'root' })
export class AuthenticationService {
  private readonly store = inject(Store);
  private readonly client = inject(ApiClientService);
  private readonly device = inject(DeviceSettings);
  private readonly analytics = inject(AnalyticsService);
  private readonly errorReports = inject(ErrorReports);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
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

  /** Takes up the session of an earlier visit, once. False: nobody is signed in. It throws if the server can't tell. */
  async resume(): Promise<boolean> {
    if (this.isAuthenticated()) return true;
    const accessToken = this.device.get('ACCESS_TOKEN');
    if (!usablePayload(accessToken)) {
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
        () => this.client.authenticate({ strategy: 'jwt', accessToken }),
      );
      return true;
    } catch (error) {
      if (this.device.get('ACCESS_TOKEN')) throw error;
      return false;
    }
  }

  /** Takes up a session that has ended. The page stays as it is, with everything that was typed. */
  async goOn(password: string) {
    const { user, facilityId } = this.session();
    const credentials = { strategy: 'local', email: user!.email, password, description: 'email/password login' };
    let loginData = await this.client.authenticate(credentials);
    if (loginData.facilityUser.facilityId !== facilityId)
      loginData = await this.client.authenticate({ description: 'authenticateFacilityChange', facilityId });
    this.renewed(loginData);
    this.client.reconnects.update((count) => count + 1);
  }

  /** The same user in the same facility, perhaps with other permissions. */
  renewed(loginData: LoginData) {
    this.store.dispatch(AuthenticationActions.authenticateWithStoredTokenSuccess({ loginData }));
    this.remember(loginData);
  }

  /** Nothing of the old facility may stay in sight, and nothing half of the new one: if it fails, the app starts anew. */
  async switchToFacility({ facilityId, url = DEFAULT_ROUTE }: { facilityId: string; url?: string }) {
    const { authenticateFacilityChange, authenticateFacilityChangeSuccess, authenticateFacilityChangeFail } =
      AuthenticationActions;
    const ui = this.injector.get(RequestUi);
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
      // knows all types of records, which the public pages do without
      const { FacilityInitializationService } = await import('./facility-initialization.service');
      await this.injector.get(FacilityInitializationService).initialize();
      await this.router.navigateByUrl(url, { onSameUrlNavigation: 'reload' });
    } catch (error) {
      logger.error('Error initializing after facility change', { error });
      restore();
      await ui.failed(error, { title: 'Failed to change the facility' });
      location.assign('/');
    } finally {
      restore();
    }
  }

  /** All of it comes before the next sign-in, which would else meet a line that still belongs to the last user. */
  async logout({ stay = false } = {}) {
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
    // Whoever had to come back to the sign-in page still has a line, over which the old facility goes on sending.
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
    // every log record says for whose session it is; of the token itself it keeps only the claims
    Object.assign(LoggerConfig.verimoContext, { accessToken, geofenceEnforced });
    this.analytics.identify(user);
    this.errorReports.identify(user, facilityUser);
    const known = this.device.get('EMAILS_ON_THIS_DEVICE');
    this.device.set('LAST_USED_EMAIL', user.email);
    this.device.set('EMAILS_ON_THIS_DEVICE', [...new Set([...known, user.email].map((email) => email.trim()))]);
  }
}
