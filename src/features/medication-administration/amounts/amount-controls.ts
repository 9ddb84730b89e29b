/*
 * Takes in how much comes from one package and shows the sum of the packages beside the prescribed
 * dose. VrmAmount writes to the form control it is given, and the type of its row decides between
 * a number with step buttons and a field for a total. VrmAmountTotal only reads the rows that its
 * parent passes. Both get the medication and its context from the same kind of source.
 */
import { Component, computed, input } from '@angular/core';
import { FieldTree, FormField } from '@angular/forms/signals';
import { toTotalString } from '../../../core/doses/amounts';
import { Exact } from '../../../core/doses/exact';
import { medicationDose } from '../../../core/doses/texts';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmAmountInputComponent } from '../../medications/public/amount-input';
import type { AmountRow, AmountSource } from './amounts';
import { VrmTotalDose } from './total-dose';

/**
 * Exact.from can come back without a value, hence the assertions on these constants.
 */
const ZERO = Exact.from(0)!;
const ONE = Exact.from(1)!;

/** The amount taken from one package: a number of tablets with buttons for one more or less, or a total. */
@Component({
  selector: 'vrm-amount',
  imports: [FormField, VrmAmountInputComponent, VrmTotalDose, VrmIcon],
  template: `
    @if (row().amountTypeId === 'qty') {
      <button type="button" class="icon-button" aria-label="One less" (click)="add(-1)">
        <vrm-icon name="minus" />
      </button>
      <vrm-amount-input amountType="qty" [form]="of().context.medication.formId" [formField]="control()" />
      <button type="button" class="icon-button" aria-label="One more" (click)="add(1)"><vrm-icon name="plus" /></button>
    } @else {
      <vrm-total-dose [formField]="control()" [of]="of()" [row]="row()" />
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--vrm-2);
    }
    :is(vrm-amount-input, vrm-total-dose) {
      flex: 1;
      min-width: 0;
    }
    .icon-button {
      margin-top: var(--vrm-1);
      border: 1px solid var(--vrm-control-edge);
    }
  `,
})
export class VrmAmount {
  readonly of = input.required<AmountSource>();
  readonly row = input.required<AmountRow>();
  readonly control = input.required<FieldTree<string | null>>();

  /** The buttons stop at one. Half a tablet can be typed. */
  protected add(step: 1 | -1) {
    const { value } = this.control()();
    // An empty field counts as zero, so the first tap on plus gives 1.
    const now = Exact.from(value()) ?? ZERO;
    const next = step > 0 ? now.plus(ONE) : now.minus(ONE);
    // Minus does nothing at one or below, so a typed 0.5 is not raised to 1 by it. Above one, the
    // result is held at one: 1.5 less one would be 0.5 and becomes 1. Plus keeps the fraction, so
    // 0.5 becomes 1.5.
    if (step > 0 || now.compare(ONE) > 0) value.set((next.compare(ONE) < 0 ? ONE : next).toString());
  }
}

/** Shows the total of the amounts beside the prescribed dose. */
@Component({
  selector: 'vrm-amount-total',
  template: `
    <p>
      Total Amount: <b>{{ total() || '–' }}</b>
    </p>
    @if (expected(); as dose) {
      <p>
        Expected Dose: <b>{{ dose }}</b>
      </p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-1);
    }
  `,
})
export class VrmAmountTotal {
  readonly of = input.required<AmountSource>();
  readonly amounts = input.required<readonly AmountRow[]>();

  protected readonly total = computed(() => toTotalString(this.amounts(), this.of().context));
  /**
   * The dose in force comes after the spread, so it replaces any dose in the context. The template
   * leaves the line out if the text is empty.
   */
  protected readonly expected = computed(() => {
    const { inForce, context } = this.of();
    return medicationDose({ ...context, dose: inForce.dose }, context.medication);
  });
}
