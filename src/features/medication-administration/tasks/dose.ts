import { Component, computed, effect, inject, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { instructedStrength } from '../../../core/doses/package-strength';
import { shownName } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLongPress } from '../../../ui/lists/long-press';
import { MedIconPipe, MedNamePipe } from '../../../ui/pipes/medication-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { packageLabelOf } from '../../medications/public/package-label';
import { taskLinksOf } from './task-links';
import { STEPS } from './changes';
import { dueText } from '../../../core/time/due';
import { FacilityRulesService, noPackageText } from './facility-rules';
import { doseStatusOf, tagsOf } from './dose-status';
import { MedicationTaskManager } from './medication-task-manager';
import { ButtonId, CHANGES_PACKAGE, isCompleted, Refusal, refusalOfDetails, REFUSALS, stepsOf } from './dose-steps';
import type { MedicationTaskGraph } from './task';
import { VrmDoseLog } from './dose-log';
import { newsOf } from './prescription-news';

/** Milliseconds after a change in which a tap was still meant for the dose before it. */
const REACTION_TIME = 400;

/**
 * One dose: medication, amount, package and state, with buttons for the steps if somebody listens to them. It is a
 * card, or a table row if there is room: see the styles.
 */
@Component({
  selector: 'vrm-dose',
  imports: [MedIconPipe, MedNamePipe, RouterLink, VrmDoseLog, VrmIcon, VrmLongPress, VrmPillComponent],
  templateUrl: './dose.html',
  styleUrl: './dose.css',
  host: { '[class]': "'dose-' + state().state", '[class.long]': 'hasLongDose()' },
})
export class VrmDose {
  readonly task = input.required<MedicationTaskGraph>();
  /** As "1,000 international units": it needs more than its column. */
  protected readonly hasLongDose = computed(() => this.task().doseString.length > 14);
  /** Shows the buttons for the steps. */
  readonly actionable = input(false);
  /** What has changed since its list or form was opened. */
  readonly changed = input('');
  /** With the dose as its user saw it. */
  readonly taken = output<{ step: ButtonId; task: MedicationTaskGraph }>();
  /** A step's button was pressed long. */
  readonly held = output<ButtonId>();
  /** The package of a table row was tapped. */
  readonly itemPressed = output();

  private readonly ft = inject(FacilityTimeService);
  private readonly manager = inject(MedicationTaskManager);
  private readonly permissions = inject(PermissionService);
  private readonly rules = inject(FacilityRulesService).current;
  /** The dose before a colleague changed it on this screen. */
  private unseen?: { before: MedicationTaskGraph; until: number };
  /** Until then, nobody can have read what has changed, and a tap does nothing. */
  private unreadUntil = 0;

  protected readonly state = computed(() => {
    const task = this.task();
    const due = dueText(task.scheduledFor, this.ft);
    const state = doseStatusOf(task, due, this.rules());
    // in forms, no heading says which of the day's doses it is
    if (!this.actionable() && state.state !== 'due' && state.state !== 'missed')
      return { ...state, text: `${state.text}, due ${due}` };
    // touch screens show no tooltip that would explain a disabled button
    const isRestricted = this.actionable() && !isCompleted(task) && this.isRefused('time');
    return isRestricted ? { ...state, text: `${state.text}, time restricted` } : state;
  });
  protected readonly noPackage = computed(() => {
    const text = noPackageText(this.rules(), 'from the menu');
    // its package has been emptied since
    const wasThere = !refusalOfDetails(this.task(), 'give', this.rules());
    return wasThere ? `${text} If this dose was already given, choose "Mark Given" from the menu.` : text;
  });
  protected readonly tags = computed(() => tagsOf(this.task(), this.rules()));
  private readonly items = computed(() => {
    const { inventoryUsedForAmount, availableInventoryItems, currentState } = this.task();
    return currentState === 'created' ? availableInventoryItems.slice(0, 1) : inventoryUsedForAmount;
  });
  protected readonly supplies = computed(() =>
    this.items().map((item) => packageLabelOf(item, this.task().medication ?? {})),
  );
  protected readonly meantStrength = computed(() => {
    const { medication } = this.task();
    return medication && instructedStrength(medication, this.items());
  });
  protected readonly steps = computed(() => {
    const task = this.task();
    const updating = this.manager.updating(task.id);
    return stepsOf(task, this.rules()).map((step) => ({
      ...step,
      label: step.id === 'log' ? 'Log' : STEPS[step.id].label,
      reason: step.refusal && REFUSALS[step.refusal],
      isUpdating: updating === step.id,
    }));
  });
  /** What has changed in the prescription since the dose was planned or prepared. */
  protected readonly news = computed(() => {
    // a form says itself why its dose can't be recorded
    if (!this.actionable()) return this.changed();
    const { inForce } = this.task();
    const corrected = `The dose is now ${inForce.text}. Undo the preparation and prepare it again.`;
    return newsOf(this.task(), this.rules()) ?? (this.isRefused('changed') ? corrected : this.changed());
  });
  protected readonly mayChangeItem = computed(
    () =>
      this.actionable() &&
      this.task().availableInventoryItems.length > 0 &&
      this.permissions.hasPermission(CHANGES_PACKAGE),
  );
  protected readonly links = computed(() => taskLinksOf(this.task()));
  protected readonly name = computed(() => shownName(this.task().medication, ''));

  constructor() {
    const { me } = inject(CurrentFacility);
    effect(() => {
      if (this.changed()) this.unreadUntil = Date.now() + REACTION_TIME;
    });
    let shown: MedicationTaskGraph | undefined;
    effect(() => {
      const task = this.task();
      if (shown?.id === task.id && shown.currentState !== task.currentState)
        this.unseen = task.updatedBy === me() ? undefined : { before: shown, until: Date.now() + REACTION_TIME };
      shown = task;
    });
  }

  /**
   * Each button takes a step or undoes it. When a colleague undoes a dose at the same moment, a tap that should do so as
   * well must not give it. After a quick response, the second click of a double-click must not ask to undo the first.
   */
  protected tap(step: ButtonId, { detail: clicks }: MouseEvent) {
    const { before, until = 0 } = this.unseen ?? {};
    if (clicks < 2 && Date.now() >= this.unreadUntil)
      this.taken.emit({ step, task: before && Date.now() < until ? before : this.task() });
  }

  protected isRefused(reason: Refusal) {
    return this.steps().some(({ refusal }) => refusal === reason);
  }
}
