/*
 * Shows a decimal field for a package amount, with a label that depends on the amount type and a
 * unit that follows the dosage form or the measurement. Keystrokes go into `typed`, which wraps
 * the `value` model, and the change event replaces the text with the value it led to. The unit is
 * computed again whenever an input or the value changes.
 */
import { Component, computed, input, model } from '@angular/core';
import { Measurement } from '../../../core/doses/reading';
import { Form } from '../../../core/doses/pieces';
import { countedIn } from '../../../core/doses/units';
import { lookupValue } from '../../../core/lookups/lookups';
import { Control } from '../../../ui/controls/control';
import { typedAmount } from '../../../ui/controls/typed-amount';
import { VrmField, VrmInput } from '../../../ui/controls/field';
import { dosageFormName } from './dosage-form-name';

/** An amount taken from a package: a number of tablets, or a total. */
@Component({
  selector: 'vrm-amount-input',
  imports: [VrmField, VrmInput],
  template: `
    <vrm-field [label]="label() || (amountType() === 'qty' ? 'Quantity' : 'Total')" [of]="this">
      <input
        [vrmInput]="this"
        autocomplete="off"
        inputmode="decimal"
        [value]="typed()"
        (change)="typed.set(value() ?? '')"
        (input)="typed.set($any($event.target).value)"
      />
      <span class="unit">{{ unit() }}</span>
    </vrm-field>
  `,
  styleUrl: './amount.css',
})
export class VrmAmountInputComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  protected readonly typed = typedAmount(this.value);
  readonly amountType = input<'qty' | 'total' | null>('total');
  readonly form = input<Form>();
  readonly measurement = input<Measurement>();

  protected readonly unit = computed(() => {
    const unit = countedIn(this.measurement());
    // Pieces are named by their form, so 0.5 as a quantity of tablets reads "Tablets". A total in
    // `unit` is named that way too, while one in `mgml` shows "mL".
    const isCounted = this.amountType() === 'qty' || unit === 'unit';
    return isCounted
      ? dosageFormName(this.form(), this.value())
      : (lookupValue('measurements', unit, 'abbreviation') ?? '');
  });
}
