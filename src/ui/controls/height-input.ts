import { Component, computed, inject, input, model } from '@angular/core';
import { VrmIcon } from '../components/icon';
import { OverlayService } from '../overlay/overlay.service';
import { Control } from './control';
import { VrmNumberInput } from './number-input';

const imperial = {
  base: 12,
  parts: [
    { label: 'Feet', unit: 'ft', min: 2, max: 8 },
    { label: 'Inches', unit: 'in', min: 0, max: 11 },
  ],
};
const metric = {
  base: 100,
  parts: [
    { label: 'Meters', unit: 'm', min: 0, max: 2 },
    { label: 'Centimeters', unit: 'cm', min: 0, max: 99 },
  ],
};

/** A height in the other unit, for when the user switches. */
export const convertHeight = (height: number | null, to: 'in' | 'cm') =>
  height && Math.round(to === 'cm' ? height * 2.54 : height / 2.54);

/** A whole height in inches or centimetres, written in two parts. It converts nothing: the unit is kept beside it. */
@Component({
  selector: 'vrm-height-input',
  imports: [VrmIcon, VrmNumberInput],
  template: `
    @for (part of system().parts; track part.unit; let at = $index) {
      <vrm-number-input
        #field
        [touched]="true"
        [disabled]="disabled()"
        [errors]="complaints(field.value(), part)"
        [label]="part.label"
        [unit]="part.unit"
        [value]="shown()[at]!"
        (touch)="touch.emit()"
        (valueChange)="setPart(at, $event)"
      >
        <button
          type="button"
          class="icon-button"
          [attr.aria-label]="'Choose ' + part.label"
          [disabled]="disabled()"
          (click)="pick(at, $event)"
        >
          <vrm-icon name="chevron-down" />
        </button>
      </vrm-number-input>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--vrm-3);
    }
  `,
})
export class VrmHeightInputComponent extends Control<number | null> {
  readonly value = model<number | null>(null);
  readonly metric = input(false);

  private readonly overlay = inject(OverlayService);
  protected readonly system = computed(() => (this.metric() ? metric : imperial));
  protected readonly shown = computed(() => {
    const height = this.value() ?? 0,
      { base } = this.system();
    return [Math.floor(height / base), height % base];
  });

  /** About what stands in the field. The height itself is taken all the same. */
  protected complaints(value: number | null, { min, max }: { min: number; max: number }) {
    const isUnknown = !value && !this.value();
    if (value === null || isUnknown || (value >= min && value <= max)) return [];
    return [{ kind: 'range', message: value < min ? `Minimum value is ${min}` : `Maximum value is ${max}` }];
  }

  protected setPart(at: number, value: number | null) {
    const { base } = this.system(),
      [whole, rest] = this.shown() as [number, number];
    if (value === null || value < 0 || (at && value >= base)) return;
    this.value.set(at ? whole * base + value : value * base + rest);
  }

  protected async pick(at: number, event: Event) {
    const { min, max } = this.system().parts[at]!,
      load = () => import('./height-picker.modal').then(({ VrmHeightPickerModal }) => VrmHeightPickerModal);
    const picked = await this.overlay.showPopover<number>(load, { min, max, value: this.shown()[at] }, { event });
    if (picked !== undefined) this.setPart(at, picked);
  }
}
