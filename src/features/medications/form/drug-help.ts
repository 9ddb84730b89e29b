import { Component } from '@angular/core';

/** Explains the fields of a drug and the drug lookup. */
@Component({
  selector: 'vrm-drug-help',
  host: { class: 'prose' },
  template: `
    <h3>Drug Lookup (Search)</h3>
    <p>
      Type a generic or a brand name: matching drugs appear while you type, each with its strengths. Add a dosage form
      to see fewer: "metformin tab".
    </p>
    <p>
      The drug that you choose fills in the fields below. RxCUI and NDC identify it and are then locked. You can still
      change strength and dosage form, because pharmacies may use other units or names.
    </p>
    <h3>Caveats</h3>
    <p class="callout callout-danger">
      The database covers nearly all drugs that are prescribed in the United States, but it may be incomplete. Compare
      the fields with what the pharmacy sent.
    </p>
    <p class="callout callout-warning">It has no directions for use. Enter schedules and instructions yourself.</p>
    <p class="callout callout-warning">Fields without data stay empty.</p>
    <h3>RxCUI</h3>
    <p>
      The RxNorm identifier of a composition: ingredient, strength and dosage form. It is rarely typed by hand, but if
      you know one, enter it and press the search button.
    </p>
    <h3>NDC</h3>
    <p>
      The National Drug Code has 10 or 11 digits and names one product of one maker, so that there are many for one
      RxCUI. Pharmacies that are connected with Verimo send it along.
    </p>
    <h3>RxNorm Name</h3>
    <p>
      The normalized name of a composition, made of ingredient, strength, route, dosage form and brand. It follows from
      the RxCUI and cannot be edited.
    </p>
    <h3>Display Name</h3>
    <p>The name shown on screen. Leave it blank for "Brand Name (Generic Name)".</p>
    <h3>Brand Name and Generic Name</h3>
    <p>
      Brand names usually begin with a capital letter (Tylenol), generic names with a small one (acetaminophen). One of
      the two is enough.
    </p>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmDrugHelp {}
