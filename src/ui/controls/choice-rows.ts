/*
 * Renders the options of a `RecordChoice` as labelled radio buttons or checkboxes inside one
 * fieldset. It holds no choice of its own: rows, ticks and disabled states are read from the
 * control in `of`. A change goes out through `picked`, a blur through the control's own `touch`,
 * and the tick follows once the control's `chosen` has changed.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { RecordChoice } from './record-choice';

/** Draws the options of a list as rows that can be tapped anywhere. */
@Component({
  selector: 'vrm-choice-rows',
  imports: [NgTemplateOutlet],
  template: `
    <fieldset [class.inline]="of().inline()" [attr.aria-describedby]="of().noteId" [disabled]="of().disabled()">
      @if (of().label()) {
        <legend>
          {{ of().label() }}
          @if (of().required()) {
            <span aria-hidden="true">*</span>
          }
        </legend>
      }
      <ng-content />
      @for (record of of().shown(); track of().keyOf(record); let index = $index) {
        @let context = { $implicit: record, index };
        <label class="line" [class.pictured]="of().start()">
          <input
            [type]="type()"
            [name]="of().id"
            [checked]="of().chosen().includes(of().heldOf(record))"
            [disabled]="of().asOption(record).disabled"
            (change)="picked.emit(record)"
            (blur)="of().touch.emit()"
          />
          @if (of().start(); as start) {
            <ng-container [ngTemplateOutlet]="start" [ngTemplateOutletContext]="context" />
          }
          <span>
            @if (of().drawing(); as own) {
              <ng-container [ngTemplateOutlet]="own" [ngTemplateOutletContext]="context" />
            } @else {
              <span [attr.translate]="of().asOption(record).isName ? 'no' : null">{{
                of().asOption(record).name
              }}</span>&ngsp;
              @if (of().asOption(record).aside; as aside) {
                <small class="soft">{{ aside }}</small>
              }
            }
          </span>
        </label>
      }
      @if (of().list().length && !of().found().length) {
        <p class="soft" role="status">No matches</p>
      }
      @if (of().filter()) {
        <p class="unseen" role="status">{{ of().found().length ? of().found().length + ' found' : '' }}</p>
      }
    </fieldset>
  `,
  styleUrl: './choice.css',
})
export class VrmChoiceRows<T> {
  /**
   * Its `id` becomes the `name` of all the inputs, which is what makes radio buttons exclude each
   * other. Its `noteId` is only referred to here, so the note itself has to be drawn by whoever
   * uses the rows.
   */
  readonly of = input.required<RecordChoice<T, any>>();
  /**
   * Changes only the kind of input; whether one or several records may be held is up to the
   * control.
   */
  readonly type = input.required<'radio' | 'checkbox'>();
  /**
   * Carries the whole record, and also fires when a checkbox is unticked, so the listener has to
   * work out whether to add or remove it.
   */
  readonly picked = output<T>();
}
