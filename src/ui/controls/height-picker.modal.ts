import { Component, computed, inject, input } from '@angular/core';
import { VerimoModal } from '../overlay/verimo-modal';

/** A grid of numbers to tap instead of typing. Closes with the number. */
@Component({
  selector: 'vrm-height-picker-modal',
  template: `
    @for (number of numbers(); track number) {
      <button type="button" class="button" [class.button-main]="number === value()" (click)="frame.close(number)">
        {{ number }} {{ suffix() }}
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
    .button {
      padding: 0;
    }
  `,
})
export class VrmHeightPickerModal {
  readonly min = input(0);
  readonly max = input.required<number>();
  readonly step = input(1);
  readonly value = input<number>();
  readonly suffix = input('');

  protected readonly frame = inject(VerimoModal<number>);
  protected readonly numbers = computed(() => {
    const count = Math.floor((this.max() - this.min()) / this.step()) + 1;
    return Array.from({ length: count }, (_, at) => this.min() + at * this.step());
  });
}
