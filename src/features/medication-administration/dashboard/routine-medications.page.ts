/*
 * Shows how far the medication rounds of one day have come, by time or by resident. Two loaders
 * request the day's doses with the residents, and the medications on hold. The doses in the store
 * are turned into rounds per resident, joined with the residents and filtered to the chosen group
 * as `people`; `times` regroups that same list. The day is kept in the URL, while the grouping is
 * remembered on the device.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../../core/device/device-settings';
import { toggled } from '../../../core/helpers/toggled';
import { AnalyticsService } from '../../../core/outside/analytics.service';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { unplannedText } from '../../../core/time/planned-ahead';
import type { MedicationTask } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import { RoutineMedicationsPageActions } from '../../../store/medication-administration/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { indexedBy } from '../../../store/shared/indexes';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmDateFilterHeaderComponent } from '../../../ui/filters/date-header';
import { ResidentsFilter } from '../../../ui/filters/residents-filter';
import { VrmResidentsFilterButton } from '../../../ui/filters/residents-filter-button';
import { VrmExpander } from '../../../ui/lists/expander';
import { VrmVirtualRows } from '../../../ui/lists/virtual-rows';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { ResidentNamePipe, RoomPipe } from '../../../ui/pipes/store-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmCount } from '../../../ui/states/count';
import { VrmMissed } from '../../../ui/states/missed';
import { dayInUrl, rangeOf } from '../../../ui/filters/day-in-url';
import { VrmDayOver } from '../../../ui/filters/day-over';
import { VrmMedicationsArea } from '../public/medications-area';
import { byTimes, groupOf, missedNow, omittedIn, progressOf } from './progress';
import { passOf, VrmRoundList } from './round-list';

type GroupBy = 'time' | 'resident';

/** The progress of the day's medication rounds, with links to each resident's doses. */
@Component({
  selector: 'vrm-routine-medications-page',
  imports: [
    PersonNamePipe,
    ResidentNamePipe,
    RoomPipe,
    RouterLink,
    VrmAvatarComponent,
    VrmCount,
    VrmDateFilterHeaderComponent,
    VrmDayOver,
    VrmExpander,
    VrmLoadState,
    VrmMedicationsArea,
    VrmMissed,
    VrmPlaceholder,
    VrmResidentsFilterButton,
    VrmRoundList,
    VrmSegment,
    VrmVirtualRows,
  ],
  host: { class: 'ion-page' },
  templateUrl: './routine-medications.page.html',
  styleUrl: './routine-medications.page.css',
})
export default class VrmRoutineMedicationsPage {
  private readonly analytics = inject(AnalyticsService);
  private readonly device = inject(DeviceSettings);
  private readonly ft = inject(FacilityTimeService);
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  /**
   * May also hold doses of other days; `progressOf` skips those that aren't due on the shown day.
   */
  private readonly tasks = this.store.selectSignal(MedicationTasksSelectors.selectAll);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectAll);

  /**
   * The device is read just once, for the first value. Later changes go through `changeGroupBy`.
   */
  protected readonly groupBy = signal(this.device.get('VIEWS__ROUTINE_MEDICATIONS__GROUP_BY'));
  protected readonly choices = [
    { id: 'time', name: 'Time' },
    { id: 'resident', name: 'Resident' },
  ] as const;
  /** At midnight, the round of last night isn't over yet. */
  protected readonly day = dayInUrl();
  protected readonly unplanned = computed(() => unplannedText(this.day(), this.ft.createDate()));
  protected readonly filter = inject(ResidentsFilter);
  /**
   * The rounds of each resident, looked up by resident id. The callback takes no zone, but its
   * result depends on it through `this.ft`, which is why the zone is among the arguments.
   */
  private readonly progress = indexedBy<MedicationTask, ReturnType<typeof progressOf>, [day: string, zone: string]>(
    'residentId',
    (tasks, day) => progressOf(tasks, day, this.ft),
  );
  /** Without medications, which would more than double the time in a large facility. Pages that show doses load them. */
  protected readonly loader = loader(
    'doses',
    () => {
      // Both ends belong to the range, as `$gte` and `$lte` include them.
      const { start, end } = rangeOf(this.day());
      const { getMedicationTasks, getResidents } = RoutineMedicationsPageActions;
      return [
        getMedicationTasks({ params: { query: { scheduledFor: { $gte: start, $lte: end }, $limit: 200 } } }),
        // also those without doses so far: a colleague may add the first one
        getResidents({ params: { query: { $limit: 200 } } }),
      ];
    },
    { isLive: true },
  );
  /** Doses of medications on hold aren't missed. */
  protected readonly heldLoader = loader('medications on hold', () => {
    // A hold that starts after the end of the range can't excuse any of its doses, so it isn't
    // requested.
    const { start, end } = rangeOf(this.day());
    // A medication discontinued before the range starts is left out. One discontinued later still
    // counts, as it may have had doses in the range that the hold excuses.
    const $or = [{ discontinuedAt: null }, { discontinuedAt: { $gte: start } }];
    return RoutineMedicationsPageActions.getMedications({
      params: { query: { heldAt: { $lte: end }, $or, $limit: 200 } },
    });
  });
  /** All doses are loaded. The chosen group only filters what is shown. */
  protected readonly people = computed(() => {
    const isInGroup = this.filter.isInGroup();
    const progress = this.progress(this.tasks(), this.day().toISODate(), this.ft.timezone);
    return this.residents().flatMap((resident) => {
      // Residents without doses on this day have no rounds here. They give an empty list, which
      // `flatMap` drops, so they get no row.
      const rounds = progress[resident.id];
      return rounds?.length && isInGroup(resident.id) ? groupOf(resident, { progress: rounds }) : [];
    });
  });
  /**
   * Built from `people`, so the group filter applies here too and residents keep their order
   * within a time. If three residents have doses at 8:00 AM and two of them are finished, that
   * group counts 2 of 3.
   */
  protected readonly times = computed(() => byTimes(this.people()));
  /** Residents whose times are open. Kept here, because scrolling removes and recreates the rows. */
  protected readonly opened = signal<ReadonlySet<string>>(new Set());
  /**
   * A medication that isn't in the store counts as not held. Until `heldLoader` has brought it,
   * its overdue open doses show as missed.
   */
  protected readonly missedIn = missedNow();
  protected readonly omittedIn = omittedIn;
  protected readonly passOf = passOf;

  protected toggle(id: string) {
    // A signal compares by identity, so `toggled` has to return a new set for readers of `opened`
    // to notice.
    this.opened.update((all) => toggled(all, id));
  }

  protected changeGroupBy(groupBy: GroupBy) {
    this.analytics.track('group_by_changed', { groupBy, page: 'Dashboard Routine Medications' });
    // Saving only affects the next visit to the page. Setting the signal below is what changes the
    // view now.
    this.device.set('VIEWS__ROUTINE_MEDICATIONS__GROUP_BY', groupBy);
    this.groupBy.set(groupBy);
  }

  protected onDateChange(date: string) {
    // Without a path the router stays on this page and changes only the query. Parameters other
    // than `date` are dropped, because nothing asks to merge them.
    void this.router.navigate([], { queryParams: { date } });
  }
}
