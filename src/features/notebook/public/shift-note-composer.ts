import {
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  OnInit,
  runInInjectionContext,
  signal,
  viewChild,
} from '@angular/core';
import type { Action } from '@ngrx/store';
import { v4 as uuid } from 'uuid';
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
import { DOUBLE_TAP } from '../../../ui/overlay/second-taps';
import { draftOf } from './note-drafts';

type When = Pick<ShiftNote, 'recordAt' | 'recordedBy'>;

interface Unsaved extends Partial<ShiftNote> {
  notes: string;
  /** The same for each attempt, so that the note is saved once. */
  requestId: string;
}

/**
 * Writes notes, for the `page-footer` place of a page. Time and author can be changed. While a note is being saved, the
 * next one can be written. They are saved in order, and stay here until the server has them.
 */
@Component({
  selector: 'vrm-shift-note-composer',
  imports: [VrmFormFields, VrmIcon],
  template: `
    <form novalidate autocomplete="off" (submit)="$event.preventDefault(); send()">
      @if (unsaved().length) {
        <div class="unsaved" [attr.role]="hasFailed() ? 'alert' : 'status'">
          <span [class.danger]="hasFailed()">{{ hasFailed() ? 'Not saved' : 'Saving...' }}</span>
          @if (hasFailed()) {
            <button type="button" class="text-link" (click)="save()">Try Again</button>
          }
          @for (note of unsaved(); track note) {
            <p class="prose-plain">{{ note.notes }}</p>
          }
        </div>
      }
      @if (isOpen()) {
        <vrm-form-fields [id]="'when'" [items]="items" [tree]="draft.tree" />
      }
      <div class="line">
        <button
          type="button"
          class="icon-button"
          aria-label="Date, time and author"
          [attr.aria-expanded]="isOpen()"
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
            [value]="text()"
            (input)="text.set($any($event.target).value)"
          ></textarea>
        </label>
        <button type="submit" class="send" aria-label="Save note"><vrm-icon name="send" /></button>
      </div>
    </form>
  `,
  styleUrl: './shift-note-composer.css',
})
export class VrmShiftNoteComposer implements OnInit {
  /** The resident of the notes, or `null` for notes about the facility. */
  readonly residentId = input.required<string | null>();
  /** The page event that saves it. */
  readonly create = input.required<(event: { shiftNote: Partial<ShiftNote>; params: RequestParams }) => Action>();

  private readonly injector = inject(Injector);
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly submit = sender();
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  protected readonly text = signal('');
  protected readonly isOpen = signal(false);
  protected readonly unsaved = signal<readonly Unsaved[]>([]);
  protected readonly hasFailed = signal(false);
  private isSaving = false;
  /** When the last note left the field. */
  private sentAt = -Infinity;
  /** A note that could not be saved and was put back into the field. */
  private returned?: Unsaved;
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
    keepInput(() => !!this.text() || this.unsaved().length > 0, { endsWithPage: () => false });
  }

  ngOnInit() {
    // read only once, because a page in the background may get the id of another resident
    this.text.set(runInInjectionContext(this.injector, () => draftOf(this.residentId(), () => this.unsent())));
  }

  private unsent() {
    const failed = this.hasFailed() ? this.unsaved().map(({ notes }) => notes) : [];
    return [...failed, this.text()].filter(Boolean).join('\n\n');
  }

  protected toggle() {
    this.draft.reset('recordAt', 'recordedBy');
    this.isOpen.update((isOpen) => !isOpen);
  }

  protected async send() {
    const notes = this.text().trim();
    // a double tap
    if (!notes && (this.isSaving || performance.now() - this.sentAt < DOUBLE_TAP)) return;
    if (!notes || (this.isOpen() && this.draft.tree().invalid())) {
      await this.overlay.showAlert(INVALID_FORM_MESSAGE, { title: 'Form fields invalid' });
      return this.field().nativeElement.focus();
    }
    const { recordAt, recordedBy } = this.draft.record();
    const isChosen = this.isOpen() && !this.draft.untouchedTimes().length;
    const requestId = this.returned?.notes === notes ? this.returned.requestId : uuid();
    const note = { residentId: this.residentId(), notes, recordedBy, ...(isChosen && { recordAt }), requestId };
    this.unsaved.update((all) => [...all, note]);
    this.text.set('');
    this.sentAt = performance.now();
    this.isOpen.set(false);
    this.draft.reset('recordAt', 'recordedBy');
    await this.save();
  }

  protected async save() {
    if (this.isSaving) return;
    this.isSaving = true;
    this.hasFailed.set(false);
    for (let note = this.unsaved()[0]; note && !this.hasFailed(); note = this.unsaved()[0]) {
      const { requestId, ...shiftNote } = note;
      if (await this.submit((params) => this.create()({ shiftNote, params }), { requestId }))
        this.unsaved.update(([, ...others]) => others);
      else this.hasFailed.set(true);
    }
    this.isSaving = false;
    if (this.hasFailed() && this.unsaved().length === 1 && !this.text()) this.takeBack(this.unsaved()[0]!);
  }

  /** Puts a note that could not be saved back into the field, where it can be changed before the next attempt. */
  private takeBack(note: Unsaved) {
    this.returned = note;
    this.text.set(note.notes);
    this.unsaved.set([]);
    if (!note.recordAt) return;
    this.isOpen.set(true);
    this.draft.set(note as When);
  }
}
