/*
 * Offers the strengths of one medication as segments and dispatches the chosen one. It holds no
 * selection itself: the control shows versionToOrder of its input, so a choice becomes visible
 * once a changed medication is passed in.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationStrength } from '../../../core/doses/texts';
import { MedicationOrderItemActions } from '../../../store/ordering/orders';
import type { MedicationToOrderVM } from '../../../store/ordering/to-order';
import { VrmSegment } from '../../../ui/components/segments';

/** Whether to order today's strength or, while a change is planned, already the next one. */
@Component({
  selector: 'vrm-strength-to-order',
  imports: [VrmSegment],
  template: `
    <vrm-segment
      label="Strength to order"
      [options]="options()"
      [value]="medication().versionToOrder.id"
      (valueChange)="choose($event)"
    />
  `,
})
export class VrmStrengthToOrder {
  readonly medication = input.required<MedicationToOrderVM>();

  private readonly store = inject(Store);
  protected readonly options = computed(() =>
    this.medication().strengths.map((version) => ({ id: version.id, name: medicationStrength(version) })),
  );

  protected choose(versionId: string) {
    // The choice is sent for the batch, not for the medication's own id. The version id is one of
    // those that options() gave out.
    const { batchId } = this.medication();
    this.store.dispatch(MedicationOrderItemActions.chooseVersionToOrder({ batchId, versionId }));
  }
}
