/*
 * Renders the facts of a log in the order given, wrapping where there is no room, with an icon and
 * the danger color for alarming ones. They are tracked by position, because a fact has no id and
 * two of them may read the same, such as two equal observations of a body check.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPillComponent } from '../../../ui/states/pill';
import type { Fact } from '../definitions/facts';

/** The values of a log, side by side if there is room. */
@Component({
  selector: 'vrm-log-facts',
  imports: [VrmIcon, VrmPillComponent],
  template: `
    @for (fact of facts(); track $index) {
      <span class="fact" [class.alarming]="fact.isAlarming">
        @if (fact.isAlarming) {
          <vrm-icon name="alert" />
        }
        @if (fact.label) {
          <span class="label">{{ fact.label }}</span>
        }
        {{ fact.text }}
        @if (fact.tag; as tag) {
          <vrm-pill color="primary" [text]="tag" />
        }
      </span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--vrm-3);
    }
    .fact {
      font-variant-numeric: tabular-nums;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    .label {
      color: var(--vrm-text-soft);
      font-weight: 400;
    }
    .alarming,
    .alarming .label {
      color: var(--vrm-danger-ink);
    }
    vrm-icon {
      width: 20px;
      height: 20px;
      vertical-align: text-bottom;
    }
  `,
})
export class VrmLogFacts {
  /**
   * Line breaks within a text are kept by the pre-line style. An empty list renders no facts.
   */
  readonly facts = input.required<readonly Fact[]>();
}
