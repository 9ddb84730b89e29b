/*
 * Lists the packages of a dose's medication that aren't empty as radio buttons, and makes the
 * chosen one current. The list and the preselected entry come from the store and follow it while
 * the form is open. Saving creates a single change, for the chosen package; it sends none for the
 * package that was current before.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormField } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { InventoryPickerPageActions } from '../../../store/medications/inventory-pages';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { VrmRadioGroupControl } from '../../../ui/controls/radio-group';
import { fields, custom } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { VrmInventoryInfoComponent } from '../../medications/public/inventory-info';
import type { MedicationTaskGraph } from './task';

interface Choice {
  itemId: string;
}

/** Selects the package for the next doses of a medication. */
@Component({
  selector: 'vrm-change-current-inventory',
  imports: [FormField, VrmFormModal, VrmInventoryInfoComponent, VrmFormTemplate, VrmRadioGroupControl],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()">
      <ng-template vrmFormTemplate="itemId" let-control>
        <vrm-radio-group [formField]="control" [label]="name()" [list]="items()">
          <ng-template #label let-item>
            <vrm-inventory-info [inventoryItem]="item" [medication]="task().medication" />
          </ng-template>
        </vrm-radio-group>
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmChangeCurrentInventoryModal {
  readonly task = input.required<MedicationTaskGraph>();
  private readonly store = inject(Store);

  /**
   * The selector depends on the input, so it is created inside `computed` and its signal is read
   * at once; another task leads to another selector. It searches by `medicationBatchId`, which the
   * versions of a prescription share, and not by the id of one version.
   */
  protected readonly items = computed(() => {
    const { medicationBatchId } = this.task();
    return this.store.selectSignal(
      MedicationInventoryItemsSelectors.selectNonEmptyInventoryItemsWithMedicationBatchId(medicationBatchId),
    )();
  });
  /**
   * If no package is current, `itemId` is `undefined`. Nothing is preselected then, and as the
   * field is required, the user has to choose before the form can be saved.
   */
  protected readonly initialValues = computed(() => ({ itemId: this.items().find(({ isCurrent }) => isCurrent)?.id }));
  protected readonly name = computed(() => shownName(this.task().medication ?? {}, ''));
  protected readonly form = computed(() =>
    recordForm<Choice>({
      title: 'Change Current Inventory',
      residentId: this.task().residentId,
      submit: 'Change',
      saved: 'Medication Inventory Item updated successfully!',
      fields: fields<Choice>({ itemId: custom('Inventory Item', { required: true }) }),
      // The form's `itemId` becomes the `id` of the record to change. The rest of the package
      // stays as it is, because `changes` holds only `isCurrent`.
      create: ({ itemId: id }, params) =>
        InventoryPickerPageActions.changeInventoryItem({ id, changes: { isCurrent: true }, params }),
    }),
  );
}
