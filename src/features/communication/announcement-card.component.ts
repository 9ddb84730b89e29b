/*
 * Renders one announcement of a list and starts what the user can do with it. Clicks on the card,
 * its menu and its footer end in one of two ways: a modal that is imported on demand and receives
 * the announcement, or an action dispatched to the store. The card keeps no state of its own, so
 * new counts or a new read state appear when the parent passes a changed announcement. Deleting
 * asks first, and confirming both dispatches and opens the details.
 */
import { Component, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { AnnouncementsPageActions } from '../../store/communication/announcements';
import { html } from '../../ui/components/html';
import { VrmIcon } from '../../ui/components/icon';
import { VrmGeneralListItemComponent } from '../../ui/lists/general-list-item';
import type { MenuOption } from '../../ui/lists/menu-button';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { RelativeTimePipe } from '../../ui/pipes/date-pipes';
import type { AnnouncementListItem } from './announcement-views';
import { ConfirmButtonComponent } from './confirm-button.component';
import { VrmEditedBy } from '../../ui/people/edited-by';

/** An announcement in the list, with the number of readers and replies, and a menu. */
@Component({
  selector: 'vrm-announcement-card',
  imports: [VrmEditedBy, ConfirmButtonComponent, RelativeTimePipe, VrmGeneralListItemComponent, VrmIcon],
  template: `
    @let shown = announcement();
    <vrm-general-list-item
      icon="bullhorn"
      [title]="shown.subject"
      [subtitle]="shown.author + ' (' + (shown.createdAt | relativeTime) + ')'"
      [menuOptions]="options"
      (itemClick)="openAnnouncementDetail()"
      (menuOptionSelected)="choose($event)"
    >
      <vrm-edited-by [of]="shown" />
      <p class="body">{{ shown.body }}</p>
      <footer>
        <button
          type="button"
          class="button button-quiet"
          [attr.aria-label]="shown.readAcknowledgements + ' of ' + shown.totalAcknowledgements + ' have confirmed'"
          (click)="openAcknowledgements()"
        >
          <vrm-icon name="check-all" />{{ shown.readAcknowledgements }}/{{ shown.totalAcknowledgements }}
        </button>
        <span class="replies">
          <vrm-icon name="message-reply-text" />{{ shown.replies.length }}<span class="unseen"> replies</span>
        </span>
        @if (!shown.belongsToUser && shown.canConfirm) {
          <vrm-confirm-button [isRead]="shown.isRead" [subject]="shown.subject" (confirmed)="confirm()" />
        }
      </footer>
    </vrm-general-list-item>
  `,
  styles: `
    vrm-general-list-item {
      align-items: flex-start;
    }
    .body {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 3;
    }
    footer {
      display: flex;
      align-items: center;
      gap: var(--vrm-2);
      /* below the menu button */
      margin: var(--vrm-1) calc(-1 * var(--vrm-target)) calc(-1 * var(--vrm-2)) calc(-1 * var(--vrm-3));
    }
    /* a button with a border needs space below */
    footer:has(vrm-confirm-button) {
      margin-bottom: 0;
    }
    .replies {
      display: flex;
      flex: 1;
      gap: var(--vrm-2);
      color: var(--vrm-text-soft);
    }
    .replies vrm-icon {
      width: 20px;
    }
    vrm-confirm-button {
      text-transform: uppercase;
    }
  `,
})
export class AnnouncementCardComponent {
  readonly announcement = input.required<AnnouncementListItem>();
  private readonly overlays = inject(OverlayService);
  private readonly store = inject(Store);

  /**
   * The ids must match those compared in `choose`, because an option without a counterpart there
   * does nothing when selected. `as const` keeps the literal ids, while `satisfies` checks the
   * entries against `MenuOption` without widening them. Each entry names the permission that
   * belongs to it.
   */
  protected readonly options = [
    { id: 'view', label: 'View', icon: 'eye-outline', permission: 'communication.announcements.view' },
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'communication.announcements.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'communication.announcements.delete' },
  ] as const satisfies MenuOption[];

  /**
   * The menu reports the id as a plain string, so the compiler doesn't notice a misspelt one here.
   * `void` marks the promises as deliberately not awaited.
   */
  protected choose(option: string) {
    if (option === 'view') void this.openAnnouncementDetail();
    if (option === 'edit') void this.editAnnouncement();
    if (option === 'delete') void this.deleteAnnouncement();
  }

  /**
   * Three paths lead here: a click on the item, the View option and `confirm`. The import sits in
   * a function, so the code of the modal isn't requested until the overlay service calls it.
   */
  protected openAnnouncementDetail() {
    const load = () => import('./announcement-detail.modal');
    return this.overlays.showModal(load, { announcement: this.announcement() });
  }

  /**
   * The modal reads just the id of the announcement and loads the people itself; the card has no
   * more than the two counts.
   */
  protected openAcknowledgements() {
    const load = () => import('./acknowledgements.modal');
    return this.overlays.showModal(load, { announcement: this.announcement() }, { size: 'sm' });
  }

  /**
   * Passing the announcement gives the form the record that is to be edited.
   */
  protected editAnnouncement() {
    const load = () => import('./announcement.form');
    return this.overlays.showModal(load, { announcement: this.announcement() });
  }

  protected async deleteAnnouncement() {
    const question = html`"${this.announcement().subject}" will be deleted for everyone, with its replies.`;
    // Any falsy answer ends the method, so nothing is dispatched without a clear yes.
    if (!(await this.overlays.confirm(question, { title: 'Delete Announcement?', danger: true }))) return;
    // The card doesn't remove itself. It disappears when the parent's list no longer contains the
    // announcement.
    this.store.dispatch(AnnouncementsPageActions.deleteAnnouncement({ id: this.announcement().id }));
  }

  /** Confirming an announcement opens it, so that it is read in full. */
  protected confirm() {
    // Two ids are needed: that of the announcement and that of the acknowledgement record. The
    // action creator takes them as separate arguments in this order, unlike `deleteAnnouncement`,
    // which takes an object.
    const { id, acknowledgementId } = this.announcement();
    this.store.dispatch(AnnouncementsPageActions.acknowledgeAnnouncement(id, acknowledgementId));
    // The details open right after the dispatch, without waiting for the outcome of the
    // acknowledgement. The modal therefore receives the announcement as the input holds it at that
    // moment, which may still be marked unread.
    void this.openAnnouncementDetail();
  }
}
