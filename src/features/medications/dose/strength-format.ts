import { Component } from '@angular/core';

/** Explains the valid formats, after a strength was entered in another one. */
@Component({
  selector: 'vrm-strength-format',
  host: { class: 'callout callout-info', role: 'status' },
  template: `
    <div class="prose">
      <p>The medication strength can look like any of the following:</p>
      <ul>
        <li>Whole numbers: 1, 10, 100</li>
        <li>Decimals: 0.5, 1.5, 10.5</li>
        <li>Ranges: 1-10, 2-20, 3-30</li>
        <li>Ratios: 1:2, 2:3, 4:5</li>
        <li>Combinations: 1/2, 2-20/4:5</li>
      </ul>
      <p>The medication amount should not include units or parentheses.</p>
    </div>
  `,
})
export class VrmStrengthFormat {}
