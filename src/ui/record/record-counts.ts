/*
 * Draws a wrapping row of results, each with its number above its label and an optional icon. It
 * counts nothing itself: the parent passes finished numbers, which appear in the given order. The
 * colours for missed doses need both `isBad` and a count other than 0.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import type { IconName } from '../components/icon-names';

export interface RecordCount {
  /**
   * Also identifies the entry when the list is rendered again, so it must be unique within one
   * list.
   */
  label: string;
  count: number;
  icon?: IconName;
  /** Highlights the number if it isn't 0: something was missed. */
  isBad?: boolean;
}

/** How often each result occurred for a medication. */
@Component({
  selector: 'vrm-record-counts',
  imports: [VrmIcon],
  template: `
    @for (one of counts(); track one.label) {
      <li [class.bad]="one.isBad && one.count">
        <b>
          @if (one.icon; as icon) {
            <vrm-icon [name]="icon" />
          }
          {{ one.count }}
        </b>
        {{ one.label }}
      </li>
    }
  `,
  host: { role: 'list' },
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--vrm-2);
    }
    li {
      display: block;
      flex: 1;
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
    b {
      display: flex;
      align-items: center;
      gap: var(--vrm-1);
      color: var(--vrm-text);
      font: var(--vrm-title);
      font-variant-numeric: tabular-nums;
    }
    vrm-icon {
      width: 20px;
      height: 20px;
      color: var(--vrm-text-soft);
    }
    /* the last label is the longest */
    li:last-child {
      flex-grow: 1.5;
    }
    .bad b {
      width: fit-content;
      padding-right: var(--vrm-2);
      padding-left: var(--vrm-1);
      border-radius: var(--vrm-round-s);
      background: var(--vrm-missed-tint);
    }
    .bad b,
    .bad vrm-icon {
      color: var(--vrm-missed-ink);
    }
  `,
})
export class VrmRecordCounts {
  /**
   * Pass a new array to change the numbers; a signal input doesn't notice an array changed in
   * place.
   */
  readonly counts = input.required<readonly RecordCount[]>();
}
