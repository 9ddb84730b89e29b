/*
 * Puts a fixed explanation of amounts into the shared section header. It tells the user that a
 * quantity is multiplied by the unit strength, so 2 tablets of 12.5 mg make 25 mg, while a total
 * is taken as entered. These are the two ways of entry that VrmAmount offers, so the wording has
 * to change along with them.
 */
import { Component, input } from '@angular/core';
import { VrmSectionHeaderComponent } from '../../../ui/components/section-header';

/** The heading above amounts. Tapping it shows an explanation. */
@Component({
  selector: 'vrm-amount-section-header',
  imports: [VrmSectionHeaderComponent],
  template: `
    <vrm-section-header showCloseButton [title]="title()">
      <p>
        The Amount is the amount of a drug that is/was intended to be given (a.k.a the dose) and can be represented in
        two different ways: <b>Quantity</b> and strength, or <b>Total</b> dose.
      </p>
      <h3>Quantity</h3>
      <p>
        When the <b>Amount Type</b> field is set to <b>Quantity</b>, Verimo determines the amount using a combination of
        <b>quantity</b> X <b>unit strength</b>. This is pretty common with medication forms like pills and tablets.
      </p>
      <h3>Total</h3>
      <p>
        When the <b>Amount Type</b> field is set to <b>Total</b>, Verimo determines the amount by what is entered in the
        Total field. <b>Unit Strength</b> is still the amount in a single unit if that can be determined (like with a
        pill). However, if it is not clear what the unit is (like in the case of a liquid), simply enter the same value
        you put in the <b>Total</b> field.
      </p>
      <h3>Multiple Amounts</h3>
      <p>
        Verimo allows you to add multiple amounts for those rare occasions where you may be drawing from 2 separate
        inventory items (e.g. bubble packs, bottles, etc). Again, in most cases you'll only be dealing with one amount,
        but this feature is there if you need to split the total amount in various ways.
      </p>
    </vrm-section-header>
  `,
})
export class VrmAmountSectionHeaderComponent {
  /**
   * Changes the heading alone. The explanation stays the same, so another title still has to suit
   * a text about amounts.
   */
  readonly title = input('Amount');
}
