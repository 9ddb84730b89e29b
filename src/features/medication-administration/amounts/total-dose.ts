import { Component, computed, input, linkedSignal, model } from '@angular/core';
import { asDosed, asRecorded, asShown } from '../../../core/doses/amount-rows';
import { doseMeasurement, totalMeasurement } from '../../../core/doses/amounts';
import { isOptionsDose } from '../../../core/doses/dose';
import { countedIn } from '../../../core/doses/units';
import { Control } from '../../../ui/controls/control';
import { VrmDoseAmountComponent } from '../../medications/public/dose-amount';
import type { AmountRow, AmountSource } from './amounts';

/**
 * The total dose, in the unit of the prescription, so that nobody has to calculate that 14 units are 0.14 mL. It is
 * stored in the unit of the package.
 */
@Component({
  selector: 'vrm-total-dose',
  imports: [VrmDoseAmountComponent],
  template: `
    @let context = of().context;
    <vrm-dose-amount
      label="Total Dose"
      [disabled]="disabled()"
      [errors]="errors()"
      [formId]="context.medication.formId"
      hint=""
      [measurementId]="measurement()"
      [options]="options()"
      [required]="required()"
      [strength]="row().strength"
      [strengthMeasurement]="context.medication.measurementId"
      [touched]="touched()"
      [value]="typed()"
      (touch)="touch.emit()"
      (valueChange)="type($event)"
    />
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmTotalDose extends Control<string | null> {
  readonly value = model<string | null>(null);
  readonly of = input.required<AmountSource>();
  readonly row = input.required<AmountRow>();

  private readonly item = computed(() => {
    const { availableInventoryItems, inventoryUsedForAmount = [] } = this.of();
    const { medicationInventoryItemId } = this.row();
    return [...availableInventoryItems, ...inventoryUsedForAmount].find(({ id }) => id === medicationInventoryItemId);
  });
  private readonly supplied = computed(() => totalMeasurement(this.item(), this.of().context));
  private readonly dosed = computed(() => doseMeasurement(this.of().context));
  private readonly isConverted = computed(
    () => countedIn(this.supplied()) !== countedIn(this.dosed()) && !!this.recorded('1'),
  );
  protected readonly measurement = computed(() => (this.isConverted() ? this.dosed() : this.supplied()));
  /** The prescribed options, in the unit of the dose. */
  protected readonly options = computed(() => {
    const { dose } = this.of().inForce;
    return dose && isOptionsDose(dose) && this.measurement() === this.dosed() ? dose : undefined;
  });
  /** The typed text stays as long as its value is the same. */
  protected readonly typed = linkedSignal<string | null, string | null>({
    source: this.value,
    computation: (value, before) => {
      if (!this.isConverted() || !value) return value && asShown(value, this.supplied());
      const known = [before?.value, ...(this.options() ?? [])].find((text) => text && this.toValue(text) === value);
      return known ?? asDosed({ ...this.row(), amount: value }, this.of().context) ?? value;
    },
  });
  protected type(text: string | null) {
    this.typed.set(text);
    this.value.set(this.toValue(text));
  }

  /** A text that doesn't convert must not be stored as an amount in the package's unit. */
  private toValue(text: string | null) {
    return text && this.isConverted() ? (this.recorded(text) ?? '0') : text;
  }

  private recorded(text: string) {
    return asRecorded(text, this.row(), this.item(), this.of().context);
  }
}
