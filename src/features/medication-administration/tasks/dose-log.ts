/*
 * Shows the log card of a dose that has a `logDependency`, and nothing for other doses. The button
 * on the card hands the dose to `DoseLogs`; the component changes nothing itself and has no
 * output.
 */
import { Component, inject, input } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLogCardComponent } from '../../logs/public/log-card';
import type { MedicationTaskGraph } from './task';
import { DoseLogs } from './dose-logs';

/** The log that a dose depends on. It can be corrected until the dose has been recorded. */
@Component({
  selector: 'vrm-dose-log',
  imports: [VrmIcon, VrmLogCardComponent],
  template: `
    @if (task().logDependency; as dependency) {
      <vrm-log-card [log]="task().log!" [type]="dependency.type">
        @if (actionable() && task().currentState === 'created') {
          <button type="button" class="icon-button" aria-label="Correct log" (click)="logs.correct(task())">
            <vrm-icon name="pencil" />
          </button>
        }
      </vrm-log-card>
    }
  `,
  styles: `
    :host {
      grid-area: log;
      min-width: 0;
    }
    .icon-button {
      margin: -4px -8px -4px 0;
    }
    /* a table row has no room for a card */
    @container pass (min-width: 900px) {
      vrm-log-card {
        padding: 0;
        border: 0;
        background: none;
      }
    }
  `,
})
export class VrmDoseLog {
  /**
   * If the dose has a `logDependency`, its `log` must be present too, because the template asserts
   * it.
   */
  readonly task = input.required<MedicationTaskGraph>();
  /**
   * Off by default, so the card is read-only unless the parent asks for the button.
   */
  readonly actionable = input(false);
  protected readonly logs = inject(DoseLogs);
}
