/*
 * Draws a button for each whole number from `min` to `max`, marks the one equal to `value`, and
 * closes its frame with the number that is tapped.
 */
import { Component, computed, inject, input } from '@angular/core';
import { VerimoModal } from '../overlay/verimo-modal';

/** A grid of numbers to tap instead of typing. Closes with the number. */
@Component({
  selector: 'vrm-height-picker-modal',
  template: `
    <h2>{{ title() }}</h2>
    @for (number of numbers(); track number) {
      <button type="button" class="button" [class.button-main]="number === value()" (click)="frame.close(number)">
        {{ number }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(4, 1fr);
      gap: var(--vrm-1);
      max-height: 60vh;
      padding: var(--vrm-2);
      overflow: auto;
    }
    h2 {
      grid-column: 1 / -1;
      padding: var(--vrm-1) var(--vrm-2);
      font: var(--vrm-label);
    }
    .button {
      min-width: 0;
      padding: 0;
    }
  `,
})
export default class VrmHeightPickerModal {
  readonly title = input.required<string>();
  readonly min = input(0);
  readonly max = input.required<number>();
  readonly value = input<number>();

  protected readonly frame = inject(VerimoModal<number>);
  /**
   * Both ends are included, hence the + 1: from 2 to 8 there are 8 - 2 + 1 = 7 numbers.
   */
  protected readonly numbers = computed(() =>
    Array.from({ length: this.max() - this.min() + 1 }, (_, at) => this.min() + at),
  );

  constructor() {
    // Passes the signal, not its text, because a required input has no value yet in the
    // constructor.
    this.frame.nameBy(this.title);
  }
}
