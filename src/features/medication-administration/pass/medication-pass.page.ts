/*
 * Runs the medication pass of one resident for one day, with the URL as the state of the page:
 * resident, day and time are read from it, and the methods that change them only navigate. The
 * loader fetches the doses of the day into the store; ofDay narrows the stored ones to that day,
 * allGroups bundles them by minute, and groups keeps those of the chosen time. Steps on doses go
 * to the task manager and logs to DoseLogs. Before all doses of a time are given, the user has to
 * confirm those that have changed since the list was opened.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { nameAndStrength } from '../../../core/doses/texts';
import { sortByEach } from '../../../core/helpers/sorting';
import { AnalyticsService } from '../../../core/outside/analytics.service';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { unplannedText } from '../../../core/time/planned-ahead';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import {
  doseRelations,
  ResidentMedicationTasksPageActions,
} from '../../../store/medication-administration/medication-pass';
import { CurrentFacility } from '../../../store/session/current-facility';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { NamedRecords } from '../../../store/shared/route-loading';
import { groupBy } from '../../../store/shared/selector-helpers';
import { html } from '../../../ui/components/html';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { VrmDateFilterHeaderComponent } from '../../../ui/filters/date-header';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { VrmMissingResident } from '../../../ui/people/missing-resident';
import { textFormatters } from '../../../ui/pipes/formatters';
import { dayInUrl, rangeOf } from '../../../ui/filters/day-in-url';
import { VrmDayOver } from '../../../ui/filters/day-over';
import { STEPS } from '../tasks/changes';
import { dueOf } from '../../../core/time/due';
import { FacilityRulesService } from '../tasks/facility-rules';
import { MedicationTaskManager } from '../tasks/medication-task-manager';
import { ButtonId, lastStep, needing, REFUSALS, refusalOf, refusalOfDetails, StepId } from '../tasks/dose-steps';
import type { MedicationTaskGraph } from '../tasks/task';
import { DoseLogs } from '../tasks/dose-logs';
import { completeDoses } from '../tasks/complete-doses';
import { dosesAsOpened } from '../tasks/doses-as-opened';
import { permissionTo, seesDoses } from '../tasks/dose-permission';
import { MedicationTaskVMSelectors } from '../tasks/task.selectors';
import { VrmDose } from '../tasks/dose';
import { VrmDoseMenu } from '../tasks/dose-menu';

/**
 * The doses that are due in the same minute, under the time shown for it.
 */
interface TimeGroup {
  time: string;
  tasks: readonly MedicationTaskGraph[];
}
const ROUNDS = '/dashboard/medications/tasks';
const PAGE = 'Resident Medication Tasks';
/**
 * Compares by brand name, then by generic name, then by version, so the doses of a time keep a
 * steady order.
 */
const byMedication = sortByEach('brandName', 'genericName', 'version');

/** The medication pass of one resident: the doses of a day, at one time or at all times. */
@Component({
  selector: 'vrm-resident-medication-tasks-page',
  imports: [
    VrmAvatarComponent,
    VrmDateFilterHeaderComponent,
    VrmDayOver,
    VrmDose,
    VrmDoseMenu,
    VrmIcon,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmMissingResident,
    VrmPage,
    VrmPlaceholder,
    VrmSkeleton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './medication-pass.page.html',
  styleUrl: './medication-pass.page.css',
})
export default class VrmResidentMedicationTasksPage {
  private readonly analytics = inject(AnalyticsService);
  private readonly ft = inject(FacilityTimeService);
  private readonly logs = inject(DoseLogs);
  private readonly manager = inject(MedicationTaskManager);
  private readonly overlay = inject(OverlayService);
  private readonly router = inject(Router);
  private readonly rules = inject(FacilityRulesService).current;
  private readonly settings = inject(CurrentFacility).settings;
  private readonly store = inject(Store);

  private readonly query = this.store.selectSignal(RouterSelectors.selectQueryParams);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntitiesWithRelations);
  private readonly tasks = this.store.selectSignal(MedicationTaskVMSelectors.selectAllForResidentFromQuery);

  /**
   * An empty string stands for a URL without a resident; the lookup in resident then finds nothing
   * as long as no record has that key.
   */
  protected readonly residentId = computed((): string => this.query()['residentId'] ?? '');
  protected readonly resident = computed(() => this.residents()[this.residentId()]);
  private readonly named = inject(NamedRecords).resident;
  /**
   * A resident who is already in the store isn't missing, whatever the request for the record
   * says.
   */
  protected readonly isMissing = computed(() => !this.resident() && this.named.isMissing());
  protected readonly name = computed(() => textFormatters.fullName(this.resident() ?? {}));
  /** Empty until it is known. */
  protected readonly room = computed(() => {
    // A roomId of null is known to mean no room. An undefined one, or an id whose room isn't there
    // yet, leaves the text empty, so 'Room unassigned' doesn't flash up during loading.
    const { roomId, room } = this.resident() ?? {};
    if (room) return `Room ${room.identifier}`;
    return roomId === null ? 'Room unassigned' : '';
  });
  protected readonly place = computed(() => ({ page: PAGE, residentId: this.residentId() }));
  /** At midnight, tonight's doses must not take the places of last night's. */
  protected readonly day = dayInUrl();
  protected readonly unplanned = computed(() => unplannedText(this.day(), this.ft.createDate()));
  /**
   * Both the resident and the day are read inside the callback, so the request is built from what
   * the URL says at that time. The bounds are inclusive, and at most 200 doses are asked for.
   */
  protected readonly loader = loader('doses', () => {
    const { start, end } = rangeOf(this.day());
    const query = {
      residentId: this.residentId(),
      scheduledFor: { $lte: end, $gte: start },
      $limit: 200,
      $eager: doseRelations,
    };
    return ResidentMedicationTasksPageActions.getMedicationTasks({ params: { query } });
  });
  /** Without a time in the URL, all doses are shown. */
  protected readonly time = computed((): string => this.query()['time'] ?? 'all');

  /**
   * The store can hold doses of this resident for other days, for example after the date was
   * changed. They are dropped by comparing the day on which they are due in the facility's time,
   * not the date in UTC. The loader is handed over at once, so this field has to stay below it.
   */
  private readonly ofDay = completeDoses(
    computed(() => {
      const day = this.day().toISODate();
      return this.tasks().filter(({ scheduledFor }) => dueOf(scheduledFor, this.ft).day === day);
    }),
    this.loader,
  );
  /**
   * The second argument names the list. Another resident or another day gives another name, and
   * the doses remembered for the previous list are forgotten.
   */
  protected readonly changesOf = dosesAsOpened(this.ofDay, () => `${this.residentId()} ${this.day().toISODate()}`);
  private readonly allGroups = computed((): TimeGroup[] => {
    // Whole minutes since 1970: 08:00:10 and 08:00:50 fall into the same group. The clock text
    // wouldn't do as a key, because when the clocks are set back, 1:30 comes twice, and those
    // doses are an hour apart.
    const minuteOf = ({ scheduledFor }: MedicationTaskGraph) => Math.floor(Date.parse(scheduledFor) / 60_000);
    const sorted = this.ofDay().toSorted((a, b) => minuteOf(a) - minuteOf(b));
    // The keys are whole numbers, which an object lists in rising order, so the groups follow the
    // sorted doses. Each group has at least one dose, which is why the first can be read for the
    // time. A dose without a medication is compared as an empty one.
    return Object.values(groupBy(sorted, (task) => String(minuteOf(task)))).map((tasks = []) => ({
      time: dueOf(tasks[0]!.scheduledFor, this.ft).time,
      tasks: tasks.toSorted(({ medication: a = {} }, { medication: b = {} }) => byMedication(a, b)),
    }));
  });
  /**
   * Two groups can carry the same time when the clocks are set back. The Set offers it once and
   * keeps the order of the day; choosing it shows both groups.
   */
  protected readonly times = computed(() => [...new Set(this.allGroups().map(({ time }) => time))]);
  protected readonly groups = computed(() =>
    this.allGroups().filter(({ time }) => this.time() === 'all' || time === this.time()),
  );
  /** Knows the list from which the user came: only its own URL leads back to the place where it was left. */
  private readonly opening = this.router.currentNavigation();
  /** To the day of this round, also after midnight. */
  protected readonly backTo = computed(() => {
    const date = this.day().toISODate();
    // The whole URL is kept, with its query, but only its path is compared with ROUNDS.
    const from = this.opening?.previousNavigation?.finalUrl;
    const isList = from?.toString().split('?')[0] === ROUNDS;
    // The list is reused only if this page was opened for the day it still shows. Opened from the
    // list for March 10 and moved on to March 11, it links to a new URL for March 11 instead.
    return isList && this.opening?.extractedUrl.queryParams['date'] === date
      ? from
      : this.router.createUrlTree([ROUNDS], { queryParams: { date } });
  });
  protected readonly sees = seesDoses();
  protected readonly showsBulk = computed(
    () => !!this.settings()['general.medication.showBulkButtons']?.value && this.sees(),
  );

  /**
   * The log button works as a switch: an existing log is removed, otherwise one is recorded. The
   * other buttons are steps of the dose and go to the manager together with the details for
   * analytics. Neither call is awaited, so nothing here learns of the outcome.
   */
  protected take({ step, task }: { step: ButtonId; task: MedicationTaskGraph }, time: string) {
    if (step === 'log') void (task.log ? this.logs.remove(task) : this.logs.record(task));
    else void this.manager.take(step, task, this.occasion({ time }));
  }

  /** Actions for all doses of a time. Those that can't be given now are left out. */
  protected bulkOptions({ tasks }: TimeGroup): MenuOption<StepId>[] {
    return (Object.keys(STEPS) as StepId[]).map((id) => {
      const { label, icon, undoes } = STEPS[id];
      // One entry for each dose that still needs the step. An empty entry means that the step may
      // be taken now, otherwise it says why not.
      const refusals = needing(id, tasks).map((task) => refusalOf(task, id, this.rules()));
      const option = { id, icon, isApart: id === 'omit', permission: permissionTo('take') };
      // No dose needs the step any more. If it is the last step of at least one dose, the option
      // turns into its undoing, with the permission for that; otherwise it stays visible but
      // disabled. The id remains the same in each case.
      if (!refusals.length) {
        const isTaken = tasks.some((task) => lastStep(task) === id);
        return isTaken
          ? { ...option, label: undoes.label, permission: permissionTo('undo') }
          : { ...option, label: `${label} All`, disabled: true, description: REFUSALS.done };
      }
      // With three doses, one of them refused for its time, two are ready and the label ends in
      // 'All (2)'. With none ready the number is left out.
      const ready = refusals.filter((refusal) => !refusal).length;
      // The option is disabled only if the time is what stands against each dose. Refusals for
      // other reasons leave it enabled, even when no dose is ready. The list can't be empty here,
      // where every() would be true for nothing.
      const isRestricted = refusals.every((refusal) => refusal === 'time');
      return {
        ...option,
        label: `${label} All${ready ? ` (${ready})` : ''}`,
        ...(isRestricted && { disabled: true, description: REFUSALS.time }),
      };
    });
  }

  protected async takeAll(step: StepId, { tasks, time }: TimeGroup) {
    // Only giving asks first; going back in the dialog ends it here, before the manager has been
    // called.
    if (step === 'give' && !(await this.knowsChanges(tasks))) return;
    void this.manager.takeAll(step, tasks, this.occasion({ time }));
  }

  /** Whoever gives all doses at once may not have scrolled to the one that says what has changed. */
  private async knowsChanges(tasks: readonly MedicationTaskGraph[]) {
    // Collects a paragraph for each dose that would really be given now and whose dose text
    // differs from what was first shown. Refused doses are skipped, since this action doesn't give
    // them. The empty array makes flatMap leave a dose out.
    const changed = needing('give', tasks).flatMap((task) => {
      const changes = !refusalOf(task, 'give', this.rules()) && this.changesOf(task);
      const { medication } = task;
      return changes
        ? html`<p><b translate="no">${nameAndStrength(medication)}</b>: ${changes} ${medication?.instructions}</p>`
        : [];
    });
    const buttons = { title: 'Changed Doses', goOn: 'Give All', goBack: 'Go Back' };
    // Without changes the answer is yes at once and no dialog opens.
    return !changed.length || this.overlay.mayGoOn(changed.join(''), buttons);
  }

  /** A long press opens the form with the details, unless the step is already done. */
  protected ask(step: ButtonId, task: MedicationTaskGraph, time: string) {
    // Logs have no such form. A refusal other than 'done', such as one for the time, doesn't keep
    // the form from opening.
    if (step === 'log' || refusalOfDetails(task, step, this.rules()) === 'done') return;
    this.analytics.track(`${step}_long_pressed`, this.occasion({ time, medicationId: task.medicationId }));
    void this.manager.openMarActionForm(STEPS[step].state, task);
  }

  protected selectTime(time: string) {
    this.analytics.track('time_selected', this.occasion({ time }));
    // The day and the resident stay in the URL, so only groups changes and the doses of the day
    // are kept.
    this.go({ time });
  }

  /**
   * Keeps the chosen time, unlike showToday: whoever looks at the 8:00 doses sees those of 8:00 on
   * the new day.
   */
  protected onDateChange(date: string) {
    this.analytics.track('date_changed', { ...this.place(), date });
    this.go({ date });
  }

  protected showToday(date: string) {
    this.analytics.track('date_changed', { ...this.place(), date });
    // last night's time would offer tonight's doses this morning
    this.go({ date, time: 'all' });
  }

  protected async chooseResident() {
    const { start, end } = rangeOf(this.day());
    // The menu is imported when it is first opened. It gets the same bounds of the day as the
    // loader, so both speak of the same doses.
    const chosen = await this.overlay.showModal<{ id: string; name: string; group: string }>(
      () => import('./residents-menu'),
      { range: [start, end], time: this.time(), residentId: this.residentId() },
      { cssClass: 'end-modal', backdropDismiss: true },
    );
    // The menu was closed without a choice.
    if (!chosen) return;
    const { id: residentId } = chosen;
    // The spread brings the resident shown so far; the chosen one has to come after it to replace
    // it.
    this.analytics.track('resident_selected', { ...this.occasion({}), residentId });
    this.go({ residentId });
  }

  /**
   * What analytics is told about each action: page, resident and day. The additions come last and
   * would replace an entry of the same name.
   */
  private occasion(more: object) {
    return { ...this.place(), date: this.day().toISODate(), ...more };
  }

  private go(queryParams: object) {
    // An empty path stays on this page, and merging keeps the parameters that aren't named. The
    // signals read from the URL then bring the page up to date, so no method has to set them.
    void this.router.navigate([], { queryParams, queryParamsHandling: 'merge' });
  }
}
