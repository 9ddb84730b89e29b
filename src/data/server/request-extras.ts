/*
 * Builds a new object for each call from the app's constants and two store signals. The signals
 * are read at that moment, so a call after a sign-in or a move carries the new user or position.
 */
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngrx/store';
import { v4 as uuid } from 'uuid';
import { appInfo } from '../../core/device/app-info';
import { geolocationFeature } from '../session/geolocation.state';
import { UserSelectors } from '../session/user.state';

/** The user, position and device that are sent with every call. The server logs them for support. */
@Injectable({ providedIn: 'root' })
export class RequestExtras {
  private readonly store = inject(Store);
  private readonly user = this.store.selectSignal(UserSelectors.selectUser);
  private readonly geolocation = this.store.selectSignal(geolocationFeature.selectGeolocation);

  /**
   * The default is evaluated per call, so repeated attempts to create one record must pass their
   * own `requestId` to share it.
   */
  forCall(userAction?: string, requestId: string = uuid()) {
    const { version, buildNumber, deviceId, platform, deviceInfo } = appInfo;
    // Only the outer `deviceInfo` goes without the disk figures; the one inside `appInfo` keeps
    // them.
    const { diskFree, diskTotal, realDiskFree, realDiskTotal, ...device } = deviceInfo as Record<string, unknown>;
    void [diskFree, diskTotal, realDiskFree, realDiskTotal];
    return {
      requestId,
      userAction,
      userId: this.user()?.id,
      email: this.user()?.email ?? 'anonymous',
      geolocation: this.geolocation(),
      appInfo: { version, buildNumber, deviceId, deviceInfo },
      deviceId,
      deviceInfo: device,
      platform,
      version,
      buildNumber,
    };
  }
}
