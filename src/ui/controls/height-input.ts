/*
 * Edits one nullable height through two number fields, with `value` holding the total in the
 * smaller unit. `parts` splits that total for the fields and joins the pair again, or reports an
 * error in place of a value. Typing and the popover both end in `setPart`, which replaces one half
 * and keeps the other. Range complaints are separate from these errors: a height of 9 ft is
 * complained about, but still written to `value`.
 */
import { Component, computed, inject, input, model, viewChildren } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { VrmIcon } from '../components/icon';
import { OverlayService } from '../overlay/overlay.service';
import { Control } from './control';
import { VrmNumberInput } from './number-input';

/**
 * `base` is how many of the second unit make one of the first. The order of `parts` matters: index
 * 0 is multiplied by `base`, index 1 is added.
 */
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

/** Converts a height when the user switches the unit. */
export const convertHeight = (height: number | null, to: 'in' | 'cm') =>
  height && Math.round(to === 'cm' ? height * 2.54 : height / 2.54);

/** The contents of the two fields, which may not be a complete height yet. */
type Parts = readonly [whole: number | null, rest: number | null];

/** A height in whole inches or centimeters, entered in two fields. It doesn't convert: the record keeps the unit. */
@Component({
  selector: 'vrm-height-input',
  imports: [VrmIcon, VrmNumberInput],
  host: { role: 'group', '[attr.aria-labelledby]': "label() ? id + '-label' : null" },
  template: `
    @if (label()) {
      <div class="label" [id]="id + '-label'">{{ label() }}</div>
    }
    @for (part of system().parts; track part.unit; let at = $index) {
      <vrm-number-input
        #number
        [disabled]="disabled()"
        [errors]="complaints(at)"
        [label]="part.label"
        [touched]="true"
        [unit]="part.unit"
        [value]="parts()[at]!"
        (input)="setPart(at, number.value())"
        (touch)="touch.emit()"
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
    .label {
      grid-column: 1 / -1;
      font: var(--vrm-label);
    }
  `,
})
export class VrmHeightInputComponent extends Control<number | null> {
  readonly value = model<number | null>(null);
  readonly metric = input(false);

  private readonly overlay = inject(OverlayService);
  /**
   * In the order of `system().parts`, so the same index `at` finds a field and its part.
   */
  private readonly inputs = viewChildren(VrmNumberInput);
  protected readonly system = computed(() => (this.metric() ? metric : imperial));
  protected readonly parts = transformedValue<number | null, Parts>(this.value, {
    // 71 inches become 5 and 11. Null becomes 0 and 0, which `complaints` has to allow for.
    format: (height) => [Math.floor((height ?? 0) / this.system().base), (height ?? 0) % this.system().base],
    parse: ([whole, rest]) => {
      const { base } = this.system();
      // Unreadable text leaves a field's number as it was, so the pair alone would look valid.
      const error = this.inputs().flatMap((input) => input.textErrors());
      if (error.length) return { error };
      if (whole === null && rest === null) return { value: null };
      // 120 centimeters beside a meter are a typo, and the previous height must not be saved in its place
      if ((whole ?? 0) < 0 || (rest ?? 0) < 0 || (rest ?? 0) >= base) return { error: { kind: 'height' } };
      // 5 and 11 give 5 * 12 + 11 = 71. One empty field counts as 0: 5 ft alone gives 60.
      return { value: (whole ?? 0) * base + (rest ?? 0) };
    },
  });

  protected complaints(at: number) {
    const { min, max } = this.system().parts[at]!;
    const value = this.parts()[at] ?? null;
    // Without this, a blank height, shown as 0 and 0, would be told that 0 feet is below the
    // minimum of 2.
    const isUnknown = this.value() === null && !value;
    if (value === null || isUnknown || (value >= min && value <= max)) return [];
    return [{ kind: 'range', message: value < min ? `Minimum value is ${min}` : `Maximum value is ${max}` }];
  }

  /**
   * The browser's `input` event bubbles up from the inner field, which has parsed its text by
   * then, so the template passes the new number.
   */
  protected setPart(at: number, value: number | null) {
    const [whole, rest] = this.parts();
    this.parts.set(at ? [whole, value] : [value, rest]);
  }

  protected async pick(at: number, event: Event) {
    const { label, min, max } = this.system().parts[at]!;
    const load = () => import('./height-picker.modal');
    const inputs = { title: label, min, max, value: this.parts()[at] };
    // below the whole field, not below its button
    const ionShadowTarget = (event.target as Element).closest('vrm-number-input');
    const below = new CustomEvent('pick', { detail: { ionShadowTarget } });
    const picked = await this.overlay.showPopover<number>(load, inputs, { event: below, size: 'cover' });
    // Compared with `undefined` because 0 is a number that can be picked.
    if (picked === undefined) return;
    // Comes before `setPart`, whose parsing reads the text errors of this same field.
    this.inputs()[at]!.value.set(picked); // replaces what was typed
    this.setPart(at, picked);
  }
}
