import { inject, Injectable, signal } from '@angular/core';
import { isValueDose } from '../../../core/doses/dose';
import { medicationName } from '../../../core/doses/texts';
import { ProblemError } from '../../../core/helpers/problem-error';
import { AnalyticsService } from '../../../core/outside/analytics.service';
import { getPermissionGroups } from '../../../core/permissions/permissions';
import { stateConfigOf } from '../../../core/states/state-configs';
import { MedicationTaskStateChange } from '../../../store/medication-administration/medication-pass';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { countBy } from '../../../store/shared/selector-helpers';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { Amounts, prescribedAmount } from '../amounts/amounts';
import { recordOf, STEPS } from './changes';
import { FacilityRulesService } from './facility-rules';
import { concurrentChanges } from './concurrent-changes';
import { isAhead, isCompleted, isCounted, lastStep, Refusal, refusalOf, refusalOfDetails, REFUSALS } from './steps';
import type { StateChoice, StepId } from './steps';
import type { MedicationTaskGraph } from './task';
import { DoseLogs } from './dose-logs';

type Task = MedicationTaskGraph;
type Change = MedicationTaskStateChange;
/** Where it was done, for the analytics service. */
export type Occasion = Readonly<Record<string, unknown>>;
interface Work {
  step: StepId;
  tasks: readonly Task[];
  isUndo: boolean;
  /** All doses of a time, in one request. */
  isBulk: boolean;
  occasion: Occasion;
}

const ORDER: readonly StepId[] = ['prep', 'give', 'omit'];

/**
 * Prepares, gives and omits doses, and takes each of these back. Nothing changes in the store before the server has
 * answered. Different doses never wait for each other; a second tap on a step that is on its way does nothing.
 */
@Injectable({ providedIn: 'root' })
export class MedicationTaskManager {
  private readonly analytics = inject(AnalyticsService);
  private readonly facility = inject(CurrentFacility);
  private readonly logs = inject(DoseLogs);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly rules = inject(FacilityRulesService);
  private readonly send = sender();
  private readonly meanwhile = concurrentChanges();
  /** From the tap to the answer, with all that is asked in between. */
  private readonly begun = new Map<string, StepId>();
  private readonly sent = signal<ReadonlyMap<string, StepId>>(new Map());

  /** The step of a task that is on its way to the server. */
  updating(taskId: string) {
    return this.sent().get(taskId);
  }

  /** What a tap on a button means: the step, or its undo where it is what was done last. */
  async take(step: StepId, task: Task, occasion: Occasion = {}) {
    // a dose may be given while its preparation is still on its way, but not the other way round
    const running = this.begun.get(task.id);
    if (running && ORDER.indexOf(running) >= ORDER.indexOf(step)) return;
    const isUndo = lastStep(task) === step;
    if (!this.may(isUndo)) return;
    const refusal = refusalOf(task, step, this.rules.at(Date.now()));
    if (refusal) await this.overlay.showAlert(`${REFUSALS[refusal].one}.`, STEPS[step].label);
    else await this.record({ step, tasks: [task], isUndo, isBulk: false, occasion });
  }

  /** The same for all doses of a time: those that are still to be done, or, where there are none, the undo of all. */
  async takeAll(step: StepId, tasks: readonly Task[], occasion: Occasion = {}) {
    const free = tasks.filter(({ id }) => !this.begun.has(id));
    const open = free.filter((task) => (step === 'prep' ? task.currentState === 'created' : !isCompleted(task)));
    const done = free.filter((task) => lastStep(task) === step);
    const isUndo = !open.length;
    if ((isUndo && !done.length) || !this.may(isUndo)) return;

    const rules = this.rules.at(Date.now());
    const refusals = open.map((task) => refusalOf(task, step, rules));
    const ready = open.filter((_, at) => !refusals[at]);
    await this.record({ step, tasks: isUndo ? done : ready, isUndo, isBulk: true, occasion });
    await this.tellSkipped(refusals.filter((refusal) => !!refusal));
  }

  /** A step with its details: when, by whom, how much. The form records it. */
  async openMarActionForm(state: 'pop' | 'pass' | 'omit', task: Task) {
    const step = lastStep({ currentState: state })!;
    if (!this.may(false)) return;
    const refusal = refusalOfDetails(task, step, this.rules.at(Date.now()));
    if (refusal) return this.overlay.showAlert(`${REFUSALS[refusal].one}.`, STEPS[step].label);
    const load = () => import('./mar-action.form').then(({ VrmMedicationMarActionModal: form }) => form);
    await this.overlay.showModal(load, { step, task });
  }

  /** Whether a state that was asked for takes the form above. Else it is an undo. */
  readonly shouldShowMarActionForm = isAhead;

  /** Asks for another state of a dose, beside what was clicked. */
  openStatePicker(task: Task, event: Event) {
    const load = () => import('./task-state-picker').then((m) => m.VrmMedicationTaskStatePickerComponent);
    return this.overlay.showPopover<StateChoice['id']>(load, { task }, { event });
  }

  private async record(work: Work) {
    const { step, tasks, isUndo, isBulk, occasion } = work;
    if (!tasks.length) return;
    const { one, many, event } = isUndo ? STEPS[step].undoes : STEPS[step].does;
    const [task] = tasks;
    const medication = task!.medication && medicationName(task!.medication, '');
    const track = () =>
      isBulk
        ? this.analytics.track(`all_medications_${event}`, occasion)
        : this.analytics.track(`medication_${event}`, { ...occasion, medicationName: medication });

    tasks.forEach(({ id }) => this.begun.set(id, step));
    try {
      if (step === 'omit' && !isUndo) return void ((await this.omit(tasks)) && track());
      const stillDue = this.meanwhile();
      const wanted = isUndo ? await this.confirmedUndo(work) : await this.changesFor(step, tasks);
      const asked = tasks.filter(({ id }) => wanted.some((change) => change.id === id));
      const due = await stillDue(asked, STEPS[step].label, isUndo ? undefined : step);
      const changes = wanted.filter(({ id }) => due.some((task) => task.id === id));
      const [change] = changes;
      if (!change) return;
      this.show(tasks, step);
      const answer = this.send((params) =>
        isBulk ? many({ changes, params }) : one({ id: change.id, changes: change, params }),
      );
      track();
      await answer;
    } finally {
      const isMine = ({ id }: Task) => this.begun.get(id) === step;
      this.show(tasks.filter(isMine), undefined);
      tasks.filter(isMine).forEach(({ id }) => this.begun.delete(id));
    }
  }

  private show(tasks: readonly Task[], step: StepId | undefined) {
    this.sent.update((all) => {
      const next = new Map(all);
      for (const { id } of tasks)
        if (step) next.set(id, step);
        else next.delete(id);
      return next;
    });
  }

  /** The form sends the omission itself: after a refusal nothing that was typed is lost. */
  private async omit(tasks: readonly Task[]) {
    if (tasks.length === 1) await this.logs.tellUnruled(tasks[0]!);
    const load = () => import('./omit-task.form').then(({ VrmOmitMedicationTaskFormComponent: form }) => form);
    return this.overlay.showModal(load, { tasks });
  }

  /** One after the other, so that no two questions stand on the screen. Who leaves a question leaves out that dose. */
  private async changesFor(step: StepId, tasks: readonly Task[]) {
    const changes: Change[] = [];
    for (const task of tasks) {
      const change = { id: task.id, currentState: STEPS[step].state };
      // what was prepared is what is given, also where its amounts are not here yet
      const isPrepared = step === 'give' && task.currentState === 'pop';
      const amounts = isPrepared ? {} : await this.amountsOf(task);
      if (amounts) changes.push({ ...change, ...amounts });
    }
    return changes;
  }

  /** What follows from the dose, or what the user says where it leaves a choice. */
  private async amountsOf(task: Task): Promise<Pick<Change, 'amounts' | 'amountNotes'> | undefined> {
    const { dose } = task.inForce;
    if (dose && isValueDose(dose) && !isCounted(task, this.rules.current())) {
      const { strength = null, ...amount } = prescribedAmount(task, dose, 'total');
      if (amount.amount) return { amounts: [{ ...amount, strength, medicationTaskId: task.id }], amountNotes: null };
    }
    const load = () => import('./amount-prompt.form').then(({ VrmAmountPrompt }) => VrmAmountPrompt);
    const answer = await this.overlay.showModal<Amounts>(load, { task });
    return answer && recordOf(task, answer);
  }

  private async confirmedUndo({ step, tasks, isBulk }: Work): Promise<Change[]> {
    const { back, title, adjective } = STEPS[step].undoes;
    const what = isBulk ? `All ${adjective} medication tasks` : `This ${adjective} medication task`;
    const message = `${what} will be undone. If this is not what you want, click "No"`;
    // a second tap on "Give" after a failure may meet a dose that was given after all
    const subtitle = tasks.map(({ medication }) => medicationName(medication ?? {}, 'This medication')).join(', ');
    const isMeant = await this.overlay.confirm(message, { title: isBulk ? title.many : title.one, subtitle });
    return isMeant ? tasks.map((task) => ({ id: task.id, ...back(task) })) : [];
  }

  private async tellSkipped(refusals: readonly Refusal[]) {
    if (!refusals.length) return;
    const reasons = Object.entries(countBy(refusals, (refusal) => refusal)).map(
      ([refusal, count]) => `${count} were ${REFUSALS[refusal as Refusal].many}.`,
    );
    const message = [`${refusals.length} tasks were skipped.`, ...reasons].join(' ');
    await this.overlay.showAlert(message, 'Some Tasks Were Skipped');
  }

  /** Says which permission is missing, in the words in which an administrator finds it. */
  may(isUndo: boolean) {
    const id = isUndo ? 'medication.tasks.delete' : 'medication.tasks.create';
    if (this.permissions.hasPermission(id)) return true;
    const label = getPermissionGroups({ stateConfig: stateConfigOf(this.facility.record()?.state) })
      .flatMap(({ subGroups }) => subGroups)
      .flatMap(({ permissions }) => permissions)
      .find((permission) => permission.id === id)?.label;
    const error = new ProblemError(
      `None of your roles have permission to ${isUndo ? 'undo a prep, give, or omit' : 'prep, give, or omit'}`,
      `To do these actions, your administrator must enable the "${label}" permission on one of your roles`,
    );
    void this.overlay.showErrorMessage(error, { title: "You don't have permission" });
    return false;
  }
}
