import { effect, inject, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../core/device/device-settings';
import { RELOAD_PAGE } from '../../core/device/reload-page';
import { UnsavedInput } from '../../core/device/unsaved-input';
import { ApiClientService } from '../../data/server/api-client.service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { PageFacilities } from '../../data/session/page-facilities';
import { UserSelectors } from '../../data/session/user.state';
import { CurrentFacility } from '../../store/session/current-facility';
import { OverlayService } from '../../ui/overlay/overlay.service';

/**
 * Follows what becomes of the session, by the server or in another tab, without losing what is being typed. Call it in the
 * frame behind the sign-in.
 */
export function keepSession() {
  const authentication = inject(AuthenticationService);
  const client = inject(ApiClientService);
  const device = inject(DeviceSettings);
  const overlays = inject(OverlayService);
  const reloadPage = inject(RELOAD_PAGE);
  const router = inject(Router);
  const unsaved = inject(UnsavedInput);

  // the server has ended the session; "Log Out" takes the same path
  effect(() => {
    if (client.signedIn()) return;
    const load = () => import('../auth/session-ended.modal');
    const isExpired = client.sessionEnded() === 'expired';
    untracked(() => {
      if (isExpired) void overlays.showModalSingleton(load, {}, { size: 'sm', anywhere: true });
      else {
        // "Log Out" has asked, and whoever no longer works here can't save anything
        unsaved.discard();
        void router.navigateByUrl('/login');
      }
    });
  });

  effect(() => {
    const renewal = client.renewal();
    if (renewal) untracked(() => authentication.renewed(renewal));
  });

  // the page has started again because of that
  const userId = inject(Store).selectSignal(UserSelectors.selectUserId);
  if (inject(PageFacilities).leftAtStart()?.userId === userId()) {
    const text = `You switched to ${inject(CurrentFacility).name()} in another tab.`;
    void overlays.showToast('info', text, { duration: 6000 });
  }

  // another tab has another session now
  const reloading = effect(() => {
    if (!device.apart() || unsaved.exists()) return;
    reloading.destroy(); // the list of unsaved input may change again before the page is gone
    untracked(reloadPage);
  });
  effect(() => {
    const apart = device.apart();
    if (apart === 'user') untracked(() => client.lock());
    if (apart === 'facility') void untracked(askToReload);
  });

  async function askToReload() {
    const question =
      'You switched to another facility in another tab. This tab has unsaved changes, which would be lost. You can ' +
      'finish them here first.';
    const texts = { title: 'Unsaved Changes', goOn: 'Discard', goBack: 'Finish Here' };
    if (!(await overlays.mayGoOn(question, texts))) return;
    unsaved.discard();
  }
}
