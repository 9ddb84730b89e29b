/*
 * Opens the form of one fixed demo record by navigating to its route; the page itself only offers
 * the button.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { VrmDemoFrame } from './demo-frame';
import { samples } from './samples';

@Component({
  selector: 'vrm-california-601-demo-page',
  imports: [VrmDemoFrame],
  host: { class: 'ion-page' },
  template: `<vrm-demo-frame button="Show CA LIC-601" title="California LIC-601" (started)="open601Form()" />`,
})
export default class VrmCalifornia601DemoPage {
  private readonly router = inject(Router);

  /**
   * The array elements become path segments: /experiments/california-601-demo/, the form id, then
   * /form.
   */
  protected open601Form() {
    return this.router.navigate(['/experiments/california-601-demo', samples.formId, 'form']);
  }
}
