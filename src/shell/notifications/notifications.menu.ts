import { Component, DestroyRef, ElementRef, inject, signal } from '@angular/core';
import { IonMenu } from '@ionic/angular/ion-menu';
import { Store } from '@ngrx/store';
import { NotificationMenuPageActions, NotificationsSelectors } from '../../store/communication/notifications';
import { showUnreadAnnouncements } from './show-unread-announcements';
import { NotificationMenuComponent } from './notification-menu.component';

/** A notification counts as read after it has been on the screen this long, in milliseconds. */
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
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly notifications = this.store.selectSignal(NotificationsSelectors.selectEntities);
  /** When each notification that is on the screen came there. */
  private readonly shownSince = new Map<string, number>();
  private timer?: ReturnType<typeof setInterval>;

  constructor() {
    showUnreadAnnouncements();
    inject(DestroyRef).onDestroy(() => this.stopReading());
  }

  protected startReading() {
    this.stopReading();
    this.timer = setInterval(() => this.readShown(), 500);
  }

  protected stopReading() {
    clearInterval(this.timer);
    this.shownSince.clear();
  }

  private readShown() {
    const now = performance.now();
    const shown = new Set(this.wholeRows());
    for (const id of this.shownSince.keys()) if (!shown.has(id)) this.shownSince.delete(id);
    for (const id of shown) if (!this.shownSince.has(id)) this.shownSince.set(id, now);
    const read = [...this.shownSince].flatMap(([id, since]) => (now - since >= READING_TIME ? id : []));
    const notifications = this.notifications();
    const unread = read.filter((id) => notifications[id]?.status === 'unread');
    if (!unread.length) return;
    this.store.dispatch(NotificationMenuPageActions.readNotifications(unread));
    // once is enough: if it fails, they are unread the next time
    for (const id of unread) this.shownSince.set(id, Infinity);
  }

  /** The ids of the notifications that can be read as a whole. */
  private wholeRows() {
    const content = this.element.querySelector('ion-content')?.getBoundingClientRect();
    return [...this.element.querySelectorAll<HTMLElement>('[data-id]')].flatMap((row) => {
      const { top, bottom, height } = row.getBoundingClientRect();
      // in a low window, all of the menu scrolls
      const isWhole =
        content && height && top >= content.top - 1 && bottom <= Math.min(content.bottom, innerHeight) + 1;
      return isWhole ? row.dataset['id']! : [];
    });
  }
}
