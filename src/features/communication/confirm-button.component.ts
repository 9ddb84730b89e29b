/*
 * Draws a button that reads "Confirm" until `isRead` is true, then "Confirmed" and disabled. It
 * keeps no state: a click only emits `confirmed`, and the look changes when the parent passes a
 * new `isRead`.
 */
import { Component, input, output } from '@angular/core';
import { VrmIcon } from '../../ui/components/icon';

/** Confirms that the user has read an announcement. This can't be undone. */
@Component({
  selector: 'vrm-confirm-button',
  imports: [VrmIcon],
  template: `
    <button
      type="button"
      class="button"
      [class.button-outline]="!isRead()"
      [disabled]="isRead()"
      [attr.aria-label]="(isRead() ? 'Confirmed ' : 'Confirm ') + subject()"
      (click)="confirmed.emit()"
    >
      @if (isRead()) {
        <vrm-icon name="check" />
      }
      {{ isRead() ? 'Confirmed' : 'Confirm' }}
    </button>
  `,
  styles: `
    button {
      text-transform: inherit;
    }
  `,
})
export class ConfirmButtonComponent {
  readonly isRead = input(false);
  /**
   * Goes into the `aria-label` only, so that screen readers can tell the buttons of several
   * announcements apart.
   */
  readonly subject = input.required<string>();
  readonly confirmed = output();
}
