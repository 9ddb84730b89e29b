import { Component, ElementRef, inject, input, OnInit, viewChild } from '@angular/core';
import { INVALID_FORM_MESSAGE } from '../../../core/constants/invalid-form';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmFormFields } from '../../../ui/forms/form-fields';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { DOUBLE_TAP } from '../../../ui/overlay/second-taps';
import { CreateNote, NoteDraft, NoteDrafts } from './note-drafts';

/**
 * Writes notes, for the `page-footer` place of a page. Time and author can be changed. While a note is being saved, the
 * next one can be written. They are saved in order, and stay here until the server has them.
 */
@Component({
  selector: 'vrm-shift-note-composer',
  imports: [VrmFormFields, VrmIcon],
  template: `
    <form novalidate autocomplete="off" (submit)="$event.preventDefault(); send()">
      @if (draft.unsaved().length) {
        <div class="unsaved" [attr.role]="draft.hasFailed() ? 'alert' : 'status'">
          <span [class.danger]="draft.hasFailed()">{{ draft.hasFailed() ? 'Not saved' : 'Saving...' }}</span>
          @if (draft.hasFailed()) {
            <button type="button" class="text-link" (click)="draft.save(create())">Try Again</button>
          }
          @for (note of draft.unsaved(); track note) {
            <p class="prose-plain">{{ note.notes }}</p>
          }
        </div>
      }
      @if (draft.isOpen()) {
        <vrm-form-fields [id]="'when'" [items]="draft.items" [tree]="draft.when.tree" />
      }
      <div class="line">
        <button
          type="button"
          class="icon-button"
          aria-label="Date, time and author"
          [attr.aria-expanded]="draft.isOpen()"
          (click)="draft.toggle()"
        >
          <vrm-icon [name]="draft.isOpen() ? 'chevron-down' : 'chevron-up'" />
        </button>
        <label class="field">
          <span class="unseen">Notes</span>
          <textarea
            #field
            rows="1"
            placeholder="Add notes here..."
            [value]="draft.text()"
            (input)="draft.write($any($event.target).value)"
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
  readonly create = input.required<CreateNote>();

  private readonly drafts = inject(NoteDrafts);
  private readonly overlay = inject(OverlayService);
  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');

  protected draft!: NoteDraft;
  /** When the last note left the field. */
  private sentAt = -Infinity;

  ngOnInit() {
    // read only once, because a page in the background may get the id of another resident
    this.draft = this.drafts.of(this.residentId());
  }

  protected async send() {
    const { text, isOpen, when, saving } = this.draft;
    const isEmpty = !text().trim();
    // a double tap
    if (isEmpty && (saving || performance.now() - this.sentAt < DOUBLE_TAP)) return;
    if (isEmpty || (isOpen() && when.tree().invalid())) {
      await this.overlay.showAlert(INVALID_FORM_MESSAGE, { title: 'Form fields invalid' });
      return this.field().nativeElement.focus();
    }
    this.sentAt = performance.now();
    await this.draft.finish(this.create());
  }
}
