/*
 * Shows how many records are selected and offers to clear the selection, to select all, and the
 * projected actions. It keeps no state: it reads the signals of the `Selections` object and calls
 * its methods, so the rows that share the object and this bar follow each other. Once nothing is
 * selected, the bar is gone.
 */
import { Component, input } from '@angular/core';
import { VrmIcon } from '../components/icon';
import { Selections } from './selections';

/** Shown above a list while records are selected. Its content is the actions for them. */
@Component({
  selector: 'vrm-multi-select-header',
  imports: [VrmIcon],
  template: `
    @if (!selections().isEmpty()) {
      <div class="bar" role="region" aria-label="Selection" animate.enter="appear">
        <button type="button" class="icon-button" aria-label="Clear selection" (click)="selections().clear()">
          <vrm-icon name="close" />
        </button>
        <b role="status">{{ selections().selected().length }}/{{ selections().items().length }} Selected</b>
        @if (!hideSelectAll()) {
          <label>
            <input
              type="checkbox"
              [checked]="selections().areAllSelected()"
              [indeterminate]="!selections().areAllSelected()"
              (change)="selections().toggleAll()"
            />
            {{ selections().areAllSelected() ? 'Unselect All' : 'Select All' }}
          </label>
        }
        <span class="actions"><ng-content /></span>
      </div>
    }
  `,
  styles: `
    :host {
      position: sticky;
      top: 0;
      z-index: 2;
    }
    .bar {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vrm-1) var(--vrm-3);
      margin-bottom: var(--vrm-3);
      padding: var(--vrm-1) var(--vrm-2);
      border-radius: var(--vrm-round);
      background: var(--vrm-card);
      box-shadow: var(--vrm-float);
    }
    label {
      display: flex;
      align-items: center;
      gap: var(--vrm-2);
      min-height: var(--vrm-target);
      padding: 0 var(--vrm-2);
      cursor: pointer;
    }
    .actions {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: var(--vrm-2);
    }
  `,
})
export class VrmMultiSelectHeaderComponent {
  /**
   * Must be the object that the rows toggle. With 3 of 5 records selected, the checkbox is
   * indeterminate and a press selects all 5. The next press deselects them, which also removes the
   * bar.
   */
  readonly selections = input.required<Selections<any>>();
  /**
   * Leaves out only the checkbox; the count, the clear button and the actions stay.
   */
  readonly hideSelectAll = input(false);
}
