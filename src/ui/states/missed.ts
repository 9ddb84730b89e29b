/*
 * Draws up to two marks from two independent numbers. A zero is falsy, so its mark is not
 * rendered; with both at zero the host is empty and the styles take it out of the layout, so that
 * it causes no gap in a surrounding flex row. On narrow screens two marks are stacked and made
 * smaller.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../components/icon';

/** The marks for doses or tasks that were missed or omitted: "1 Missed", "2 Omitted". Shows nothing for 0. */
@Component({
  selector: 'vrm-missed',
  imports: [VrmIcon],
  template: `
    @if (count(); as count) {
      <span class="state state-missed"><vrm-icon name="alert" />{{ count }} Missed</span>
    }
    @if (omitted(); as count) {
      <span class="state state-omitted"><vrm-icon name="minus-circle" />{{ count }} Omitted</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      flex-wrap: wrap;
      gap: var(--vrm-1);
    }
    /* one below the other, so that the numbers stay beside them */
    @media (max-width: 479px) {
      :host {
        max-width: 7.75rem;
      }
    }
    :host:empty {
      display: none;
    }
    /* Both fit where one has been: what is below a row or heading must not move when the second one appears. */
    @media (max-width: 479px) {
      :host:has(.state + .state) {
        flex-flow: column;
        gap: 1px;
        width: fit-content;
      }
      .state:not(:only-child) {
        gap: 4px;
        align-items: center;
        padding: 0 8px 0 4px;
        font-size: 0.8125rem;
        line-height: 1.0625rem;
      }
      .state:not(:only-child) vrm-icon {
        width: 16px;
        height: 16px;
      }
    }
  `,
})
export class VrmMissed {
  readonly count = input.required<number>();
  /**
   * Optional, unlike the number of missed ones: a list that knows no omissions simply gets no
   * second mark.
   */
  readonly omitted = input(0);
}
