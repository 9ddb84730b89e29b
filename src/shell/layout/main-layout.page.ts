/*
 * Frames the pages behind the sign-in with the main menu, the notifications and a notice while
 * offline. Its constructor also starts what has to run as long as the frame exists: following the
 * session, Android's "Back", the timezone and the filters. The first load of the data is left to
 * the route's guard; here it is only repeated after a lost connection.
 */
import { afterNextRender, Component, effect, inject, untracked } from '@angular/core';
import { IonApp } from '@ionic/angular/ion-app';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonSplitPane } from '@ionic/angular/ion-split-pane';
import { DeviceSettings } from '../../core/device/device-settings';
import { logger } from '../../core/logging/logger';
import { ApiClientService } from '../../data/server/api-client.service';
import { FacilityInitializationService } from '../../data/session/facility-initialization.service';
import { NamedRecords } from '../../store/shared/route-loading';
import { followTimezone } from '../../store/session/current-facility';
import { mirrorFilters } from '../../store/shared/create-page-filter';
import { VrmIcon } from '../../ui/components/icon';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { NotificationsMenu } from '../notifications/notifications.menu';
import { minimizeOnLastBack } from './android-back';
import { keepSession } from './keep-session';
import { MainMenuComponent } from './main-menu.component';

/** The frame of everything behind the sign-in: the main menu and the page. */
@Component({
  selector: 'vrm-main-layout-page',
  imports: [IonApp, IonMenu, IonRouterOutlet, IonSplitPane, MainMenuComponent, NotificationsMenu, VrmIcon],
  template: `
    <ion-app [class.collapsed]="device.get('MAIN_MENU_COLLAPSED')">
      <ion-split-pane contentId="main-content" when="lg">
        <ion-menu menuId="main" contentId="main-content" type="overlay">
          <vrm-main-menu />
        </ion-menu>
        <ion-router-outlet id="main-content" [animated]="false" />
      </ion-split-pane>
      <vrm-notifications />
      @if (!client.online()) {
        <p class="offline" role="status">
          <vrm-icon name="cloud-off-outline" />
          <span><b>You are offline.</b> Check your connection. You can record again once you are back online.</span>
        </p>
      }
    </ion-app>
  `,
  styleUrl: './main-layout.page.css',
})
export class MainLayoutPage {
  /**
   * The menu changes the same setting, so frame and menu collapse together.
   */
  protected readonly device = inject(DeviceSettings);
  protected readonly client = inject(ApiClientService);

  /**
   * The helpers called here use `inject()`, so they must run synchronously in the constructor.
   * After an `await` or in a callback they would throw.
   */
  constructor() {
    const initialization = inject(FacilityInitializationService);
    const overlays = inject(OverlayService);
    // a message about a change that was lost with the connection could not be loaded any more
    afterNextRender(() => overlays.ready().catch(() => undefined));
    // Its effects end with this component, so the session is followed only while the frame is
    // there.
    keepSession();
    minimizeOnLastBack();
    followTimezone();
    // Injected just so that the instance exists; the result isn't needed here.
    inject(NamedRecords);
    mirrorFilters();
    // Catches its own failure, since nobody awaits it: the error is logged and the user stays on
    // the page. Until `reconnects()` turns truthy the effect below loads nothing, so creating the
    // frame doesn't repeat the guard's work.
    const refresh = () =>
      initialization.initialize().catch((error) => logger.error('Initialization Data Fetch Failed', { error }));
    // loads what changed while the connection was lost; reads and changes the store, which must not run it again
    effect(() => void (this.client.reconnects() && untracked(refresh)));
  }
}
