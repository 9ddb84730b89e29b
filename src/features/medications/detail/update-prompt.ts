/*
 * Offers the kinds of change as buttons and closes its modal with the one that is clicked, as an
 * `UpdateReason`. Each entry of `planned` adds a button between the two fixed ones, and clicking
 * it returns that entry's version along with 'edit'. Nothing is changed here: whoever opened the
 * modal acts on the result.
 */
import { Component, inject, input } from '@angular/core';
import type { InForce } from '../../../core/doses/versions-in-force';
import type { PrescriptionVersion } from '../../../store/medications/prescriptions';
import { VrmIcon } from '../../../ui/components/icon';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';

/** A mistake is corrected in place; a changed prescription becomes a new version. */
export interface UpdateReason {
  /**
   * 'edit' comes with a version just for a planned change; 'update' is returned without one.
   */
  action: 'edit' | 'update';
  /** The planned change with the mistake, if it isn't in today's prescription. */
  version?: PrescriptionVersion;
}

/** Asks why a medication is changed. */
@Component({
  selector: 'vrm-med-update-prompt',
  imports: [FacilityDateTimePipe, VrmIcon],
  template: `
    <h2>What is the reason for this update?</h2>
    <button type="button" class="button button-outline" (click)="shown.close({ action: 'edit' })">
      <vrm-icon name="pencil" />Correcting a mistake
    </button>
    @for (one of planned(); track one.version.id) {
      <button
        type="button"
        class="button button-outline"
        (click)="shown.close({ action: 'edit', version: one.version })"
      >
        <vrm-icon name="pencil" />Correcting the change from {{ isoOf(one.from) | facilityDateTime: 'DATE_MONTH' }}
      </button>
    }
    <button type="button" class="button button-outline" (click)="shown.close({ action: 'update' })">
      <vrm-icon name="update" />Prescription Changed
    </button>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--vrm-3);
      padding: var(--vrm-5);
    }
    h2 {
      font: var(--vrm-title);
    }
  `,
})
export default class VrmMedUpdatePromptComponent {
  /** What begins later than the shown version. */
  readonly planned = input<readonly InForce<PrescriptionVersion>[]>([]);

  protected readonly shown = inject<VerimoModal<UpdateReason>>(VerimoModal);
  /**
   * `from` is in milliseconds since 1970, while the pipe is given an ISO text. `toISOString`
   * throws a RangeError for a number that isn't a valid date.
   */
  protected readonly isoOf = (moment: number) => new Date(moment).toISOString();

  constructor() {
    this.shown.nameBy(() => 'Reason for the update');
  }
}
