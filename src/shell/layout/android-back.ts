import { DestroyRef, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { PhoneBridge } from '../../core/device/phone-bridge';
import { PageFacilities } from '../../data/session/page-facilities';

/** Android's "Back" on the first page of an area puts the app into the background. Call it in the frame of all areas. */
export function minimizeOnLastBack() {
  const phone = inject(PhoneBridge);
  const pages = inject(NavController);
  const facilities = inject(PageFacilities);
  if (phone.platform !== 'android') return;
  const goBack = async () => {
    if (!(await facilities.phoneBack(() => pages.pop()))) await (await phone.app()).App.minimizeApp();
  };
  // in place of Ionic's own handler, whose priority is 0; "Back" must also work while this one asks about unsaved input
  const back = inject(Platform).backButton.subscribeWithPriority(1, () => void goBack());
  inject(DestroyRef).onDestroy(() => back.unsubscribe());
}
