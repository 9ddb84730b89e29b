/*
 * Lists the amounts of a dose as rows of type, amount and strength, with a heading and optional
 * notes. The rows are computed from the amounts and from a context that holds the medication,
 * since units and strengths are written in that medication's terms. Quantities take a path of
 * their own through `quantityOf`; other types are written by `toTotalString`.
 */
import { Component, computed, input } from '@angular/core';
import { Amount, AmountContext, toTotalString } from '../../../../core/doses/amounts';
import { Exact } from '../../../../core/doses/exact';
import { formatNumber, formatOwnStrength } from '../../../../core/doses/texts';
import { lookupValue } from '../../../../core/lookups/lookups';

/** ".5" was typed, but 0.5 is never taken for 5. */
const quantityOf = ({ amount }: Amount) => {
  // Parsing first turns a typed ".5" into a number that is written with its leading zero.
  const number = Exact.from(amount);
  // Text that gives no number is shown as it was entered, so nothing recorded disappears.
  return number ? formatNumber(number) : amount;
};

/** The amounts and the packages they were taken from: "Quantity 2 (5 mg)", "Total 10 mg (5 mg)". */
@Component({
  selector: 'vrm-record-amounts',
  template: `
    <h3>{{ title() }}</h3>
    <ul>
      @for (line of lines(); track $index) {
        <li>
          <span class="soft">{{ line.type }}</span>
          <b translate="no">{{ line.amount }}</b>
          <span translate="no">{{ line.strength }}</span>
        </li>
      }
    </ul>
    @if (notes(); as notes) {
      <h3>Amount Override Notes</h3>
      <p class="prose-plain">{{ notes }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
    h3 {
      margin-top: var(--vrm-2);
      font: var(--vrm-label);
    }
    li {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: var(--vrm-3);
      padding: var(--vrm-1) 0;
      font-variant-numeric: tabular-nums;
    }
    b {
      font: var(--vrm-label);
      line-height: 1.5rem;
    }
  `,
})
export class VrmRecordAmounts {
  /** "Amount Given" */
  readonly title = input.required<string>();
  readonly amounts = input.required<readonly Amount[]>();
  /**
   * Its medication supplies the measurement and the form that strengths are written with.
   */
  readonly context = input.required<AmountContext>();
  /** Why the amount differs from the prescription. */
  readonly notes = input<string | null>();

  /**
   * Recomputed when the amounts or the context change.
   */
  protected readonly lines = computed(() => {
    const context = this.context();
    const { measurementId, formId } = context.medication;
    // Each amount is totalled by itself, so two packages stay two rows and are not added up. An
    // amount without a strength gets no brackets.
    return this.amounts().map((amount) => ({
      type: lookupValue('amountTypes', amount.amountTypeId),
      amount: amount.amountTypeId === 'qty' ? quantityOf(amount) : toTotalString([amount], context),
      strength: amount.strength && `(${formatOwnStrength(amount.strength, measurementId, formId)})`,
    }));
  });
}
