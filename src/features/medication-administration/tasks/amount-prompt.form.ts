/*
 * Builds the form for the amounts of one dose from signals, so that it follows the store while it
 * is open. For a single dose, it first checks for changes by colleagues, then creates the action
 * that `STEPS` holds for the step and sends it along with the dose as it was seen. It closes
 * without a result if the dose is no longer due or the server calls it outdated. With
 * `isOneOfMany`, the form gets no request at all, and its answer goes back to the caller.
 */
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { outdatedBy } from '../../../data/server/service';
import { PermissionService } from '../../../store/session/permission.service';
import { fields, note, slot } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { type RecordForm, recordForm } from '../../../ui/forms/record-form';
import { VrmAmount, VrmAmountTotal } from '../amounts/amount-controls';
import { VrmAmountSectionHeaderComponent } from '../amounts/amount-header';
import { amountFields, Amounts, amountsOf } from '../amounts/amounts';
import { recordOf, STEPS } from './changes';
import { concurrentChanges } from './concurrent-changes';
import { VrmDose } from './dose';
import type { StepId } from './dose-steps';
import { dosesAsOpened } from './doses-as-opened';
import { FacilityRulesService } from './facility-rules';
import { closesIfSaved, isTaken } from './lost-response';
import { replacementNews } from './prescription-news';
import type { MedicationTaskGraph } from './task';
import { MedicationTaskVMSelectors } from './task.selectors';

/**
 * Asks for the amount if the prescription leaves a choice, or if a narcotic has to be taken from a certain package. Closes
 * once the server has saved the step. Of several doses, it only answers with the amount, because they are sent together, or
 * without amounts if this one is skipped.
 */
@Component({
  selector: 'vrm-amount-prompt',
  imports: [VrmAmount, VrmAmountSectionHeaderComponent, VrmAmountTotal, VrmDose, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()" [loading]="replaced()">
      <ng-template vrmFormTemplate="task"><vrm-dose [changed]="changesOf(dose())" [task]="dose()" /></ng-template>
      <ng-template vrmFormTemplate="amount header"><vrm-amount-section-header title="Amount To Give" /></ng-template>
      <ng-template vrmFormTemplate="amount" let-control let-row="record">
        <vrm-amount [control]="control" [of]="dose()" [row]="row" />
      </ng-template>
      <ng-template vrmFormTemplate="total" let-record="record">
        <vrm-amount-total [amounts]="record.amounts" [of]="dose()" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmAmountPrompt {
  readonly task = input.required<MedicationTaskGraph>();
  readonly step = input.required<StepId>();
  readonly isOneOfMany = input(false);
  /**
   * The first call injects services and needs an injection context. The second takes a snapshot of
   * the stored doses as the form is created. Later changes are measured against it, so taking it
   * on submit would hide what happened while the form was open.
   */
  private readonly stillDue = concurrentChanges()();
  private readonly frame = viewChild.required<VrmFormModal<Amounts>>(VrmFormModal);
  /**
   * Gets the dose and the step as functions, because required inputs can't be read yet while the
   * fields are initialized.
   */
  private readonly onError = closesIfSaved(
    this.frame,
    isTaken(() => [this.task()], this.step),
  );
  private readonly permissions = inject(PermissionService);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly join = inject(Store).selectSignal(MedicationTaskVMSelectors.selectJoin);
  /** Follows the prescription, which may change while the question is open. */
  protected readonly dose = computed(() => this.join()(this.task()));
  protected readonly changesOf = dosesAsOpened(
    () => [this.dose()],
    () => this.task().id,
    'form',
  );

  /**
   * Looks at the joined dose, so that a change of the prescription in the store is noticed while
   * the form is open.
   */
  protected readonly replaced = computed(() => replacementNews(this.dose(), this.rules()));

  /**
   * `override` comes after the spread, so the form starts without an override whatever `amountsOf`
   * returns.
   */
  protected readonly initialValues = computed(() => ({ ...amountsOf(this.dose()), override: false }));
  /**
   * Adds either `skip` or the parts from `sending`, never both. The result of skipping keeps the
   * other initial values but has empty `amounts`, by which the caller can recognize it.
   */
  protected readonly form = computed(() =>
    recordForm<Amounts>({
      title: 'Enter Amount',
      residentId: this.task().residentId,
      submit: 'Ok',
      invalid: { title: 'Validation Error' },
      fields: fields<Amounts>(
        note(
          'For narcotic medications, you need to specify the amount of medication taken from each inventory item to ' +
            'satisfy the dose.',
          { tone: 'warning', visibleWhen: () => this.dose().medication?.isNarcotic },
        ),
        slot('task'),
        ...amountFields<Amounts>(this.dose, {
          mayOverride: () => this.permissions.hasPermission('medication.tasks.overrideAmounts'),
        }),
      ),
      ...(this.isOneOfMany()
        ? { skip: { label: 'Skip This Dose', result: { ...this.initialValues(), amounts: [] } } }
        : this.sending()),
    }),
  );

  private sending(): Pick<RecordForm<Amounts>, 'request' | 'beforeSave' | 'create'> {
    // The dose as it was passed in, not the joined one: the check, the id and `seen` all refer to
    // what the caller opened the form with.
    const task = this.task();
    const { state, label, does } = STEPS[this.step()];
    return {
      request: {
        // The shared handling runs first. If the error lists outdated doses, the form then closes,
        // since another try would concern a dose that has already changed. After a 503 without
        // such a list, the input stays for a second attempt.
        onError: (error) => {
          this.onError(error);
          if (outdatedBy(error).length) this.frame().close();
        },
      },
      // a form that stays open would still ask for a dose that a colleague has given
      beforeSave: async () => {
        // `stillDue` tells the user itself what has changed, in an alert titled with the label,
        // such as "Give". It resolves to the doses that are left: one if the step is still
        // possible, otherwise none. Returning `false` keeps the form from sending.
        const isDue = (await this.stillDue([task], label, this.step())).length > 0;
        if (!isDue) this.frame().close();
        return isDue;
      },
      // For "give" with a quantity of 2, the changes are the id, the state 'pass' and one row with
      // the amount 2. `params` is spread so that its `requestId` stays with the request.
      create: (answer, params) => {
        const changes = { id: task.id, currentState: state, ...recordOf(task, answer) };
        return does.one({ id: task.id, changes, params: { ...params, seen: [task] } });
      },
    };
  }
}
