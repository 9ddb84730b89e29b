import { Component, input } from '@angular/core';
import { VrmIcon } from '../components/icon';

/** The dark mark for missed doses or tasks: "1 Missed". Shows nothing for 0. */
@Component({
  selector: 'vrm-missed',
  imports: [VrmIcon],
  template: `
    @if (count(); as count) {
      <span class="state state-missed"><vrm-icon name="alert" />{{ count }} Missed</span>
    }
  `,
  styles: `
    :host {
      flex: none;
    }
    :host:empty {
      display: none;
    }
  `,
})
export class VrmMissed {
  readonly count = input.required<number>();
}
