/*
 * Draws gray rows in the shape of a list, with or without a round picture. The rows are hidden
 * from screen readers, which get the label of the host instead.
 */
import { Component, computed, input } from '@angular/core';

/** Placeholder rows while a list is loading. */
@Component({
  selector: 'vrm-skeleton',
  host: { role: 'status', '[attr.aria-label]': 'label()' },
  template: `
    <ul class="card rows" aria-hidden="true">
      @for (row of list(); track row) {
        <li>
          @if (portraits()) {
            <i class="bone bone-round"></i>
          }
          <span class="row-text"><i class="bone"></i><i class="bone bone-short"></i></span>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmSkeleton {
  readonly rows = input(6);
  readonly portraits = input(true);
  readonly label = input('Loading');
  /**
   * The template needs something to loop over and track: 3 rows give [0, 1, 2].
   */
  protected readonly list = computed(() => Array.from({ length: this.rows() }, (_, index) => index));
}
