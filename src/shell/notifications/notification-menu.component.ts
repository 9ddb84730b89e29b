/*
 * Shows the notifications that are not archived and turns taps into navigation and store actions.
 * The list is derived from the store by a computed signal, so the methods here do not edit it:
 * they dispatch an action, and the list follows when the store changes. Only the spinning button
 * and the help guide's visibility are kept in the component itself.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuController } from '@ionic/angular/menu-controller';
import { Store } from '@ngrx/store';
import { NOTIFICATION_TEMPLATES } from '../../core/notifications/notifications';
import type { AppNotification } from '../../data/entities/records';
import { NotificationMenuPageActions, NotificationsSelectors } from '../../store/communication/notifications';
import { VrmIcon } from '../../ui/components/icon';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { ScrollByKeyboard } from '../../ui/directives/scroll-by-keyboard';
import { VrmVirtualRows } from '../../ui/lists/virtual-rows';
import type { FormattedNotification } from './notification-formatter';
import { NotificationHelpComponent } from './notification-help.component';
import { VrmNotificationRow } from './notification-row';

/** How long the refresh button spins after a tap, in milliseconds. */
const SPIN = 1000;

/** The user's notifications, newest first. Tapping one opens its page. */
@Component({
  selector: 'vrm-notification-menu',
  imports: [
    IonContent,
    IonFooter,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    NotificationHelpComponent,
    ScrollByKeyboard,
    VrmIcon,
    VrmNotificationRow,
    VrmPlaceholder,
    VrmVirtualRows,
  ],
  host: { class: 'ion-page' },
  templateUrl: './notification-menu.component.html',
  styleUrl: './notification-menu.component.css',
})
export class NotificationMenuComponent {
  private readonly menus = inject(MenuController);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  /**
   * The computed list below filters before it sorts. The filter makes a new array, so the in-place
   * sort does not touch the one held by the store.
   */
  private readonly unarchived = this.store.selectSignal(NotificationsSelectors.selectUnArchived);

  /** A newer server can send some that this version has no texts for. */
  protected readonly notifications = computed(() =>
    this.unarchived()
      .filter(({ eventName }) => eventName in NOTIFICATION_TEMPLATES)
      .sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1)),
  );
  /**
   * Reflects the tap and not the progress of the request, see refresh.
   */
  protected readonly isSpinning = signal(false);
  protected readonly isHelpVisible = signal(false);

  protected closeMenu() {
    // The name has to match the id of the menu that contains this component.
    return this.menus.close('notifications');
  }

  /**
   * Takes the formatted notification, since the url exists only after formatting. Navigation is
   * not awaited, so the notification is marked as read and the menu closes even while the target
   * page is still loading.
   */
  protected performNotificationAction({ id, url }: FormattedNotification) {
    void this.router.navigateByUrl(url);
    this.store.dispatch(NotificationMenuPageActions.readNotification(id));
    return this.closeMenu();
  }

  /**
   * Needs just the id, so it also works with a notification that has not been formatted. Unlike
   * opening one, archiving leaves the menu open for the next.
   */
  protected archive({ id }: AppNotification) {
    this.store.dispatch(NotificationMenuPageActions.archiveNotification(id));
  }

  protected archiveAll() {
    this.store.dispatch(NotificationMenuPageActions.archiveAllNotifications());
  }

  /**
   * The event's target is the refresher element itself. It travels with the action, because no
   * method here ends the pull gesture.
   */
  protected pullRefresh({ target }: Event) {
    this.store.dispatch(NotificationMenuPageActions.pullRefreshNotifications(target as HTMLIonRefresherElement));
  }

  protected refresh() {
    this.isSpinning.set(true);
    // Stops the spinning after 1000 ms whether or not the new notifications have arrived, so even
    // a very quick answer gives visible feedback.
    setTimeout(() => this.isSpinning.set(false), SPIN);
    this.store.dispatch(NotificationMenuPageActions.refreshNotifications());
  }

  /**
   * Derives the new value from the current one, so the same button can open and close the guide.
   */
  protected toggleHelp() {
    this.isHelpVisible.update((isVisible) => !isVisible);
  }
}
