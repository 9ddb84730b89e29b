/*
 * Lets users edit their own account and manage push notifications on this device. The template
 * works on the values of `fields`; leaving a field runs `leave`, then `updateUser`, which marks
 * the field as touched and saves it. If the save returns a truthy value, the device is registered
 * for push notifications as well. Two signals describe the push state: the permission, read when
 * the page opens and again after each registration, and the registration, derived from the user's
 * record.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { appInfo } from '../../core/device/app-info';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { VrmPage } from '../../ui/components/page';
import { VrmTextInput } from '../../ui/controls/text-input';
import { VrmToggleItemComponent } from '../../ui/controls/toggle-item';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmCalloutComponent } from '../../ui/states/callout';
import { PushNotifications } from '../notifications/push-notifications';
import { ProfileFields } from './profile-fields';

/**
 * Taken from the parameter of `save`, so a field added there is accepted here without a second
 * list.
 */
type Field = Parameters<ProfileFields['save']>[0];

/** The user's own account. Each name is saved when the user leaves its field. */
@Component({
  selector: 'vrm-user-profile-page',
  imports: [VrmCalloutComponent, VrmPage, VrmTextInput, VrmToggleItemComponent],
  host: { class: 'ion-page' },
  templateUrl: './user-profile.page.html',
  styleUrl: './user-profile.page.css',
})
export default class UserProfilePage {
  private readonly overlays = inject(OverlayService);
  private readonly push = inject(PushNotifications);
  protected readonly fields = new ProfileFields();
  protected readonly values = this.fields.values;
  protected readonly touched = signal<Readonly<Record<string, true>>>({});

  protected readonly isNativeApp = inject(PhoneBridge).platform !== 'web';
  protected readonly hasPushNotificationPermission = signal(false);
  /**
   * Compares ids, so a user registered only on another phone gets `false` here. Without a loaded
   * user or a device list it is `false`, too.
   */
  protected readonly fcmDeviceIsRegistered = computed(
    () => !!this.fields.user()?.fcmDevices?.some(({ deviceId }) => deviceId === appInfo.deviceId),
  );

  constructor() {
    void this.push.hasPermission().then((isGranted) => this.hasPushNotificationPermission.set(isGranted));
  }

  /**
   * An overlay that opens while the user types takes the focus and returns it. That must not save an unfinished name.
   */
  protected leave(field: Field) {
    if (!document.querySelector('ion-modal, ion-popover')) this.updateUser(field);
  }

  protected updateUser(field: Field) {
    // Touched comes first, so the field counts as touched even if `save` returns a falsy value.
    this.touched.update((touched) => ({ ...touched, [field]: true }));
    if (this.fields.save(field)) void this.registerFCMDevice();
  }

  protected changePassword() {
    const load = () => import('./change-password.modal');
    return this.overlays.showModal(load, { user: this.fields.user() }, { size: 'sm' });
  }

  protected async registerFCMDevice() {
    // The permission is read only after `register` has settled, because registering can change it.
    await this.push.register();
    this.hasPushNotificationPermission.set(await this.push.hasPermission());
  }

  protected unregisterFCMDevice() {
    return this.push.unregister();
  }
}
