import { Component, inject } from '@angular/core';
import { VrmIcon } from '../../../ui/components/icon';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';

/** Asks why a medication is changed. A mistake is corrected in place; a changed prescription becomes a new version. */
@Component({
  selector: 'vrm-med-update-prompt',
  imports: [VrmIcon],
  template: `
    <h2>What is the reason for this update?</h2>
    <button type="button" class="button button-outline" (click)="shown.close('edit')">
      <vrm-icon name="pencil" />Correcting a mistake
    </button>
    <button type="button" class="button button-outline" (click)="shown.close('update')">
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
  protected readonly shown = inject<VerimoModal<'edit' | 'update'>>(VerimoModal);

  constructor() {
    this.shown.nameBy(() => 'Reason for the update');
  }
}
