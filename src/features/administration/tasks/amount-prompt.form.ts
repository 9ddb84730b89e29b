/*
 * Builds a modal form that asks how much of one medication task is given. The task input drives
 * two computed values, the starting amounts and the description of the form, and both go to the
 * form modal. The template fills the slots that the fields leave open: the dose, the amount of
 * each row and the total. Nothing here sends the amounts anywhere.
 */
import { Component, computed, inject, input } from '@angular/core';
import { PermissionService } from '../../../store/organisation/permission.service';
import { fields, note, place } from '../../../ui/forms/fields';
import { VrmOwn } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { VrmDose } from '../pass/dose';
import { VrmAmountTotal, VrmTaskAmount } from './amount-controls';
import { amountFields, Amounts, amountsOf } from './amounts';
import { forWhom } from './for-whom';
import type { MedicationTaskGraph } from './task';

/** Asks how much is given, where the prescription leaves a choice or a narcotic has to be accounted for. */
@Component({
  selector: 'vrm-amount-prompt',
  imports: [VrmAmountTotal, VrmDose, VrmFormModal, VrmOwn, VrmTaskAmount],
  template: `
    <vrm-form-modal [form]="form()" [given]="given()">
      <ng-template vrmOwn="task"><vrm-dose [task]="task()" /></ng-template>
      <ng-template vrmOwn="amount" let-control let-row="record">
        <vrm-task-amount [control]="control" [row]="row" [task]="task()" />
      </ng-template>
      <ng-template vrmOwn="total" let-record="record">
        <vrm-amount-total [amounts]="record.amounts" [task]="task()" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export class VrmAmountPrompt {
  readonly task = input.required<MedicationTaskGraph>();
  private readonly permissions = inject(PermissionService);
  private readonly nameOf = forWhom();

  /**
   * A task without recorded amounts gets one row worked out from its dose, so the list never
   * starts empty. Override starts as false, so the rows are checked against the dose until
   * somebody ticks it.
   */
  protected readonly given = computed(() => ({ ...amountsOf(this.task()), override: false }));
  /**
   * Whoever lacks the permission doesn't see the override box, and the rows then have to satisfy
   * the dose whenever the prescription names one.
   */
  protected readonly form = computed(() =>
    recordForm<Amounts>({
      title: 'Enter Amount',
      subtitle: this.nameOf(this.task()),
      submit: 'Ok',
      invalid: { title: 'Validation Error' },
      fields: fields<Amounts>(
        note(
          'For narcotic medications, you need to specify the amount of medication taken from each inventory item to ' +
            'satisfy the dose.',
          { tone: 'warning', when: () => this.task().medication?.isNarcotic },
        ),
        place('task'),
        ...amountFields<Amounts>(this.task(), this.permissions.hasPermission('medication.tasks.overrideAmounts')),
      ),
    }),
  );
}
