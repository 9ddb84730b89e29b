/*
 * Lets the user pick the package from which a medication is taken next. The task's batch decides
 * which non-empty items are offered, the current one is preselected, and submitting dispatches a
 * change for the chosen item.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { InventoryPickerPageActions } from '../../../store/medication-logs/inventory-pages';
import { MedicationInventoryItemsSelectors } from '../../../store/medication-logs/inventory';
import { fields, select } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { forWhom } from '../tasks/for-whom';
import { supplyOf } from '../tasks/supply';
import type { MedicationTaskGraph } from '../tasks/task';

interface Choice {
  itemId: string;
}

/** Out of which package of a medication the next doses come. */
@Component({
  selector: 'vrm-change-current-inventory',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [given]="given()" />',
})
export class VrmChangeCurrentInventoryModal {
  /**
   * Read it only inside the computed signals: a required input throws when it is read before it is
   * set.
   */
  readonly task = input.required<MedicationTaskGraph>();
  private readonly nameOf = forWhom();
  private readonly store = inject(Store);

  /**
   * The selector depends on the batch, so it is made anew when the task changes. Reading its
   * signal at once also makes this follow the store.
   */
  private readonly items = computed(() => {
    const { medicationBatchId } = this.task();
    return this.store.selectSignal(
      MedicationInventoryItemsSelectors.selectNonEmptyInventoryItemsWithMedicationBatchId(medicationBatchId),
    )();
  });
  /**
   * `itemId` is undefined when no offered item is current, for example because that one is empty;
   * then nothing is preselected.
   */
  protected readonly given = computed(() => ({ itemId: this.items().find(({ isCurrent }) => isCurrent)?.id }));
  protected readonly form = computed(() => {
    const { medication = {} } = this.task();
    const options = this.items().map((item) => ({ id: item.id, name: supplyOf(item, medication).join(' · ') }));
    return recordForm<Choice>({
      title: 'Change Current Inventory',
      subtitle: this.nameOf(this.task()),
      submit: 'Change',
      fields: fields<Choice>({ itemId: select('Inventory Item', options, { needed: true }) }),
      // Although passed as `create`, this changes an existing item. Only the chosen one is sent
      // with `isCurrent`; nothing is sent here for the item that was current before.
      create: ({ itemId: id }, params) =>
        InventoryPickerPageActions.changeInventoryItem({ id, changes: { isCurrent: true }, params }),
    });
  });
}
