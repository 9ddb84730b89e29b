import { Component, computed, input, model } from '@angular/core';
import { quantityFromTotal, toldOtherwise } from '../../../core/doses/amounts';
import { checkAmount } from '../../../core/doses/checks';
import { Form, pieceFor } from '../../../core/doses/pieces';
import { drugsIn, Measurement, readOwnStrength } from '../../../core/doses/reading';
import { formatDose } from '../../../core/doses/texts';
import { countedIn, isVolume } from '../../../core/doses/units';
import { lookupValue } from '../../../core/lookups/lookups';
import { VrmField, VrmInput } from '../../../ui/controls/field';
import { Control } from '../../../ui/controls/control';
import { typedAmount } from '../../../ui/controls/typed-amount';
import { VrmSelect } from '../../../ui/controls/select';

/**
 * A field for one dose. It also shows how many tablets, or how many milligrams of a syrup, that makes. Validation is up
 * to the form: see `medicationStrength`, `minDose` and `maxDose` in `ui/forms/rules.ts`.
 */
@Component({
  selector: 'vrm-dose-amount',
  imports: [VrmField, VrmInput, VrmSelect],
  template: `
    @if (options()) {
      <vrm-select
        label="Amount"
        [disabled]="disabled()"
        [errors]="errors()"
        [options]="choices()"
        [required]="required()"
        [touched]="touched()"
        [(value)]="value"
        (touch)="touch.emit()"
      />
    } @else {
      <vrm-field [count]="quantity()" [of]="this">
        <input
          [vrmInput]="this"
          autocomplete="off"
          [inputMode]="isPlain() ? 'decimal' : 'text'"
          [placeholder]="example()"
          [value]="typed()"
          (change)="typed.set(value() ?? '')"
          (input)="typed.set($any($event.target).value)"
        />
        <span class="unit">{{ unit() }}</span>
      </vrm-field>
    }
  `,
  styleUrl: './amount.css',
})
export class VrmDoseAmountComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  protected readonly typed = typedAmount(this.value);
  override readonly label = input('Dose');
  override readonly hint = input('Amount taken at one time');
  readonly measurementId = input<Measurement>();
  readonly formId = input<Form>();
  /** Strength of one tablet, in `strengthMeasurement` or else in the measurement of the dose. */
  readonly strength = input<string | null>();
  readonly strengthMeasurement = input<Measurement>();
  /** If set, only these doses can be chosen. */
  readonly options = input<readonly string[]>();

  /** A dose in mg/mL is measured in milliliters. */
  private readonly counted = computed(() => countedIn(this.measurementId()));
  /** For a plain number, phones show the numeric keyboard. */
  protected readonly isPlain = computed(() => {
    const strength = readOwnStrength(this.strength(), this.strengthMeasurement() ?? this.measurementId());
    const isCombined = strength && drugsIn(strength) > 1;
    return !isCombined && !/[^\d.,\s]/.test(this.value() ?? '');
  });
  /** Only a combination has two amounts, and only if it is measured by weight. */
  protected readonly example = computed(() => {
    const unit = this.counted();
    if (unit === 'unit' || isVolume(unit)) return 'e.g. 1, 2.5';
    const [strength, measurementId] = [this.strength(), this.strengthMeasurement() ?? unit];
    const context = { medication: { strength, measurementId }, doseMeasurementId: unit };
    return `e.g. ${checkAmount('5/325', context) ? '25' : '5/325'}`;
  });
  private pieces(number: number) {
    const form = this.formId();
    return form === 'tablet' || form === 'capsule'
      ? `${lookupValue('medicationForms', form)}(s)`
      : pieceFor(form, number);
  }
  protected readonly unit = computed(() => {
    const unit = this.counted();
    return (
      (unit === 'unit' && this.pieces(Number(this.value()) || 2)) ||
      (lookupValue('measurements', unit, 'abbreviation') ?? '')
    );
  });
  protected readonly quantity = computed(() => {
    const dose = this.value();
    const strength = this.strength();
    const of = this.measurementId();
    const ofStrength = this.strengthMeasurement() ?? of;
    const otherwise = toldOtherwise(dose, strength, of, ofStrength);
    if (otherwise) return otherwise;
    const quantity = quantityFromTotal(dose, strength, of, ofStrength, this.formId());
    return quantity === undefined ? '' : `${quantity} ${this.pieces(quantity) ?? 'x'}`;
  });
  protected readonly choices = computed(() =>
    (this.options() ?? []).map((id) => ({ id, name: formatDose(id, this.measurementId(), this.formId()) })),
  );
}
