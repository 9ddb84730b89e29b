import { Component, computed, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import type { Action } from '@ngrx/store';
import { INVALID_FORM_MESSAGE } from '../../../core/constants/invalid-form';
import { keepInput } from '../../../core/device/unsaved-input';
import { nowText } from '../../../core/time/clock';
import type { ShiftNote } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { Draft } from '../../../ui/forms/draft';
import { dateTime, fields, staffMember } from '../../../ui/forms/fields';
import { VrmFormFields } from '../../../ui/forms/form-fields';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';

type When = Pick<ShiftNote, 'recordAt' | 'recordedBy'>;

/** Writes a note, for the `page-footer` place of a page: now and by the user, unless told otherwise. */
@Component({
  selector: 'vrm-shift-note-composer',
  imports: [VrmFormFields, VrmIcon],
  template: `
    <form novalidate autocomplete="off" (submit)="$event.preventDefault(); send()">
      @if (isOpen()) {
        <vrm-form-fields [id]="'when'" [items]="items" [tree]="draft.tree" />
      }
      <div class="line">
        <button
          type="button"
          class="icon-button"
          aria-label="Date, time and author"
          [attr.aria-expanded]="isOpen()"
          [disabled]="isSaving()"
          (click)="toggle()"
        >
          <vrm-icon [name]="isOpen() ? 'chevron-down' : 'chevron-up'" />
        </button>
        <label class="field">
          <span class="unseen">Notes</span>
          <textarea
            #field
            rows="1"
            placeholder="Add notes here..."
            [readOnly]="isSaving()"
            [value]="text()"
            (input)="text.set($any($event.target).value)"
          ></textarea>
        </label>
        <button
          type="submit"
          class="send"
          [attr.aria-label]="isSaving() ? 'Saving...' : 'Save note'"
          [disabled]="isSaving()"
        >
          <vrm-icon [name]="isSaving() ? 'timer-sand' : 'send'" />
        </button>
      </div>
    </form>
  `,
  styleUrl: './shift-note-composer.css',
})
export class VrmShiftNoteComposer {
  /** Whom the note is about: without an id, the facility. */
  readonly residentId = input.required<string | null>();
  /** The page event that saves it. */
  readonly create = input.required<(event: { shiftNote: Partial<ShiftNote>; params: RequestParams }) => Action>();

  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly submit = sender({ ofForm: true });
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  protected readonly text = signal('');
  protected readonly isOpen = signal(false);
  protected readonly isSaving = signal(false);
  private readonly usual = computed((): Partial<When> => ({ recordedBy: this.me() }));
  protected readonly items = fields<When>({
    recordAt: dateTime('', { now: true, required: true, latest: nowText }),
    recordedBy: staffMember('Recorded By', {
      required: true,
      fixedValue: ({ recordedBy }) =>
        this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : recordedBy,
    }),
  });
  protected draft = new Draft<When>(this.items, this.usual);

  constructor() {
    keepInput(() => !!this.text());
  }

  protected toggle() {
    this.draft.reset('recordAt', 'recordedBy');
    this.isOpen.update((isOpen) => !isOpen);
  }

  /** The text stays until the server has it. */
  protected async send() {
    if (this.isSaving()) return;
    const notes = this.text().trim();
    if (!notes || (this.isOpen() && this.draft.tree().invalid())) {
      await this.overlay.showAlert(INVALID_FORM_MESSAGE, { title: 'Form fields invalid' });
      return this.field().nativeElement.focus();
    }
    const { recordAt, recordedBy } = this.draft.record();
    const isChosen = this.isOpen() && !this.draft.untouchedTimes().length;
    const shiftNote = { residentId: this.residentId(), notes, recordedBy, ...(isChosen && { recordAt }) };
    this.isSaving.set(true);
    const isSaved = !!(await this.submit((params) => this.create()({ shiftNote, params })));
    this.isSaving.set(false);
    if (!isSaved) return;
    this.text.set('');
    this.isOpen.set(false);
  }
}
