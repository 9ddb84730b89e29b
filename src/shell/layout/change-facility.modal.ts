/*
 * Lets the user pick a facility from a list and hands the choice to whoever opened the modal. The
 * picker writes to `chosen`, and only "Submit" passes that on; nothing is switched here.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { FacilityVM } from '../../store/facility/facilities';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { FacilityPickerListComponent } from '../../ui/people/facility-picker-list.component';

/** Selects another facility. Closes with it, or with `undefined`. */
@Component({
  selector: 'vrm-change-facility-modal',
  imports: [FacilityPickerListComponent, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Change Facility" (closeClicked)="frame.close()">
      <vrm-facility-picker-list [currentOrgOnly]="false" [(value)]="chosen" />
      <button frame-action type="button" class="button button-outline" (click)="frame.close()">Cancel</button>
      <button
        frame-action
        type="button"
        class="button button-main"
        [disabled]="list().isCurrentSelected()"
        (click)="frame.close(chosen())"
      >
        Submit
      </button>
    </vrm-modal-frame>
  `,
})
export class ChangeFacilityModal {
  protected readonly frame = inject<VerimoModal<FacilityVM>>(VerimoModal);
  /**
   * Stays undefined until the picker sets it, which a caller can't tell from "Cancel".
   */
  protected readonly chosen = signal<FacilityVM | undefined>(undefined);
  /**
   * Asked whether the current facility is selected, which disables "Submit". Being required, it
   * throws if read before the view exists.
   */
  protected readonly list = viewChild.required(FacilityPickerListComponent);
}
