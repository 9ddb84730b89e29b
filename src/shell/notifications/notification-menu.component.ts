import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuController } from '@ionic/angular/menu-controller';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { NotificationMenuPageActions, NotificationsSelectors } from '../../store/communication/notifications';
import { VrmIcon } from '../../ui/components/icon';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { ScrollByKeyboard } from '../../ui/directives/scroll-by-keyboard';
import { FacilityDateTimePipe } from '../../ui/pipes/date-pipes';
import { FormattedNotification, formatNotification } from './notification-formatter';
import { NotificationHelpComponent } from './notification-help.component';

/** How long the refresh button spins after a tap, in milliseconds. */
const SPIN = 1000;

/** The user's notifications, newest first. Tapping one opens its page. */
@Component({
  selector: 'vrm-notification-menu',
  imports: [
    FacilityDateTimePipe,
    IonContent,
    IonFooter,
    IonHeader,
    IonItem,
    IonItemOption,
    IonItemOptions,
    IonItemSliding,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    NotificationHelpComponent,
    ScrollByKeyboard,
    VrmPlaceholder,
    VrmIcon,
  ],
  host: { class: 'ion-page' },
  templateUrl: './notification-menu.component.html',
  styleUrls: ['./notification-sign.css', './notification-menu.component.css'],
})
export class NotificationMenuComponent {
  private readonly ft = inject(FacilityTimeService);
  private readonly menus = inject(MenuController);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly unarchived = this.store.selectSignal(NotificationsSelectors.selectUnArchived);

  protected readonly notifications = computed(() => {
    this.ft.today(); // updates the times at midnight: "8:00 AM" becomes "8:00 AM on Mar 5"
    return this.unarchived()
      .flatMap((notification) => formatNotification(notification, this.ft) ?? [])
      .sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
  });
  protected readonly isSpinning = signal(false);
  protected readonly isHelpVisible = signal(false);

  protected closeMenu() {
    return this.menus.close('notifications');
  }

  protected performNotificationAction({ id, url }: FormattedNotification) {
    void this.router.navigateByUrl(url);
    this.store.dispatch(NotificationMenuPageActions.readNotification(id));
    return this.closeMenu();
  }

  protected archive({ id }: FormattedNotification) {
    this.store.dispatch(NotificationMenuPageActions.archiveNotification(id));
  }

  protected archiveAll() {
    this.store.dispatch(NotificationMenuPageActions.archiveAllNotifications());
  }

  protected pullRefresh({ target }: Event) {
    this.store.dispatch(NotificationMenuPageActions.pullRefreshNotifications(target as HTMLIonRefresherElement));
  }

  protected refresh() {
    this.isSpinning.set(true);
    setTimeout(() => this.isSpinning.set(false), SPIN);
    this.store.dispatch(NotificationMenuPageActions.refreshNotifications());
  }

  protected toggleHelp() {
    this.isHelpVisible.update((isVisible) => !isVisible);
  }
}
