import { inject, Injectable } from '@angular/core';
import { Actions, ofType } from '@ngrx/effects';
import { DeviceSettings } from '../../core/device/device-settings';
import { settings } from '../../core/settings';
import { AppActions } from '../../data/session/user.state';
import { OverlayService } from '../../ui/overlay/overlay.service';

const minorOf = (version: string) => version.split('.').slice(0, 2).map(Number) as [major: number, minor: number];

/** Whether a version brings something new: a patch doesn't. */
export function isNewMinor(version: string, before: string) {
  const [[major, minor], [majorBefore, minorBefore]] = [minorOf(version), minorOf(before)];
  return major > majorBefore || (major === majorBefore && minor > minorBefore);
}

/** Opens the release notes: from the menu, and by themselves after an update. */
@Injectable({ providedIn: 'root' })
export class ReleaseNotes {
  private readonly device = inject(DeviceSettings);
  private readonly overlays = inject(OverlayService);
  /** Once for each sign-in. The frame around the pages is created more often. */
  private isDue = true;

  constructor() {
    // begins every session, also in another facility
    inject(Actions)
      .pipe(ofType(AppActions.clearStore))
      .subscribe(() => (this.isDue = true));
  }

  /** Whether this sign-in has to show the notes. The next calls return false. */
  takeDue() {
    const isDue = this.isDue;
    this.isDue = false;
    if (!isDue) return false;
    const before = this.device.get('RELEASE_NOTES_APP_VERSION');
    // to new users everything is new
    if (!before) this.device.set('RELEASE_NOTES_APP_VERSION', settings.version);
    return !!before && isNewMinor(settings.version, before);
  }

  show(trigger: 'manual' | 'automatic' = 'manual') {
    const load = () => import('../../features/help/release-notes/release-notes.modal');
    return this.overlays.showModalSingleton(load, { trigger }, { size: 'lg' });
  }
}
