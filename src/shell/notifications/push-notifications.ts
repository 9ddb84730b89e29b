/*
 * Registers a phone for push messages, takes the registration back, and opens the page of a tapped
 * message. Listening must start first, since the token arrives as an event and not as the result
 * of registering. From there it goes to the store, the device settings and the server, and after
 * the server's reply the phone joins the user's list of devices. That list and the refusals kept
 * on the phone decide whether a login registers the phone again.
 */
import { computed, effect, inject, Injectable, Injector, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { appInfo } from '../../core/device/app-info';
import { DeviceSettings } from '../../core/device/device-settings';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { logger } from '../../core/logging/logger';
import { ServiceClient } from '../../data/server/service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { UserApiActions, UserSelectors } from '../../data/session/user.state';
import {
  NotificationMenuPageActions,
  NotificationPushActions,
  PushNotificationData,
} from '../../store/communication/notifications';
import { selectUserProfile, UserProfile } from '../../store/session/user-profile';

/** Push notifications on phones. In a browser nothing here has any effect. */
@Injectable({ providedIn: 'root' })
export class PushNotifications {
  private readonly authentication = inject(AuthenticationService);
  private readonly injector = inject(Injector);
  private readonly device = inject(DeviceSettings);
  private readonly phone = inject(PhoneBridge);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly users = inject(ServiceClient).service('users');
  private readonly user = this.store.selectSignal(selectUserProfile);
  private readonly facilityId = this.store.selectSignal(UserSelectors.selectFacilityId);
  private readonly isSignedIn = this.store.selectSignal(UserSelectors.selectIsAuthenticated);
  /** Logging out ends the messages to this phone, and so does a colleague who logs in. */
  private readonly isMissed = computed(() => {
    // Without a user all three are undefined, and the result is false.
    const { id, receivePushNotifications, fcmDevices } = this.user() ?? {};
    const isKnown = fcmDevices?.some(({ deviceId }) => deviceId === appInfo.deviceId);
    // Refusals are kept for each user of the phone: with ["u1"] in the list, u1 is left alone
    // while u2 can still be registered.
    const isWanted = receivePushNotifications && !this.device.get('PUSH_DECLINED_BY').includes(id!);
    // A profile without a list of devices counts as one that doesn't know this phone.
    return this.isSignedIn() && !!isWanted && !isKnown;
  });

  /** Listens as long as the app runs, because a message can be tapped while nobody is signed in. */
  async listen() {
    if (this.phone.platform === 'web') return;
    const { PushNotifications: push } = await this.phone.pushNotifications();
    await push.addListener('pushNotificationActionPerformed', ({ notification }) => void this.open(notification.data));
    await push.addListener('pushNotificationReceived', ({ data }) =>
      this.store.dispatch(NotificationPushActions.notificationReceived({ data })),
    );
    await push.addListener('registration', ({ value }) => void this.saveToken(value));
    await push.addListener('registrationError', (error) =>
      logger.error('Error on PushNotification registration', { error }),
    );
    // Comes after the listeners, or the token could arrive before anyone waits for it. The
    // injector is passed because the injection context is gone after an await. Registering reads
    // the user, and untracked keeps that from running the effect at every change of the profile. A
    // failed attempt is repeated only after the value has been false in between.
    effect(() => void (this.isMissed() && untracked(() => this.register())), { injector: this.injector });
  }

  async hasPermission() {
    if (this.phone.platform === 'web') return false;
    const { PushNotifications: push } = await this.phone.pushNotifications();
    return (await push.checkPermissions()).receive === 'granted';
  }

  /** The phone replies with its token, which `listen` receives. */
  async register() {
    if (this.phone.platform === 'web') return;
    // Registering withdraws an earlier refusal, even if the phone then denies the permission.
    this.decline(false);
    try {
      const { PushNotifications: push } = await this.phone.pushNotifications();
      let { receive } = await push.checkPermissions();
      // Matches "prompt" and "prompt-with-rationale". After a denial the user is not asked again,
      // and only the warning below is logged.
      if (receive.startsWith('prompt')) ({ receive } = await push.requestPermissions());
      if (receive === 'granted') await push.register();
      else logger.warn('Permission to receive push notifications not granted');
    } catch (error) {
      logger.error('Failed to register FCM token', { error });
    }
  }

  async unregister() {
    const fcmToken = this.device.get('FCM_TOKEN');
    // Without a token there is nothing to take back, and no refusal is noted. A browser ends here
    // too, as no token is saved there.
    if (!fcmToken) return;
    // Must come before the phone leaves the list of devices. Otherwise it would count as missed,
    // and the effect would register it again at once.
    this.decline(true);
    try {
      await this.tell({ unregisterFcmToken: { fcmToken } });
      // Forgotten only after the server has agreed, so a failed attempt can be repeated with the
      // same token.
      this.device.set('FCM_TOKEN', null);
      this.rememberDevice(false);
    } catch (error) {
      logger.error('Failed to unregister FCM token', { error });
    }
  }

  /** Opens the page of a tapped message, in the facility that it belongs to. */
  async open({ url, id, facilityId }: PushNotificationData) {
    if (!url) return logger.warn('Unable to perform notification action, url not present', { id });
    // the tap may have started the app, which is still restoring its session
    if (!(await this.authentication.resume().catch(() => false))) return void this.router.navigateByUrl('/login');
    // Read after the session is restored, when the facility is known. A message without a facility
    // opens in the current one; with "here" open, one for "there" switches first.
    const isElsewhere = facilityId && facilityId !== this.facilityId();
    const hasOpened = isElsewhere
      ? await this.authentication.switchToFacility({ facilityId, url })
      : await this.router.navigateByUrl(url);
    // whoever stays to finish something reads it later
    if (hasOpened !== false) this.store.dispatch(NotificationMenuPageActions.readNotification(id));
  }

  private async saveToken(fcmToken: string) {
    const userId = this.user()?.id;
    if (!userId) return logger.error('User ID not found when saving FCM token');
    this.store.dispatch(UserApiActions.saveFCMToken({ userId, fcmToken }));
    // Kept before the server replies, so the token can be taken back even if that request fails.
    // The list of devices changes only on success, so after a failure the phone still counts as
    // missed.
    this.device.set('FCM_TOKEN', fcmToken);
    try {
      await this.tell({ registerFcmToken: { fcmToken } });
      this.rememberDevice(true);
    } catch (error) {
      logger.error('Failed to register FCM token', { error });
    }
  }

  /**
   * Needs a signed-in user. The user's own id is removed before it is added, so it is never there
   * twice: if u1 declines, ["u1", "u2"] becomes ["u2", "u1"], and if u1 registers, ["u2"].
   */
  private decline(isDeclined: boolean) {
    const me = this.user()!.id;
    const others = this.device.get('PUSH_DECLINED_BY').filter((id) => id !== me);
    this.device.set('PUSH_DECLINED_BY', isDeclined ? [...others, me] : others);
  }

  private tell(action: object) {
    // The body stays empty, because the change travels as an action in the query.
    return this.users.patch(this.user()!.id, {}, { query: { $actions: [action] } });
  }

  /** The server's replies to these requests don't contain the list of devices. */
  private rememberDevice(isRegistered: boolean) {
    const { deviceId } = appInfo;
    // This phone is filtered out first, so registering it twice still leaves one entry.
    const others = this.user()?.fcmDevices?.filter((device) => device.deviceId !== deviceId) ?? [];
    const user: Partial<UserProfile> = { fcmDevices: isRegistered ? [...others, { deviceId }] : others };
    // Goes to the store as if the server had sent it. With the phone in the list, it no longer
    // counts as missed.
    this.store.dispatch(UserApiActions.updateUserSuccess({ user }));
  }
}
