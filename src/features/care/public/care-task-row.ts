import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, effect, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { lookupValue } from '../../../core/lookups/lookups';
import { logDetails } from '../../../core/logs/log-types';
import { unlessInTime } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { CarePlanItemsSelectors, isMissed } from '../../../store/care/care';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmIcon } from '../../../ui/components/icon';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmSwipe } from '../../../ui/lists/swipe';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { factsOf, textOf } from '../../logs/public/log-texts';
import { timeOf } from '../tasks/care-task-time';
import { CareTaskManager, CareTaskScreen, CareTaskState } from './care-task-manager';
import type { ListedCareTask } from './new-instructions';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** What a list shows of each task besides its state. `minutes` is the time below a heading that has the hour. */
export type CareTaskPart = 'name' | 'resident' | 'date' | 'time' | 'minutes' | 'completor';

const REACTION_TIME = 400;

/** A care task in a list, where it can be completed, omitted and undone. */
@Component({
  selector: 'vrm-care-task-row',
  imports: [
    VrmEditedBy,
    LookupPipe,
    NgTemplateOutlet,
    RouterLink,
    VrmAvatarComponent,
    VrmIcon,
    VrmMenuButtonComponent,
    VrmSwipe,
  ],
  templateUrl: './care-task-row.html',
  styleUrl: './care-task-row.css',
})
export class VrmCareTaskRow {
  readonly task = input.required<ListedCareTask>();
  /** The page events of the screen that shows the list. */
  readonly screen = input.required<CareTaskScreen>();
  readonly shows = input<readonly CareTaskPart[]>(['name', 'resident', 'time']);
  /** The URL of its details. Without one, they open above the list. */
  readonly link = input<readonly unknown[]>();

  protected readonly manager = inject(CareTaskManager);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly itemName = this.store.selectSignal(CarePlanItemsSelectors.selectNameOf);
  protected readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  private readonly dates = new FacilityDateTimePipe();
  /** Until then, nobody can have read that the instructions have changed, and a tap does nothing. */
  private unreadUntil = 0;

  protected readonly isMissed = computed(() => isMissed(this.task(), this.ft));
  protected readonly name = computed(() => {
    const { carePlanItem } = this.task();
    return carePlanItem ? this.itemName()(carePlanItem) : 'Care Task';
  });
  protected readonly named = computed(() => `${this.name()}, ${this.nameOf()(this.task().resident)}`);
  protected readonly dependency = computed(() => {
    const type = this.task().carePlanItem?.logDependency;
    return type && logDetails[type];
  });
  /** "Thu, Mar 12, 8:00 AM" */
  protected readonly when = computed(() => {
    const [task, shows] = [this.task(), this.shows()];
    const day = shows.includes('date') && this.dates.transform(task.scheduledFor, 'DAY_DATE');
    const time = timeOf(task, this.ft);
    const isTold = shows.includes('time') || (shows.includes('minutes') && !/:00|^All Day$/.test(time));
    return [day, isTold && time].filter(Boolean).join(', ');
  });
  /** " at 10:09 PM" if it was not done in time. Only records say so. */
  protected readonly at = computed(() => {
    const { completedAt, currentState, isAllDay, scheduledFor } = this.task();
    const isTimed = this.shows().includes('completor') && currentState === 'completed' && !isAllDay;
    return isTimed ? unlessInTime(completedAt, scheduledFor, this.ft.timezone) : '';
  });
  protected readonly who = computed(() =>
    this.shows().includes('completor') ? textFormatters.fullName(this.task().completor ?? {}) : '',
  );
  /** What follows the state: why the task was omitted, or what was recorded for it. */
  protected readonly said = computed(() => {
    const { currentState, careTaskOmittedReasonId, logs } = this.task();
    const reason = lookupValue('careTaskOmittedReasons', careTaskOmittedReasonId)?.toLowerCase();
    // "Sys: 120" stays on one line
    const facts = logs.map(({ type, log }) =>
      factsOf(type, log, 'card')
        .map((fact) => (fact.label ? textOf([fact]).replaceAll(' ', '\u00a0') : fact.text))
        .join(' '),
    );
    const what = currentState === 'omitted' ? [reason] : facts;
    return what.flatMap((text) => (text ? `, ${text}` : [])).join('');
  });
  protected readonly discLabel = computed(() => {
    const verb = { scheduled: 'Complete', completed: 'Undo completion of', omitted: 'Undo omission of' };
    return `${verb[this.task().currentState]} ${this.named()}`;
  });

  protected readonly options = computed((): readonly MenuOption<CareTaskState>[] =>
    this.manager.mayChange() ? [{ id: 'omitted', label: 'Omit Care Task', icon: 'cancel' }] : [],
  );
  protected readonly swipes = computed((): readonly MenuOption<CareTaskState>[] => {
    const { currentState } = this.task();
    if (!this.manager.mayChange()) return [];
    return [
      { id: 'completed', label: 'Complete', icon: 'check', hide: currentState === 'completed' },
      { id: 'omitted', label: 'Omit', icon: 'cancel', danger: true, hide: currentState === 'omitted' },
    ];
  });

  constructor() {
    effect(() => {
      if (this.task().hasNewInstructions) this.unreadUntil = Date.now() + REACTION_TIME;
    });
  }

  protected press({ detail }: MouseEvent) {
    // after a double tap, another task may have moved below the finger, or the same one be completed already
    if (detail > 1 || Date.now() < this.unreadUntil) return;
    this.change(this.task().currentState === 'scheduled' ? 'completed' : 'scheduled');
  }

  protected change(state: CareTaskState) {
    // tasks in a record were done earlier, those of the current day are done now
    const defaultTimestamp = this.link() ? 'scheduledFor' : 'now';
    void this.manager.change(this.task(), state, this.screen(), { defaultTimestamp });
  }

  protected showTaskInfo() {
    const load = () => import('../tasks/care-task-info.modal');
    void this.overlay.showModalSingleton(load, { careTaskId: this.task().id });
  }
}
