/*
 * Offers one form for writing a new announcement and for editing an existing one; the
 * `announcement` input decides which. `words` describes the fields and the two requests, and
 * `form` adds the message for invalid input. Since that message depends on the recipients, their
 * control also reports its value to the `recipients` signal.
 */
import { Component, computed, input, signal } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import type { Announcement } from '../../data/entities/records';
import { loader } from '../../data/loading/loader';
import { AnnouncementDetailPageActions, AnnouncementFormActions } from '../../store/communication/announcements';
import { textarea, fields, custom, text } from '../../ui/forms/fields';
import { VrmFormTemplate } from '../../ui/forms/form-field';
import { VrmFormModal } from '../../ui/forms/form-modal';
import { recordForm } from '../../ui/forms/record-form';
import type { RecipientOption } from './announcement-views';
import { RecipientsControl } from './recipients.control';

/**
 * The recipients exist beside the record's own fields because only the request that creates an
 * announcement sends them.
 */
type Sent = Announcement & { recipients: readonly RecipientOption[] };

/** Creates or edits an announcement. The recipients can't be changed later. */
@Component({
  selector: 'vrm-announcement-form',
  imports: [FormField, RecipientsControl, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [loader]="loader" [record]="announcement()">
      <ng-template vrmFormTemplate="recipients" let-control>
        <vrm-recipients [formField]="control" (valueChange)="recipients.set($event)" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class AnnouncementForm {
  readonly announcement = input<Announcement>();
  /**
   * A copy of the control's value that serves the message in `form`. The request takes the
   * recipients from the submitted values instead.
   */
  protected readonly recipients = signal<readonly RecipientOption[]>([]);

  private readonly words = recordForm<Sent>({
    title: ['New Announcement', 'Edit Announcement'],
    fields: fields<Sent>({
      recipients: custom('To', { required: true, defaultValue: [], visibleWhen: () => !this.announcement() }),
      subject: text('Subject', { required: true }),
      body: textarea('Body', { required: true, lines: 6 }),
    }),
    permissionArea: 'communication.announcements',
    create: ({ subject, body, recipients }, params) =>
      AnnouncementFormActions.createAnnouncement({ announcement: { subject, body, recipients }, params }),
    // Picks subject and body by name, so recipients never get into an update.
    update: ({ id, changes: { subject, body }, params }) =>
      AnnouncementDetailPageActions.updateAnnouncement({ id, changes: { subject, body }, params }),
  });

  /** Which groups have members at all. */
  protected readonly loader = loader('groups', () =>
    this.announcement() ? [] : AnnouncementFormActions.loadFacilityUserGroupMembers(),
  );
  /**
   * When editing, the recipients field is hidden and the signal stays empty, so an existing
   * announcement counts as complete. A new one with 0 recipients asks for one; from the first
   * recipient on, the message points to the other fields.
   */
  protected readonly form = computed(() => {
    const isComplete = !!this.announcement() || this.recipients().length > 0;
    return { ...this.words, invalid: isComplete ? 'Check the fields in red.' : 'Add at least one recipient.' };
  });
}
