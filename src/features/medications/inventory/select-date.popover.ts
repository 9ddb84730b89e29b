/*
 * A small form keeps one date as a draft that starts from the initial date. The date input writes
 * to the draft, the too-late check reads it, and Submit closes the modal with it. Cancel closes
 * without a value.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { VrmDateInputComponent } from '../../../ui/controls/date-input';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';

/** Asks for a day. Closes with the start of that day, or with the unchanged initial date. */
@Component({
  selector: 'vrm-select-date-popover',
  imports: [VrmDateInputComponent],
  template: `
    <h2>{{ title() }}</h2>
    @if (instructions()) {
      <p>{{ instructions() }}</p>
    }
    <vrm-date-input [label]="title()" [latest]="latest()" [touched]="true" [(value)]="date" />
    @if (isTooLate()) {
      <p class="danger" role="alert">Date can't be in the future</p>
    }
    <div class="buttons">
      <button type="button" class="button button-outline" (click)="shown.close()">Cancel</button>
      <button
        type="button"
        class="button button-main"
        [disabled]="!date() || isTooLate()"
        (click)="shown.close(date()!)"
      >
        Submit
      </button>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-4);
      padding: var(--vrm-5);
    }
    h2 {
      font: var(--vrm-title);
    }
    .buttons {
      display: flex;
      gap: var(--vrm-2);
    }
    .button {
      flex: 1;
    }
  `,
})
export default class SelectDatePopover {
  readonly title = input('Select Date');
  readonly instructions = input('');
  readonly initialDate = input.required<string>();
  readonly latest = input<string>();

  protected readonly shown = inject<VerimoModal<string>>(VerimoModal);
  /**
   * A writable copy of the input: typing changes only this copy, and a new `initialDate` replaces
   * whatever was typed. Submit is disabled while it is empty, which is why the template can use
   * `date()!`.
   */
  protected readonly date = linkedSignal<string | null>(() => this.initialDate());

  constructor() {
    this.shown.nameBy(this.title);
  }

  /** Days that the calendar doesn't offer can still be typed. */
  protected isTooLate() {
    const date = this.date();
    const latest = this.latest();
    // Compares instants, and an equal one is still allowed. If `latest` is missing or either text
    // can't be parsed, the result is false, because comparisons with NaN are false.
    return !!date && !!latest && Date.parse(date) > Date.parse(latest);
  }
}
