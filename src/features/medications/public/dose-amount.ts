import { Component, computed, input, model } from '@angular/core';
import { quantityFromTotal, toldOtherwise } from '../../../core/doses/amounts';
import { Form, pieceFor } from '../../../core/doses/pieces';
import { Measurement } from '../../../core/doses/reading';
import { formatDose } from '../../../core/doses/texts';
import { countedIn, isVolume } from '../../../core/doses/units';
import { lookupValue } from '../../../core/lookups/lookups';
import { VrmField, VrmInput } from '../../../ui/controls/field';
import { Control } from '../../../ui/controls/control';
import { VrmSelect } from '../../../ui/controls/select';
import { DosePlaceholderPipe } from '../../../ui/pipes/medication-pipes';

const examples = new DosePlaceholderPipe();

/**
 * The text of one dose, and how many tablets that makes, or how many milligrams of a syrup. What is wrong with it is the business of its form: see
 * `medicationStrength`, `minDose` and `maxDose` in `ui/forms/rules.ts`.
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
          [value]="value() ?? ''"
          (input)="value.set($any($event.target).value.trim())"
        />
        <span class="unit">{{ unit() }}</span>
      </vrm-field>
    }
  `,
  styleUrl: './amount.css',
})
export class VrmDoseAmountComponent extends Control<string | null> {
  readonly value = model<string | null>(null);
  override readonly label = input('Dose');
  override readonly hint = input('Amount taken at one time');
  readonly measurementId = input<Measurement>();
  readonly formId = input<Form>();
  /** Of one tablet, in `strengthMeasurement` or else in that of the dose. */
  readonly strength = input<string | null>();
  readonly strengthMeasurement = input<Measurement>();
  /** The only doses that there are to choose from. */
  readonly options = input<readonly string[]>();

  /** A dose of something in mg/mL is counted in millilitres. */
  private readonly counted = computed(() => countedIn(this.measurementId()));
  /** For a single number, phones show only digits. */
  protected readonly isPlain = computed(() => !/[^\d.,\s]/.test(`${this.strength() ?? ''}${this.value() ?? ''}`));
  /** Only of drugs there can be two in one dose. */
  protected readonly example = computed(() => {
    const unit = this.counted();
    const isCounted = unit === 'unit' || isVolume(unit);
    return `e.g. ${isCounted ? '1, 2.5' : examples.transform(unit).replace(/,\s*$/, '')}`;
  });
  private readonly pieces = computed(() => {
    const form = this.formId();
    return form === 'tablet' || form === 'capsule'
      ? `${lookupValue('medicationForms', form)}(s)`
      : pieceFor(form, Number(this.value()) || 2);
  });
  protected readonly unit = computed(() => {
    const unit = this.counted();
    return (unit === 'unit' && this.pieces()) || (lookupValue('measurements', unit, 'abbreviation') ?? '');
  });
  protected readonly quantity = computed(() => {
    const dose = this.value();
    const strength = this.strength();
    const of = this.measurementId();
    const ofStrength = this.strengthMeasurement() ?? of;
    const otherwise = toldOtherwise(dose, strength, of, ofStrength);
    if (otherwise) return otherwise;
    const quantity = quantityFromTotal(dose, strength, of, ofStrength, this.formId());
    return quantity === undefined ? '' : `${quantity} ${this.pieces() ?? 'x'}`;
  });
  protected readonly choices = computed(() =>
    (this.options() ?? []).map((id) => ({ id, name: formatDose(id, this.measurementId(), this.formId()) })),
  );
}
