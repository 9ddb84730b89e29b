import { Component, inject, signal, viewChild } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { FacilityVM } from '../../store/organisation/facilities';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { FacilityPickerListComponent } from './facility-picker-list.component';

/** Closes with another facility, or with nothing. */
@Component({
  selector: 'vrm-change-facility-modal',
  imports: [FacilityPickerListComponent, MatButton, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Change Facility" (left)="frame.dismiss()">
      <vrm-facility-picker-list [currentOrgOnly]="false" [(value)]="chosen" />
      <button frame-action matButton="outlined" (click)="frame.dismiss()">Cancel</button>
      <button frame-action matButton="filled" [disabled]="list().isCurrentSelected()" (click)="frame.dismiss(chosen())">
        Submit
      </button>
    </vrm-modal-frame>
  `,
})
export class ChangeFacilityModal {
  /** Not "modal": Ionic keeps that name for itself, and warns. */
  protected readonly frame = inject(IonModalToken);
  protected readonly chosen = signal<FacilityVM | undefined>(undefined);
  protected readonly list = viewChild.required(FacilityPickerListComponent);
}
