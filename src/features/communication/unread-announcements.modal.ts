/*
 * Shows the announcements that wait for the user's confirmation as cards in a modal. The cards are
 * read live from the store, and confirming one only dispatches an action with its ids. Nothing is
 * removed here: a card stays until the selector stops returning it, and after the last one the
 * placeholder appears. The same list feeds `isChanged`, which marks cards whose text is no longer
 * the one the user opened.
 */
import { Component, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { AnnouncementsSelectors, UnreadAnnouncementModalActions } from '../../store/communication/announcements';
import { VrmIcon } from '../../ui/components/icon';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { RelativeTimePipe } from '../../ui/pipes/date-pipes';
import { VrmEditedBy } from '../../ui/people/edited-by';
import { VrmPillComponent } from '../../ui/states/pill';
import { asOpened } from '../../ui/lists/as-opened';
import { byText } from './announcement-views';
import { ConfirmButtonComponent } from './confirm-button.component';

/** Announcements that the user hasn't confirmed. Confirmed ones leave the list. */
@Component({
  selector: 'vrm-unread-announcements',
  imports: [
    ConfirmButtonComponent,
    VrmEditedBy,
    VrmPillComponent,
    RelativeTimePipe,
    VrmPlaceholder,
    VrmIcon,
    VrmModalFrame,
  ],
  // keeps the area's colors above any page
  host: { 'data-area': 'communication' },
  template: `
    <vrm-modal-frame title="New/Unread Announcements" (closeClicked)="frame.close()">
      <ul class="rows">
        @for (card of cards(); track card.id) {
          <li>
            <vrm-icon name="bullhorn" />
            <div class="row-text">
              <b>{{ card.subject }}</b>
              <span>{{ card.createdBy }} ({{ card.date | relativeTime }})</span>
              <vrm-edited-by [of]="card" />
            </div>
            @if (isChanged(card)) {
              <vrm-pill color="warning" icon="alert" text="Changed since you opened this" [format]="false" />
            }
            <p class="prose-plain">{{ card.body }}</p>
            <vrm-confirm-button [subject]="card.subject" (confirmed)="confirm(card)" />
          </li>
        } @empty {
          <li>
            <vrm-placeholder icon="bullhorn" title="Great job! You've read all your announcements!">
              Tap the close button to get back to what you were doing.
            </vrm-placeholder>
          </li>
        }
      </ul>
    </vrm-modal-frame>
  `,
  styles: `
    li > vrm-icon {
      color: var(--vrm-area-ink);
    }
    p,
    vrm-placeholder {
      flex-basis: 100%;
      overflow-wrap: anywhere;
    }
    vrm-confirm-button {
      margin: var(--vrm-2) 0 0 auto;
      text-transform: uppercase;
    }
  `,
})
export default class VrmUnreadAnnouncementsModal {
  /**
   * The modal around this content. The template closes it through this when the frame's close
   * button is used.
   */
  protected readonly frame = inject(VerimoModal);
  private readonly store = inject(Store);
  /**
   * Stays connected to the store while the modal is open, so announcements that arrive meanwhile
   * join the list.
   */
  protected readonly cards = this.store.selectSignal(AnnouncementsSelectors.selectAnnouncementsCards);
  /**
   * Gets the signal itself rather than its current value, so that later states of the list can be
   * compared too. `byText` looks at subject and body, so a change in any other field of a card
   * raises no warning.
   */
  protected readonly isChanged = asOpened(this.cards, () => '', byText);

  /**
   * The parameter type is taken from the signal, so it follows the selector if the shape of its
   * cards changes. The template passes no `isRead` to the button, which therefore keeps reading
   * "Confirm"; the user sees the success by the card leaving the list.
   */
  protected confirm({ id, acknowledgementId }: ReturnType<typeof this.cards>[number]) {
    this.store.dispatch(UnreadAnnouncementModalActions.acknowledgeAnnouncement(id, acknowledgementId));
  }
}
