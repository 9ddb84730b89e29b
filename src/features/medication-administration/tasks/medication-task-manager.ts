import { inject, Injectable, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { UnsavedInput } from '../../../core/device/unsaved-input';
import { isValueDose } from '../../../core/doses/dose';
import { nameAndStrength } from '../../../core/doses/texts';
import { counted } from '../../../core/helpers/plural';
import { AnalyticsService } from '../../../core/outside/analytics.service';
import { now } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { dueOf, dueText } from '../../../core/time/due';
import { farAhead } from '../../../core/time/far-ahead';
import type { RequestParams } from '../../../data/requests/requests';
import type { ServerError } from '../../../data/server/service';
import { MedicationTaskStateChange } from '../../../store/medication-administration/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { CurrentFacility } from '../../../store/session/current-facility';
import { escapeHtml, html } from '../../../ui/components/html';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { Amounts, prescribedAmount } from '../amounts/amounts';
import { recordOf, STEPS } from './changes';
import { FacilityRulesService } from './facility-rules';
import { concurrentChanges } from './concurrent-changes';
import { dosePermission } from './dose-permission';
import { isCounted, lastStep, needing, refusalOf, refusalOfDetails, REFUSALS } from './dose-steps';
import type { StateChoice, StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';
import { DoseLogs } from './dose-logs';
import { undoQuestion } from './undo-question';

type Task = MedicationTaskGraph;
type Change = MedicationTaskStateChange;
type Recorded = Pick<Change, 'amounts' | 'amountNotes'>;
/** Context for the analytics service. */
export type Occasion = Readonly<Record<string, unknown>>;
interface Work {
  step: StepId;
  tasks: readonly Task[];
  isUndo: boolean;
  /** Changes all doses of a time in one request. */
  isBulk: boolean;
  occasion: Occasion;
}

const ORDER: readonly StepId[] = ['prep', 'give', 'omit'];
/** Hours. A list of all times has the same medication again some cards further down. */
const EARLY = 3;
const LATE = EARLY * 3_600_000;

/**
 * Prepares, gives and omits doses, and undoes each of these. The store changes only after the server has replied.
 * Different doses never wait for each other, and a second tap on a pending step is ignored.
 */
@Injectable({ providedIn: 'root' })
export class MedicationTaskManager {
  private readonly analytics = inject(AnalyticsService);
  private readonly facility = inject(CurrentFacility);
  private readonly ft = inject(FacilityTimeService);
  private readonly logs = inject(DoseLogs);
  private readonly overlay = inject(OverlayService);
  private readonly unsaved = inject(UnsavedInput);
  private readonly rules = inject(FacilityRulesService);
  private readonly send = sender();
  private readonly store = inject(Store);
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly stored = this.store.selectSignal(MedicationTasksSelectors.selectEntities);
  private readonly watchChanges = concurrentChanges();
  private readonly confirmUndo = undoQuestion();
  readonly may = dosePermission();
  /** Steps from the tap to the reply, including all questions in between. */
  private readonly begun = new Map<string, StepId>();
  private readonly sent = signal<ReadonlyMap<string, StepId>>(new Map());

  /** The step of a task that is being saved. */
  updating(taskId: string) {
    return this.sent().get(taskId);
  }

  /** Handles a tap on a button: takes the step, or undoes it if it was the last one. */
  async take(step: StepId, task: Task, occasion: Occasion = {}) {
    // a dose can be given while its preparation is still being saved, but not the reverse, and not while a form is opening
    const running = this.begun.get(task.id);
    if (running && (!this.updating(task.id) || ORDER.indexOf(running) >= ORDER.indexOf(step))) return;
    const isUndo = lastStep(task) === step;
    if (!isUndo && this.hasJustTaken(step, task)) return;
    if (!this.may(isUndo)) return;
    const refusal = refusalOf(task, step, this.rules.at(now()));
    if (refusal) await this.overlay.showAlert(`${REFUSALS[refusal]}.`, STEPS[step].label);
    else await this.record({ step, tasks: [task], isUndo, isBulk: false, occasion });
  }

  /** The second tap of two can come before the result of the first one is drawn. */
  private hasJustTaken(step: StepId, { id }: Task) {
    const stored = this.stored()[id];
    return !!stored && lastStep(stored) === step && stored.updatedBy === this.facility.me();
  }

  /** The same for all doses of a time. It takes the step for those that need it, or undoes it for all if none do. */
  async takeAll(step: StepId, tasks: readonly Task[], occasion: Occasion = {}) {
    const free = tasks.filter(({ id }) => !this.begun.has(id));
    const open = needing(step, free);
    const done = free.filter((task) => lastStep(task) === step);
    const isUndo = !open.length;
    if ((isUndo && !done.length) || !this.may(isUndo)) return;

    const rules = this.rules.at(now());
    const refusals = open.map((task) => refusalOf(task, step, rules));
    const ready = open.filter((_, at) => !refusals[at]);
    const skipped = open.flatMap(({ medication }, at) => {
      const refusal = refusals[at];
      return refusal ? `${nameAndStrength(medication, 'This medication')} (${inSentence(REFUSALS[refusal])})` : [];
    });
    const refused = await this.record({ step, tasks: isUndo ? done : ready, isUndo, isBulk: true, occasion });
    // otherwise it would seem as if the others were recorded
    if (refused) await this.tellSkipped(skipped, refused);
  }

  /** Opens the form that records a step with its details: time, staff member and amount. */
  async openMarActionForm(state: 'pop' | 'pass' | 'omit', task: Task) {
    const step = lastStep({ currentState: state })!;
    // who omitted a dose, and why, is deleted once it is given after all
    const isOmitted = lastStep(task) === 'omit';
    if (!this.may(false) || (isOmitted && !this.may(true))) return;
    const refusal = refusalOfDetails(task, step, this.rules.at(now()));
    if (refusal) return this.overlay.showAlert(`${REFUSALS[refusal]}.`, STEPS[step].label);
    if (isOmitted && !(await this.confirmUndo('omit', [task]))) return;
    const question = this.questionAbout(step, [task]);
    if (question && !(await this.overlay.confirm(...question))) return;
    const load = () => import('./mar-action.form');
    await this.overlay.showModal(load, { step, task });
  }

  /** Opens the list of states beside the clicked element. */
  openStatePicker(task: Task, event: Event) {
    const load = () => import('./task-state-picker');
    return this.overlay.showPopover<StateChoice['id']>(load, { task }, { event });
  }

  private questionAbout(step: StepId, tasks: readonly Task[]): [message: string, title: string] | undefined {
    const times = tasks.map(({ scheduledFor }) => scheduledFor);
    const ahead = step === 'give' && farAhead(times, this.ft, EARLY);
    if (!ahead) return undefined;
    return [html`${this.sayWhat(tasks, 'is', 'are')} due ${ahead.when}. Give now?`, ahead.title];
  }

  /** Whoever finds yesterday's dose open may give it now, but mostly records what was given then. */
  private async isGivenNow(tasks: readonly Task[]) {
    const isLate = ({ scheduledFor }: Task) =>
      dueOf(scheduledFor, this.ft).day < this.ft.today() && now() - Date.parse(scheduledFor) > LATE;
    const late = tasks.find(isLate);
    if (!late) return true;
    const due = html`${this.sayWhat(tasks, 'was', 'were')} due ${dueText(late.scheduledFor, this.ft)}.`;
    const title = 'Due on an Earlier Day';
    if (tasks.length > 1) {
      const advice = 'If they were already given, choose "Mark Given" from the menu of each.';
      return this.overlay.mayGoOn(`${due} ${advice}`, { title, goOn: 'Give Now', goBack: 'Go Back' });
    }
    const texts = { title, primaryButtonText: 'Enter Time', secondaryButtonText: 'Just Now' };
    const wasEarlier = await this.overlay.ask(`${due} When was it given?`, texts);
    if (wasEarlier) await this.openMarActionForm('pass', late);
    return wasEarlier === false;
  }

  /** "Latanoprost for Mae Okonkwo is" */
  private sayWhat(tasks: readonly Task[], is: string, are: string) {
    const { medication, residentId } = tasks[0]!;
    const whom = this.nameOf()(this.residents()[residentId]);
    return tasks.length > 1
      ? `These doses for ${whom} ${are}`
      : `${nameAndStrength(medication, 'This dose')} for ${whom} ${is}`;
  }

  /** Resolves to the reasons why the server has refused some of several doses, or `undefined` if the user wants none of them. */
  private async record(work: Work): Promise<string[] | undefined> {
    const { step, tasks, isUndo, isBulk, occasion } = work;
    if (!tasks.length) return [];
    const { one, many, event } = isUndo ? STEPS[step].undoes : STEPS[step].does;
    const [task] = tasks;
    const track = () =>
      isBulk
        ? this.analytics.track(`all_medications_${event}`, occasion)
        : this.analytics.track(`medication_${event}`, { ...occasion, medicationId: task!.medicationId });

    tasks.forEach(({ id }) => this.begun.set(id, step));
    try {
      const question = !isUndo && this.questionAbout(step, tasks);
      if (question && !(await this.overlay.confirm(...question))) return undefined;
      if (step === 'give' && !isUndo && !(await this.isGivenNow(tasks))) return undefined;
      if (step === 'omit' && !isUndo) {
        if (await this.omit(tasks)) track();
        return [];
      }
      if (tasks.length === 1 && !isUndo && !this.knownAmounts(step, task!)) {
        if (await this.askAmount({ step, task: task! })) track();
        return [];
      }
      const stillDue = this.watchChanges();
      const wanted = isUndo ? await this.confirmedUndo(work) : await this.changesFor(step, tasks);
      if (!wanted) return undefined;
      const asked = tasks.filter(({ id }) => wanted.some((change) => change.id === id));
      const due = await stillDue(asked, STEPS[step].label, isUndo ? undefined : step);
      const changes = wanted.filter(({ id }) => due.some((task) => task.id === id));
      const [change] = changes;
      if (!change) return [];
      this.show(tasks, step);
      const sendOne = (change: Change, more?: RequestParams) =>
        this.send((params) => one({ id: change.id, changes: change, params }), { seen: tasks, ...more });
      if (!isBulk) {
        const answer = sendOne(change);
        track();
        await answer;
        return [];
      }
      let isRefused = false;
      const answer = this.send((params) => many({ changes, params }), {
        seen: tasks,
        onError: (error) => (isRefused = !isUndo && changes.length > 1 && isRefusal(error)),
        errorMessages: { title: 'No Dose Was Recorded', skip: () => isRefused },
      });
      track();
      await answer;
      if (!isRefused) return [];
      // the server saves all of them or none, and one that can't be given must not keep the resident from the others
      const reasons: string[] = [];
      for (const change of changes) {
        const known = reasons.length;
        const isRefusedToo = () => reasons.length > known;
        const onError = (error: unknown) => void (isRefusal(error) && reasons.push(error.message));
        const errorMessages = { title: 'Not All Doses Were Recorded', skip: isRefusedToo };
        // without a connection, the others would be lost as well
        if (!(await sendOne(change, { onError, errorMessages })) && !isRefusedToo()) break;
      }
      return reasons;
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

  /** The form itself sends the omission, so that nothing is lost if it fails. */
  private async omit(tasks: readonly Task[]) {
    if (tasks.length === 1) await this.logs.tellUnruled(tasks[0]!);
    const load = () => import('./omit-task.form');
    return this.overlay.showModal(load, { tasks });
  }

  /** Asks about one dose after the other. `undefined` if the user has closed a question: then no dose is recorded. */
  private async changesFor(step: StepId, tasks: readonly Task[]) {
    const changes: Change[] = [];
    const isHere = this.overlay.here();
    // whoever goes to another page in between has agreed to record none of them
    const hasLeft = () => tasks.length > 1 && !isHere();
    let hasEnded = false;
    // none of several doses is recorded before the last one was asked about
    const end = this.unsaved.add({ holds: () => tasks.length > 1, name: () => STEPS[step].label });
    for (const task of tasks) {
      const known = this.knownAmounts(step, task);
      const answer = known ? undefined : await this.askAmount<Amounts>({ step, task, isOneOfMany: true });
      hasEnded = hasLeft() || (!known && !answer);
      if (hasEnded) break;
      // an answer without amounts skips this dose
      const amounts = known ?? (answer?.amounts.length ? recordOf(task, answer) : undefined);
      if (amounts) changes.push({ id: task.id, currentState: STEPS[step].state, ...amounts });
    }
    end();
    if (!hasEnded) return changes;
    const names = tasks.map(({ medication }) => nameAndStrength(medication, 'This medication')).join(', ');
    if (isHere()) await this.overlay.showAlert(html`No dose was recorded: ${names}.`, `${STEPS[step].label} All`);
    return undefined;
  }

  /** What needs no question: the amount that was prepared, or that the dose determines. */
  private knownAmounts(step: StepId, task: Task): Recorded | undefined {
    // the amounts that were prepared are the ones that are given, even if they haven't loaded
    if (step === 'give' && task.currentState === 'pop') return {};
    const { dose } = task.inForce;
    if (!dose || !isValueDose(dose) || isCounted(task, this.rules.current())) return undefined;
    const { strength = null, ...amount } = prescribedAmount(task, dose, 'total');
    return amount.amount
      ? recordOf(task, { amounts: [{ ...amount, strength, id: null }], amountNotes: null })
      : undefined;
  }

  /** The form sends a single dose itself, too. */
  private askAmount<Answer>(inputs: { step: StepId; task: Task; isOneOfMany?: true }) {
    const load = () => import('./amount-prompt.form');
    return this.overlay.showModal<Answer>(load, inputs);
  }

  private async confirmedUndo({ step, tasks, isBulk }: Work): Promise<Change[]> {
    const isMeant = await this.confirmUndo(step, tasks, isBulk);
    return isMeant ? tasks.map((task) => ({ id: task.id, ...STEPS[step].undoes.back(task) })) : [];
  }

  /** `skipped` names doses that were not sent, `refused` has the server's sentences about others. */
  private async tellSkipped(skipped: readonly string[], refused: readonly string[]) {
    const count = skipped.length + refused.length;
    if (!count) return;
    const what = `${counted(count, 'dose')} ${count === 1 ? 'was' : 'were'} skipped`;
    const message = [skipped.length ? `${what}: ${skipped.join(', ')}.` : `${what}.`, ...refused].join(' ');
    await this.overlay.showAlert(escapeHtml(message), 'Some Tasks Were Skipped');
  }
}

/** "in 20 minutes", "in 24 hours", "in 3 days" */
const inSentence = (text: string) => text[0]!.toLowerCase() + text.slice(1);

/** The server has answered that a dose can't be recorded like this. Other failures concern all doses alike. */
const isRefusal = (error: unknown): error is ServerError => [400, 409].includes((error as ServerError).code);
