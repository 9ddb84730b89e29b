/*
 * Shows the care tasks of the day that is in the URL, by hour or by resident. The loader asks for
 * the tasks of that day, and the page reads them from the store through a chain of signals:
 * filtered by day and residents, joined with their relations, then grouped. Grouping and opened
 * groups are state of the page. They start from LeftPlace if the same day is shown again, and go
 * back there when the user leaves the view.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../../core/device/device-settings';
import { toggled } from '../../../core/helpers/toggled';
import { dueOf } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { unplannedText } from '../../../core/time/planned-ahead';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { CareTasksSelectors } from '../../../store/care/care';
import { careTaskRelations, DashboardCarePageActions } from '../../../store/care/care-pages';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmDateFilterHeaderComponent } from '../../../ui/filters/date-header';
import { dayInUrl, rangeOf } from '../../../ui/filters/day-in-url';
import { VrmDayOver } from '../../../ui/filters/day-over';
import { ResidentsFilter } from '../../../ui/filters/residents-filter';
import { VrmResidentsFilterButton } from '../../../ui/filters/residents-filter-button';
import { VrmExpander } from '../../../ui/lists/expander';
import { keptRows } from '../../../ui/lists/kept-rows';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCount } from '../../../ui/states/count';
import { VrmMissed } from '../../../ui/states/missed';
import { withNewInstructions } from '../public/new-instructions';
import { GroupBy, groupsOf } from './care-task-groups';
import { VrmCareTaskHours } from './care-task-hours';
import { VrmCareTaskGroupComponent } from './care-task-group';
import { VrmHourPlace } from './hour-place';
import { LeftPlace, startAtPlace } from './left-place';

/** The care tasks of a day, by hour or by resident. */
@Component({
  selector: 'vrm-dashboard-care',
  imports: [
    NgTemplateOutlet,
    PersonNamePipe,
    VrmAvatarComponent,
    VrmCareTaskGroupComponent,
    VrmCareTaskHours,
    VrmCount,
    VrmDateFilterHeaderComponent,
    VrmDayOver,
    VrmExpander,
    VrmHourPlace,
    VrmIcon,
    VrmLoadState,
    VrmMissed,
    VrmPage,
    VrmPlaceholder,
    VrmResidentsFilterButton,
    VrmSegment,
  ],
  host: { class: 'ion-page' },
  templateUrl: './dashboard-care.page.html',
  styleUrl: './dashboard-care.page.css',
})
export default class VrmDashboardCarePage {
  private readonly device = inject(DeviceSettings);
  private readonly ft = inject(FacilityTimeService);
  private readonly permissions = inject(PermissionService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly tasks = this.store.selectSignal(CareTasksSelectors.selectAll);
  /**
   * A signal that holds a function: this.join() gives the function which ofDay maps over the
   * tasks.
   */
  private readonly join = this.store.selectSignal(CareTasksSelectors.selectGraphOf);

  protected readonly filter = inject(ResidentsFilter);
  protected readonly day = dayInUrl();
  protected readonly unplanned = computed(() => unplannedText(this.day(), this.ft.createDate()));
  protected readonly isToday = computed(() => this.day().toISODate() === this.ft.today());
  private readonly left = inject(LeftPlace);
  /**
   * Read once, while the page is created, so a later change of the day does not affect it.
   * LeftPlace starts with the day null, so a first visit does not count as coming back.
   */
  private readonly isBack = this.left.day === this.day().toISODate();
  protected readonly groupBy = signal<GroupBy>(this.isBack ? this.left.groupBy : 'time');
  /**
   * The ids are the values of groupBy, and `as const` keeps them literal so that they can be
   * compared with it. Rows under an hour name the resident; rows under a resident name the time.
   */
  protected readonly choices = [
    { id: 'time', name: 'Time', shows: ['name', 'resident', 'minutes'] },
    { id: 'resident', name: 'Resident', shows: ['name', 'time'] },
  ] as const;
  /**
   * The `!` holds as long as choices has an entry for each value of GroupBy.
   */
  protected readonly shows = computed(() => this.choices.find(({ id }) => id === this.groupBy())!.shows);
  protected readonly canGroup = computed(() => this.permissions.hasFeatureFlags('group-by-care-task-list'));
  protected readonly showCompleted = computed(() => this.device.get('DASHBOARD_CARETASKS_SHOWCOMPLETED'));

  /** Everyone's tasks. The chosen group only filters what is shown. */
  protected readonly loader = loader('care tasks', () => {
    const { start, end } = rangeOf(this.day());
    // The relations are asked for together with the tasks, because the rows need the resident and
    // the care plan item of a task.
    const query = {
      $limit: 200,
      scheduledFor: { $gte: start, $lte: end },
      $eager: { resident: true, ...careTaskRelations },
    };
    return DashboardCarePageActions.getCareTasks({ params: { query } });
  });

  /**
   * The tasks in the store are not taken to be those of this day: each is compared by the day on
   * which it is due in facility time. The join comes last, so it runs just for tasks that passed
   * the filter.
   */
  private readonly ofDay = computed(() => {
    const day = this.day().toISODate();
    const isInGroup = this.filter.isInGroup();
    return this.tasks()
      .filter(({ scheduledFor, residentId }) => dueOf(scheduledFor, this.ft).day === day && isInGroup(residentId))
      .map(this.join());
  });
  protected readonly careTasks = withNewInstructions(this.ofDay, () => this.day().toISODate());
  private readonly kept = keptRows(() => this.careTasks().filter(({ currentState }) => currentState === 'scheduled'));
  /**
   * Gives groupsOf a test instead of a shortened list, so it still gets the whole day. Both
   * signals are read before the function is built, so a change of either gives a new function and
   * groups is computed again. With completed tasks hidden and kept holding only `a`, `a` is listed
   * and `b` is not.
   */
  protected readonly isListed = computed(() => {
    const [showCompleted, kept] = [this.showCompleted(), this.kept()];
    return ({ id }: { id: string }) => showCompleted || kept.has(id);
  });
  protected readonly groups = computed(() =>
    groupsOf(this.careTasks(), { by: this.groupBy(), isListed: this.isListed() }, this.ft),
  );
  /** By id, because two residents may have one name. Kept here, so that a new state of a task closes nothing. */
  protected readonly opened = signal<ReadonlySet<string>>(this.isBack ? this.left.opened : new Set());

  constructor() {
    completeNews(this.loader, () => this.careTasks().filter((task) => !task.resident || !task.carePlanItem));
    // Coming back, the tasks that are already in the store are enough to restore the place.
    // Otherwise the loader must be ready first, since tasks that arrive later could change which
    // hour is the first to do. A day without tasks does not start at all until one appears.
    const isThere = computed(() => this.careTasks().length > 0 && (this.isBack || this.loader.state() === 'ready'));
    startAtPlace(isThere, this.isBack ? this.left.place : undefined, (place) => {
      // The signals are read when the user leaves, so this is the last state of the page.
      // LeftPlace is provided in root and outlives the page; its one object is changed in place.
      const view = { day: this.day().toISODate(), groupBy: this.groupBy(), opened: this.opened() };
      Object.assign(this.left, view, { place });
    });
  }

  protected toggle(id: string) {
    this.opened.update((all) => toggled(all, id));
  }

  protected toggleShowCompleted() {
    this.device.set('DASHBOARD_CARETASKS_SHOWCOMPLETED', !this.showCompleted());
  }

  protected onDateChange(date: string) {
    // The day is not set here: it follows from the URL, which dayInUrl reads. The empty commands
    // keep the path, and the query parameters are replaced by the date alone.
    void this.router.navigate([], { queryParams: { date } });
  }
}
