import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { medicationStrength } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { MedicationOrderItemActions } from '../../../store/ordering/orders';
import type { MedicationToOrderVM } from '../../../store/ordering/to-order';
import { VrmSegment } from '../../../ui/components/segments';

/** While a change is planned: whether to order today's strength or already the next one. */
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

  private readonly ft = inject(FacilityTimeService);
  private readonly store = inject(Store);
  protected readonly options = computed(() => [
    { id: this.medication().id, name: `${medicationStrength(this.medication())} now` },
    ...this.medication().planned.map(({ version, from }) => {
      const day = formatDateTime(this.ft.createDateTime(from), 'DATE_MONTH');
      return { id: version.id, name: `${medicationStrength(version)} from ${day}` };
    }),
  ]);

  protected choose(versionId: string) {
    const { batchId } = this.medication();
    this.store.dispatch(MedicationOrderItemActions.chooseVersionToOrder({ batchId, versionId }));
  }
}
