/*
 * Lets the user pick one or several residents in a modal and closes it with their ids. Opening it
 * requests the residents from the store's actions, the picker writes the choice to `chosen`, and
 * submitting reads it as a list.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { ResidentPickerModalActions } from '../../../store/residents/residents';
import { VrmGenericModalShellComponent } from '../../../ui/overlay/generic-modal-shell';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmResidentPickerControl } from '../../../ui/people/resident-picker';

/** Selects any of the facility's residents. Closes with their ids, or with `null`. */
@Component({
  selector: 'vrm-resident-picker-modal',
  imports: [VrmGenericModalShellComponent, VrmResidentPickerControl],
  host: { class: 'ion-page' },
  template: `
    <vrm-generic-modal-shell title="Choose Residents" (cancelClicked)="shown.close(null)" (submitClicked)="submit()">
      <vrm-resident-picker [multiple]="type() === 'checkbox'" [(value)]="chosen" />
    </vrm-generic-modal-shell>
  `,
  styles: `
    vrm-resident-picker {
      padding: var(--vrm-4) var(--vrm-gutter);
    }
  `,
})
export default class VrmResidentPickerModal {
  readonly type = input<'checkbox' | 'radio'>('checkbox');
  protected readonly chosen = signal<string | readonly string[] | null>(null);
  /**
   * Brings the picker's three kinds of value to one list: `null` gives `[]`, `'r1'` gives
   * `['r1']`, and `['r1', 'r2']` stays as it is.
   */
  private readonly ids = computed(() => [this.chosen() ?? []].flat() as string[]);
  private readonly overlay = inject(OverlayService);
  protected readonly shown = inject<VerimoModal<string[] | null>>(VerimoModal);

  constructor() {
    const query = { $sort: { firstName: 1 as const, lastName: 1 as const } };
    inject(Store).dispatch(ResidentPickerModalActions.loadResidents({ params: { query } }));
  }

  protected submit() {
    // Without a choice the modal stays open and shows a message, so an empty list is never a
    // result. Callers get `null` on cancel.
    if (this.ids().length) this.shown.close(this.ids());
    else this.overlay.showToast('failure', 'Please select at least one resident');
  }
}
