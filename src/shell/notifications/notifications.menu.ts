import { Component, DestroyRef, inject, signal } from '@angular/core';
import { IonMenu } from '@ionic/angular/ion-menu';
import { Store } from '@ngrx/store';
import { NotificationMenuPageActions } from '../../store/communication/notifications';
import { showUnreadAnnouncements } from './show-unread-announcements';
import { NotificationMenuComponent } from './notification-menu.component';

/** Notifications count as read after they have been visible this long, in milliseconds. */
const READING_TIME = 3000;

/** The notification menu at the side, and unread announcements above the page. */
@Component({
  selector: 'vrm-notifications',
  imports: [IonMenu, NotificationMenuComponent],
  template: `
    <ion-menu
      menuId="notifications"
      contentId="main-content"
      side="end"
      type="overlay"
      aria-label="Notifications"
      [swipeGesture]="false"
      (ionWillOpen)="isNeeded.set(true)"
      (ionDidOpen)="startReading()"
      (ionWillClose)="stopReading()"
    >
      @defer (when isNeeded()) {
        <vrm-notification-menu />
      }
    </ion-menu>
  `,
  styles: `
    ion-menu {
      --width: min(350px, 100%);
      --background: var(--vrm-card);
    }
  `,
})
export class NotificationsMenu {
  private readonly store = inject(Store);
  protected readonly isNeeded = signal(false);
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    showUnreadAnnouncements();
    inject(DestroyRef).onDestroy(() => this.stopReading());
  }

  protected startReading() {
    this.stopReading();
    const read = () => this.store.dispatch(NotificationMenuPageActions.readNotifications());
    this.timer = setTimeout(read, READING_TIME);
  }

  protected stopReading() {
    clearTimeout(this.timer);
  }
}
