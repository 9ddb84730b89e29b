/*
 * Shows the medication tasks of one batch in a month calendar and opens a task on click. The ids
 * come from the route, and so does the date range, which serves both the request and the month
 * shown. The loader asks for the tasks, the store receives them, and `records` turns those of this
 * batch into calendar entries. The calendar appears once there are records or loading is done, so
 * an empty result still shows a month.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { LookupId, lookupValue } from '../../../core/lookups/lookups';
import { loader } from '../../../data/loading/loader';
import { RoutineMarListPageActions } from '../../../store/medication-administration/medication-pass';
import { MedicationTasksSelectors } from '../../../store/medication-administration/medication-tasks';
import { followTimezone } from '../../../store/session/current-facility';
import { selectAllByParam, selectParam } from '../../../store/shared/route-selectors';
import { VrmCalendarComponent } from '../../../ui/calendar/calendar';
import type { CalendarRecord } from '../../../ui/calendar/calendar-view';
import { VrmLoadState } from '../../../ui/components/load-state';
import { RouteDateSelectors } from '../../../ui/filters/route-dates';
import { VrmDemoFrame } from './demo-frame';

/**
 * The type asks for every state, so a new state without a color does not compile. The three
 * omitted states share one color.
 */
const COLORS: Readonly<Record<LookupId<'medicationTaskStates'>, string>> = {
  created: 'state-due',
  pop: 'state-prepared',
  pass: 'state-given',
  omit: 'state-omitted',
  popOmitted: 'state-omitted',
  passOmitted: 'state-omitted',
};

/** The doses of one medication, by day. */
@Component({
  selector: 'vrm-calendar-demo-page',
  imports: [VrmCalendarComponent, VrmDemoFrame, VrmLoadState],
  host: { class: 'ion-page' },
  template: `
    <vrm-demo-frame title="MAR">
      <vrm-load-state [hasRecords]="records().length > 0" [loader]="loader" />
      @if (records().length || loader.state() === 'ready') {
        <vrm-calendar [filters]="filters()" [records]="records()" (recordClicked)="reroute($event)" />
      }
    </vrm-demo-frame>
  `,
})
export default class VrmCalendarDemoPage {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly residentId = this.store.selectSignal(selectParam('residentId'));
  /**
   * Without a range in the route this is the preset for the past 30 days.
   */
  private readonly dateRange = this.store.selectSignal(
    RouteDateSelectors.selectDateRangePickerParamsWithDefault('past30Days'),
  );
  private readonly tasks = this.store.selectSignal(
    selectAllByParam(MedicationTasksSelectors.selectAll, 'medicationBatchId'),
  );
  /**
   * The calendar opens at the start of the range, not at its end.
   */
  protected readonly filters = computed(() => ({ calendarType: 'month' as const, date: this.dateRange().startDate }));
  /**
   * The bag carries the batch id along with the entry, because `reroute` gets nothing but the
   * entry that was clicked.
   */
  protected readonly records = computed(() =>
    this.tasks().map(
      ({ id, currentState, medicationBatchId, scheduledFor }): CalendarRecord<{ medicationBatchId: string }> => ({
        label: lookupValue('medicationTaskStates', currentState) ?? '',
        date: scheduledFor,
        color: COLORS[currentState],
        id,
        bag: { medicationBatchId },
      }),
    ),
  );

  constructor() {
    // no frame around this page does it
    followTimezone();
  }

  /**
   * The date range is read inside the callback, when the request is built, and not when this field
   * is set up. The batch id is there because the route has it as a required part of its path.
   */
  protected readonly loader = loader('doses', ({ params: { medicationBatchId } }) =>
    RoutineMarListPageActions.loadMedicationTasks({
      medicationBatchId: medicationBatchId!,
      filters: {
        state: { created: true, pop: true, pass: true, omit: true },
        missedOnly: false,
        dateRange: this.dateRange(),
      },
    }),
  );

  /**
   * Every entry made in `records` has a bag, so it can be read without a check. The path starts at
   * the root and thus leaves the demos.
   */
  protected reroute({ id, bag }: CalendarRecord<{ medicationBatchId: string }>) {
    return this.router.navigate(['/residents', this.residentId(), 'medications', bag!.medicationBatchId, 'mars', id]);
  }
}
