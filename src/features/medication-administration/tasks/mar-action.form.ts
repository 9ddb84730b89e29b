/*
 * Collects the details of one step of a dose and sends them as a single change of its state. The
 * dose that was passed in is joined with the store again and again, so logs, holds and new
 * prescriptions that arrive meanwhile reach the fields, defaults and checks. The recorded step
 * starts as the requested one and may turn into an omission when a log says to hold the dose. A
 * submission is first checked against the rules for the entered time, then against concurrent
 * changes, and only then turned into the request.
 */
import { Component, computed, inject, input, linkedSignal, viewChild } from '@angular/core';
import { Store } from '@ngrx/store';
import { emptySince, packagesAround } from '../../../core/doses/packages-at';
import { stopOf } from '../../../core/doses/pauses';
import { isEqual } from '../../../core/helpers/is-equal';
import { logDetails } from '../../../core/logs/log-types';
import { lookups } from '../../../core/lookups/lookups';
import { now, nowText } from '../../../core/time/clock';
import { dueText } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { loader } from '../../../data/loading/loader';
import {
  MedicationMarsActionModalActions,
  ResidentMedicationTasksPageActions,
} from '../../../store/medication-administration/medication-pass';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { textarea, checkbox, fields, dateTime, staffMember, slot, section, select } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAmount, VrmAmountTotal } from '../amounts/amount-controls';
import { VrmAmountSectionHeaderComponent } from '../amounts/amount-header';
import { amountFields, AmountRow, amountRows, Amounts, amountsOf, recordedRows } from '../amounts/amounts';
import { VrmDose } from './dose';
import { recordOf, STEPS } from './changes';
import { dosesAsOpened } from './doses-as-opened';
import { FacilityRulesService } from './facility-rules';
import { concurrentChanges } from './concurrent-changes';
import { closesIfSaved, isTaken } from './lost-response';
import { omissionOf, OmissionReason, reasonFrom } from './omission';
import { replacementNews } from './prescription-news';
import { isAhead, obstacleTo, Refusal, REFUSALS, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';
import { MedicationTaskVMSelectors } from './task.selectors';
import { DoseLogs } from './dose-logs';

/**
 * The values of the form. `amounts` is what is given or prepared, while `omittedAmounts` is what
 * had been prepared and is now omitted. They are separate because an omission leaves the recorded
 * amounts alone.
 */
interface MarAction extends Amounts, OmissionReason {
  omittedAmounts: AmountRow[];
  shouldDestroy: boolean;
  performedAt: string;
  performedBy: string;
}
const INVALID = 'Validation Error';

/** Records a step of a dose with its details: time, staff member, amount, and the reason for an omission. */
@Component({
  selector: 'vrm-medication-mar-action-modal',
  imports: [VrmAmount, VrmAmountSectionHeaderComponent, VrmAmountTotal, VrmDose, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form()" [initialValues]="initialValues()" [loading]="replaced()">
      <ng-template vrmFormTemplate="task"><vrm-dose [changed]="changesOf(dose())" [task]="dose()" /></ng-template>
      <ng-template vrmFormTemplate="log">
        @if (dose().logDependency; as dependency) {
          <button type="button" class="button button-outline" (click)="dose().log ? discardLog() : recordLog()">
            {{ dose().log ? 'Remove' : 'Record' }} {{ logTypes[dependency.type].name }}
          </button>
        }
      </ng-template>
      <ng-template vrmFormTemplate="amount header"><vrm-amount-section-header title="Amount To Give" /></ng-template>
      <ng-template vrmFormTemplate="omitted header"><vrm-amount-section-header title="Amount Omitted" /></ng-template>
      <ng-template vrmFormTemplate="amount" let-control let-row="record">
        <vrm-amount [control]="control" [of]="dose()" [row]="row" />
      </ng-template>
      <ng-template vrmFormTemplate="total" let-record="record">
        <vrm-amount-total [amounts]="record.amounts" [of]="dose()" />
      </ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmMedicationMarActionModal {
  /**
   * The dose as it was passed in. It identifies the dose and tells the checks on saving what the
   * user started from, while `dose` below is the one to show and to compare with.
   */
  readonly task = input.required<MedicationTaskGraph>();
  readonly step = input.required<StepId>();
  private readonly stillDue = concurrentChanges()();
  private readonly ft = inject(FacilityTimeService);
  private readonly logs = inject(DoseLogs);
  private readonly me = inject(CurrentFacility).me;
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly rules = inject(FacilityRulesService);
  protected readonly logTypes = logDetails;

  /** Pages load only packages that are in use. What was given before may have come from another one, and narcotics are counted. */
  protected readonly packages = loader('packages', () => {
    // Only a narcotic whose scheduled time has passed needs the request. For other doses, the
    // empty list means that nothing is loaded.
    const { medication, medicationBatchId: batchId, scheduledFor } = this.task();
    const isLate = !!medication?.isNarcotic && Date.parse(scheduledFor) < now();
    const query = { batchId, active: true, $eager: { batchInventoryItems: true } };
    return isLate ? ResidentMedicationTasksPageActions.getMedications({ params: { query } }) : [];
  });
  private readonly join = inject(Store).selectSignal(MedicationTaskVMSelectors.selectJoin);
  /**
   * Includes the log that is recorded while the form is open, because the dose may depend on it, and packages that are empty by
   * now.
   */
  protected readonly dose = computed(() => {
    const dose = this.join()(this.task());
    const { allInventoryItems, scheduledFor } = dose;
    // Replaces the list of packages for whoever reads this dose, such as the card and the amount
    // controls, with the packages around the scheduled time.
    return { ...dose, availableInventoryItems: packagesAround(allInventoryItems, scheduledFor, this.ft.timezone) };
  });
  /**
   * It gets the joined dose, because the input alone wouldn't show what arrives in the store. The
   * card has no buttons here, so it shows this text unaltered.
   */
  protected readonly changesOf = dosesAsOpened(
    () => [this.dose()],
    () => this.task().id,
    'form',
  );
  /** The step that is recorded. A log that says to hold the dose changes "give" to "omit". */
  private readonly recorded = linkedSignal(() => this.step());
  private readonly frame = viewChild.required<VrmFormModal<MarAction>>(VrmFormModal);
  /**
   * It compares with the recorded step, not the requested one, so a form that has turned into an
   * omission waits for an omission in the store. Both calls must stay in a field initializer,
   * since they need the injection context.
   */
  private readonly onError = closesIfSaved(
    this.frame,
    isTaken(() => [this.task()], this.recorded),
  );
  protected readonly isOmission = computed(() => this.recorded() === 'omit');
  /**
   * A replaced prescription blocks the form from being submitted, with its news as the message. An
   * omission is exempt: leaving out a dose doesn't carry out the earlier prescription.
   */
  protected readonly replaced = computed(
    () => !this.isOmission() && replacementNews(this.dose(), this.rules.current()),
  );
  /**
   * True from "pop" onwards, including a dose that was omitted after it had been prepared.
   */
  private readonly isPrepared = computed(() => !isAhead('pop', this.dose().currentState));
  /**
   * A prepared dose without amounts here has them on the server only. They aren't asked for, because an answer would
   * replace them.
   */
  private readonly asksAmounts = computed(() => {
    // For a dose that isn't prepared, amounts are asked unless it is omitted, and only if the
    // instruction in force has a dose or notes on omitting it.
    const { amounts, inForce } = this.dose();
    return this.isPrepared() ? amounts.length > 0 : !this.isOmission() && !!(inForce.dose || inForce.omitNotes);
  });

  protected readonly initialValues = computed((): Partial<MarAction> => {
    const task = this.dose();
    // Takes the latest of the scheduled, prepared and given times. With 8:00 scheduled and 8:30
    // recorded for the preparation, the result is 8:30.
    const { scheduledFor, inForce, mars, medication } = task;
    // what was prepared late was given later still, and whoever corrects only the amount keeps the time
    const usualTime = [mars.pop, mars.pass].reduce(
      (last, entry) => (entry && Date.parse(entry.performedAt) > Date.parse(last) ? entry.performedAt : last),
      scheduledFor,
    );
    // This asks for the requested step, so turning the form into an omission doesn't by itself
    // compute new initial values.
    const isStopped = this.step() !== 'omit' && !!medication && !!stopOf(medication, scheduledFor, { now: now() });
    // The omitted rows start as copies of the recorded ones. Their ids are cleared, so that they
    // don't stand for the same records.
    return {
      ...amountsOf(task),
      ...reasonFrom(inForce.omitNotes),
      omittedAmounts: recordedRows(task).map((row) => ({ ...row, id: null })),
      // defaults to the scheduled time, but never to a time in the future. If the medication has been stopped, only the
      // user knows whether the dose was given before that
      performedAt: !isStopped && Date.parse(usualTime) < now() ? usualTime : undefined,
      performedBy: this.me(),
    };
  });

  /**
   * It depends on the recorded step, so the title follows when the step turns into an omission.
   */
  protected readonly form = computed(() => {
    const may = this.permissions;
    return recordForm<MarAction>({
      title: STEPS[this.recorded()].title,
      residentId: this.dose().residentId,
      submit: 'Submit',
      invalid: { title: INVALID },
      request: { onError: this.onError },
      fields: fields<MarAction>(
        slot('task'),
        // the log can't be removed after the dose was recorded
        slot('log', {
          // In an omission, the button appears only if there is a log. Removing that log is the
          // way back to the requested step.
          visibleWhen: () => this.dose().currentState === 'created' && (!this.isOmission() || this.dose().log),
        }),
        ...amountFields<MarAction>(this.dose, {
          visibleWhen: () => this.asksAmounts(),
          mayOverride: () => may.hasPermission('medication.tasks.overrideAmounts'),
        }),
        section('Omission Information', { visibleWhen: () => this.isOmission() }),
        {
          reasonId: select('Reason', lookups.omittedMedicationReasons, { required: true }),
          notes: textarea('Omission Notes', { defaultValue: null }),
          shouldDestroy: checkbox('Add all drugs to the Pending Destruction list.', {
            // Only a prepared dose has left its package and can need destruction.
            visibleWhen: () => this.isPrepared() && may.hasFeatureFlags('medication-destruction'),
          }),
        },
        slot('omitted header', { visibleWhen: () => this.isPrepared() }),
        { omittedAmounts: amountRows(this.dose, { visibleWhen: () => this.isPrepared() }) },
        section('When and by Whom'),
        {
          performedAt: dateTime('', { now: true, required: true, latest: nowText }),
          performedBy: staffMember('Employee', {
            required: true,
            // Without the right to update, there is no field. With it, but without the right to
            // override, the field is fixed to the current user.
            visibleWhen: () => may.hasPermission('medication.tasks.update'),
            fixedValue: () => (may.hasPermission('facilityUser.general.overrideRecordedBy') ? undefined : this.me()),
          }),
        },
      ),
      // The order matters: the second check runs only if the entered time is possible, so the user
      // gets one message at a time. An empty list from `stillDue` stops the saving.
      beforeSave: async ({ record }) =>
        (await this.isPossible(record.performedAt)) && !!(await this.stillDue([this.task()], 'Not Recorded')).length,
      // The change is computed from the current dose, while `seen` carries the one that was passed
      // in.
      create: (action, params) =>
        MedicationMarsActionModalActions.changeCurrentState({
          id: this.dose().id,
          changes: this.changeOf(action),
          params: { ...params, seen: [this.task()] },
        }),
    });
  });

  protected async recordLog() {
    // `dose()` is read again after the wait, because only then does it include the new log. A dose
    // kept in a variable from before would still have its old status.
    if (!(await this.logs.record(this.dose())) || this.dose().inForce.status !== 'hold') return;
    const question =
      'The recorded log indicates that you should hold this medication. Would you like to omit this medication with ' +
      'the reason being it was held?';
    // Must be taken before the first question. It ends the loop when the user has left, as the
    // question would otherwise come back forever.
    const isHere = this.overlay.here();
    let isHeld: boolean | undefined;
    // "No" deletes the log, and without an answer, a dose that is on hold could be given
    do isHeld = await this.overlay.ask(question, 'Hold Medication');
    while (isHeld === undefined && isHere());
    // If the user has left without an answer, neither branch runs, and both the log and the step
    // stay as they are.
    if (isHeld) this.recorded.set('omit');
    else if (isHeld === false) await this.discardLog();
  }

  protected async discardLog() {
    // The step goes back only if the log was really removed. Otherwise, a dose that the log puts
    // on hold would again be recorded as given.
    if (await this.logs.remove(this.dose(), 'Medication Mars Action Modal')) this.recorded.set(this.step());
  }

  /** The log may be missing, or say that the dose can't be given. */
  private async isPossible(performedAt: string) {
    const { medication, inForce, logDependency } = this.dose();
    // Takes the rules for this very moment instead of `current`, which moves only with the
    // displayed clock.
    const obstacle = obstacleTo(this.recorded(), this.dose(), this.rules.at(now()), performedAt);
    if (!obstacle) return true;
    const { heldAt = null, discontinuedAt = null } = medication ?? {};
    const [item] = this.dose().availableInventoryItems;
    // Brought into the form of the other two moments, so that all three can be compared and shown
    // alike. Only the first package counts, and there may be none.
    const emptiedAt = item?.emptyOn && new Date(emptySince(item, this.ft.timezone)).toISOString();
    // Only these refusals begin at a certain moment, so that an earlier time can avoid them. For
    // the others, `stop` is undefined and the message gives no advice about time.
    const ends: Partial<Record<Refusal, string | null | undefined>> = {
      hold: heldAt,
      ended: discontinuedAt,
      inventory: emptiedAt,
    };
    const stop = ends[obstacle];
    // With a hold from 8:15, an entered 9:00 is stopped and 8:00 is not.
    const isStopped = stop && Date.parse(stop) <= Date.parse(performedAt);
    // Here the log causes the hold, not the prescription, so there is no moment to name. The way
    // out is to omit the dose.
    if (obstacle === 'hold' && !isStopped && inForce.status === 'hold' && logDependency) {
      const reading = this.logTypes[logDependency.type].name.toLowerCase();
      const message = `The ${reading} says: hold this dose. Close this form, then tap "Omit". If it was already given, enter the time.`;
      await this.overlay.showAlert(message, 'Hold Medication');
      return false;
    }
    const missing =
      'This task requires a log to be recorded, but none was found. Please record the required log and try again.';
    // Giving during a hold isn't bound to the moment at which the hold began, so naming that
    // moment would be too strict. The message is then "On hold. Enter the time if it was already
    // given."
    const isGiving = obstacle === 'hold' && this.recorded() === 'give';
    const before = isStopped && !isGiving && ` A time before ${dueText(stop, this.ft)} is accepted.`;
    const advice = before || (isStopped ? ' Enter the time if it was already given.' : '');
    await this.overlay.showAlert(obstacle === 'log' ? missing : `${REFUSALS[obstacle]}.${advice}`, INVALID);
    return false;
  }

  private changeOf(action: MarAction) {
    const task = this.dose();
    const { performedAt, performedBy, amounts, amountNotes } = action;
    // Rows and note must both be unchanged. If so, they are left out of the request and the server
    // keeps its own. If 0.5 was prepared and 1 is entered, the new amounts are sent together with
    // their note, which may be null.
    const isAsPrepared = isEqual(amounts, recordedRows(task)) && amountNotes === task.amountNotes;
    // Spreading `false` adds nothing, so a key is absent rather than undefined when its part
    // doesn't apply. An omission of an unprepared dose has an empty list of amounts.
    return {
      id: task.id,
      currentState: STEPS[this.recorded()].state,
      performedAt,
      performedBy,
      ...(this.asksAmounts() && !isAsPrepared && recordOf(task, action)),
      ...(this.isOmission() && {
        omission: omissionOf(action, this.isPrepared() ? action.omittedAmounts : [], action.shouldDestroy, task),
      }),
    };
  }
}
