/*
 * Builds the modal form for creating or editing an announcement. Without an `announcement` input
 * it creates one, and with one it edits that record. `words` describes fields and actions once,
 * and `form` adds the message for invalid input, which depends on the picked recipients. The
 * recipients control is projected into the modal and reports its value to a signal, from which
 * `form` is computed again.
 */
import { Component, computed, input, signal } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type { Announcement } from '../../data/entities/records';
import { loader } from '../../data/loading/loader';
import { AnnouncementDetailPageActions, AnnouncementFormActions } from '../../store/organisation/announcements';
import { area, fields, own, text } from '../../ui/forms/fields';
import { VrmOwn } from '../../ui/forms/form-field';
import { VrmFormModal } from '../../ui/forms/form-modal';
import { recordForm } from '../../ui/forms/record-form';
import type { RecipientOption } from './announcement-views';
import { RecipientsControl } from './recipients.control';

/**
 * Adds the recipients to the record's type, so that the field for them is typed like the others.
 */
type Sent = Announcement & { recipients: readonly RecipientOption[] };

/** To whom it goes is asked once: later only the words can be changed. */
@Component({
  selector: 'vrm-announcement-form',
  imports: [FormField, RecipientsControl, VrmFormModal, VrmOwn],
  template: `
    <vrm-form-modal [form]="form()" [loader]="loader" [record]="announcement()">
      <ng-template vrmOwn="recipients" let-control>
        <vrm-recipients [formField]="control" (valueChange)="recipients.set($event)" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export class AnnouncementForm {
  readonly announcement = input<Announcement>();
  /**
   * A copy of the control's value, kept here because `form` lies outside the modal's own form
   * state and needs something reactive to read.
   */
  protected readonly recipients = signal<readonly RecipientOption[]>([]);

  private readonly words = recordForm<Sent>({
    title: ['New Announcement', 'Edit Announcement'],
    fields: fields<Sent>({
      recipients: own('To', { needed: true, start: [], when: () => !this.announcement() }),
      subject: text('Subject', { needed: true }),
      body: area('Body', { needed: true, lines: 6 }),
    }),
    may: 'communication.announcements',
    create: ({ subject, body, recipients }, params) =>
      AnnouncementFormActions.createAnnouncement({ announcement: { subject, body, recipients }, params }),
    // Picks only the two texts from the changes, so recipients never reach the update action.
    update: ({ id, changes: { subject, body }, params }) =>
      AnnouncementDetailPageActions.updateAnnouncement({ id, changes: { subject, body }, params }),
  });

  /** Which groups have members at all. */
  protected readonly loader = loader('groups', () =>
    this.announcement() ? [] : AnnouncementFormActions.loadFacilityUserGroupMembers(),
  );
  /**
   * A new announcement with an empty recipient list gets "Please, add recipients."; one recipient
   * is enough for the general message. Editing always gets the general one, as the recipients
   * field isn't shown then.
   */
  protected readonly form = computed(() => {
    const isComplete = !!this.announcement() || this.recipients().length > 0;
    return { ...this.words, invalid: isComplete ? 'Please, check the information.' : 'Please, add recipients.' };
  });
}
