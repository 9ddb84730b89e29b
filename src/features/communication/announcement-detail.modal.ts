/*
 * Shows one announcement, lets the user confirm it and sends replies to it. The `announcement`
 * input says which one was opened, while `detail` looks that id up in the store, so later changes
 * reach the open modal. Confirming only dispatches an action, whereas `reply` also waits for the
 * outcome before it clears the field. The draft in `text` feeds both the reply and the check for
 * unsaved input.
 */
import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngrx/store';
import { keepInput } from '../../core/device/unsaved-input';
import { AnnouncementDetailPageActions } from '../../store/communication/announcements';
import { staffName } from '../../core/helpers/person-names';
import { VrmIcon } from '../../ui/components/icon';
import { sender } from '../../ui/forms/send';
import { asOpened } from '../../ui/lists/as-opened';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { VrmAvatarComponent } from '../../ui/people/avatar';
import { RelativeTimePipe } from '../../ui/pipes/date-pipes';
import { VrmCalloutComponent } from '../../ui/states/callout';
import { VrmPillComponent } from '../../ui/states/pill';
import { AnnouncementListItem, byText, selectAnnouncementListItems } from './announcement-views';
import { ConfirmButtonComponent } from './confirm-button.component';
import { VrmEditedBy } from '../../ui/people/edited-by';

/** An announcement with its replies. */
@Component({
  selector: 'vrm-announcement-detail',
  imports: [
    VrmEditedBy,
    ConfirmButtonComponent,
    RelativeTimePipe,
    VrmAvatarComponent,
    VrmCalloutComponent,
    VrmIcon,
    VrmModalFrame,
    VrmPillComponent,
  ],
  templateUrl: './announcement-detail.modal.html',
  styleUrl: './announcement-detail.modal.css',
})
export default class AnnouncementDetailModal {
  readonly announcement = input.required<AnnouncementListItem>();

  protected readonly frame = inject(VerimoModal);
  private readonly injector = inject(Injector);
  private readonly overlays = inject(OverlayService);
  private readonly send = sender({ ofForm: true });
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(selectAnnouncementListItems);
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  /** Follows corrections, readers and replies while the modal is open. If the author deletes it, everything stays. */
  protected readonly detail = linkedSignal<AnnouncementListItem | undefined, AnnouncementListItem>({
    // Runs again whenever the store's list or the input changes, and gives `undefined` once the
    // list no longer holds this id.
    source: () => this.all().find(({ id }) => id === this.announcement().id),
    // The order matters: the stored item, then the last value, then the input. If an announcement
    // with 3 replies is deleted, `stored` is undefined and `before.value` still has all 3. The
    // input alone might be older than that.
    computation: (stored, before) => stored ?? before?.value ?? this.announcement(),
  });
  /**
   * `byText` covers subject and body only, so a new reply or reader doesn't count as a change of
   * the text.
   */
  protected readonly isChanged = asOpened(
    () => [this.detail()],
    () => this.announcement().id,
    byText,
  );
  protected readonly staffName = staffName;
  protected readonly text = signal('');
  protected readonly isSending = signal(false);

  constructor() {
    // Spaces alone are not worth keeping. This matches `reply`, which trims the text and refuses
    // an empty one.
    keepInput(() => !!this.text().trim());
  }

  protected confirm() {
    // Read from `detail` rather than from the input, so an acknowledgement that reached the store
    // after opening is used.
    const { id, acknowledgementId } = this.detail();
    this.store.dispatch(AnnouncementDetailPageActions.acknowledgeAnnouncement(id, acknowledgementId));
  }

  protected openAcknowledgements() {
    const load = () => import('./acknowledgements.modal');
    return this.overlays.showModal(load, { announcement: this.announcement() }, { size: 'sm' });
  }

  /** The text stays in the field until the server has saved it. */
  protected async reply() {
    const reply = { announcementId: this.announcement().id, body: this.text().trim() };
    // `isSending` is set before the first `await`, so a second call meanwhile ends here and the
    // reply isn't posted twice.
    if (!reply.body || this.isSending()) return;
    this.isSending.set(true);
    const done = await this.send((params) => AnnouncementDetailPageActions.createReply({ reply, params }), {
      errorMessages: { title: 'Your reply was not sent' },
    });
    // After a failure the draft stays and can be sent again.
    if (done) this.text.set('');
    this.isSending.set(false);
    // Waits for the render that follows the signals above. The injector is passed explicitly,
    // because there is no injection context left after an `await`.
    afterNextRender(() => this.field().nativeElement.focus(), { injector: this.injector });
  }
}
