/*
 * Follows the unread count in the store through a signal, from which the badge and the spoken
 * label are derived separately. The directive on the button does the opening.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { NotificationsSelectors } from '../../store/communication/notifications';
import { VrmIcon } from '../components/icon';
import { VrmMenuButtonToggleDirective } from '../directives/menu-button-toggle';

/** Opens the notifications and shows the number of unread ones. */
@Component({
  selector: 'vrm-notification-button',
  imports: [VrmIcon, VrmMenuButtonToggleDirective],
  template: `
    <button type="button" class="icon-button" [attr.aria-label]="label()" vrmMenuButtonToggle="notifications">
      <vrm-icon name="bell-outline" />
      @if (unread(); as count) {
        <span class="badge">{{ count }}</span>
      }
    </button>
  `,
})
export class VrmNotificationButtonComponent {
  private readonly count = inject(Store).selectSignal(NotificationsSelectors.selectUnreadCount);
  /**
   * Replaces the button's content for screen readers, so it has to contain the number, here
   * uncapped.
   */
  protected readonly label = computed(() => (this.count() ? `Notifications, ${this.count()} unread` : 'Notifications'));
  /**
   * 99 is shown as it is, 100 as "99+". 0 is falsy and hides the badge.
   */
  protected readonly unread = computed(() => (this.count() > 99 ? '99+' : this.count()));
}
