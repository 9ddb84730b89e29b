/*
 * Requests the counts that the user has permission for and turns them into cards for issues,
 * progress and documents. The rows in `ISSUES` and `PROGRESS` say what to ask, the answers are
 * read from the store's metrics, and `counts` sums up loading and failure over all visible rows.
 * The picker's date range goes into the requests, into the links of cards that depend on it, and
 * into the store.
 */
import { Component, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { dateRangeFilterToQuery } from '../../core/time/date-range-filter';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { Loader, loader } from '../../data/loading/loader';
import { AttentionRules } from '../../store/overview/attention';
import { DashboardOverviewPageActions as events, metricsFeature, Progress } from '../../store/overview/metrics';
import { PermissionService } from '../../store/session/permission.service';
import { VrmLoadState } from '../../ui/components/load-state';
import { VrmPage } from '../../ui/components/page';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { VrmSkeleton } from '../../ui/components/skeleton';
import { VrmDateRangeFilterButtonComponent } from '../../ui/filters/date-range-button';
import { DateRangePickerService } from '../../ui/filters/date-range-picker.service';
import { MenuOption, VrmMenuButtonComponent } from '../../ui/lists/menu-button';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { lookAhead } from '../documents/public/look-ahead';
import { VrmAppointments } from './appointments/appointments';
import { CountMetric, VrmCountMetricCardComponent } from './cards/count-card';
import { ProgressMetric, VrmLinearProgressMetricCardComponent } from './cards/progress-card';
import { ISSUES, PROGRESS } from './counts';

/**
 * Joins labels as in a sentence: A, B and C give "A, B, and C".
 */
const names = new Intl.ListFormat('en-US');

/**
 * With 6 of 10 tasks done and 6 of the 8 that are due, the bars stand for 60 and 75 percent.
 * Without any tasks there are no bars, as there is nothing to take a share of.
 */
const barsOf = ({ done, all, due, doneOfDue }: Progress) =>
  all
    ? [
        { label: 'As of Today', fractionType: 'percent' as const, value: done, total: all },
        { label: 'As of Now', fractionType: 'percent' as const, value: doneOfDue, total: due },
      ]
    : [];

/** What needs attention in the facility. */
@Component({
  selector: 'vrm-dashboard-overview-page',
  imports: [
    VrmAppointments,
    VrmCountMetricCardComponent,
    VrmDateRangeFilterButtonComponent,
    VrmLinearProgressMetricCardComponent,
    VrmLoadState,
    VrmMenuButtonComponent,
    VrmPage,
    VrmPlaceholder,
    VrmSkeleton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './overview.page.html',
  styleUrl: './overview.page.css',
})
export default class VrmDashboardOverviewPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly picker = inject(DateRangePickerService);
  private readonly rules = inject(AttentionRules);
  private readonly store = inject(Store);
  private readonly failures = this.store.selectSignal(metricsFeature.selectFailures);
  private readonly weeks = lookAhead();

  protected readonly options: readonly MenuOption[] = [
    { id: 'guide', label: 'Help Guide', icon: 'help-circle-outline' },
  ];
  protected readonly metrics = this.store.selectSignal(metricsFeature.selectMetrics);
  private readonly range = computed(() => this.picker.dateRange());
  private readonly rows = computed(() => [...ISSUES, ...PROGRESS].filter(({ permissions }) => this.may(permissions)));
  /**
   * The function reads the half-minute clock, the range, the weeks and the visible rows, so the
   * requests follow a change in these.
   */
  private readonly counting = loader('counts', () => {
    const times = this.rules.at(this.ft.halfMinute(), this.range());
    return this.rows().map((row) => row.ask(times, this.weeks()));
  });

  /** Names the counts that failed. The others are right. */
  protected readonly counts = computed((): Loader => {
    // Each row is judged by the first name in its `counts`, both for failure and for being known.
    const failed = this.rows().filter(({ counts: [count] }) => this.failures()[count!]);
    // Compares with undefined because 0 is a valid count.
    const isKnown = this.rows().every(({ counts: [count] }) => this.metrics()[count!] !== undefined);
    const reason = failed.length ? this.failures()[failed[0]!.counts[0]!] : undefined;
    // Known counts win over a failure: if a later request fails, the state stays `ready` and the
    // old numbers remain. If 2 of 6 rows failed, the subject names these two, and if all 6 failed,
    // it is just "counts". `isComplete` also needs permission for every issue, so it stays false
    // for somebody who sees only some of them.
    return {
      ...this.counting,
      subject:
        failed.length < this.rows().length ? `counts of ${names.format(failed.map((row) => row.label))}` : 'counts',
      state: signal(isKnown ? 'ready' : failed.length ? 'failed' : 'loading'),
      failure: signal(reason),
      isComplete: signal(isKnown && !failed.length && ISSUES.every(({ permissions }) => this.may(permissions))),
    };
  });
  /** Cards would move under the finger while the first counts arrive. */
  protected readonly hasCounted = linkedSignal<boolean, boolean>({
    source: () => this.counts().state() !== 'loading',
    // Once true, this stays true, even if `counts` returns to loading. A failure counts as well,
    // because it also ends the first wait.
    computation: (isKnown, before) => isKnown || !!before?.value,
  });
  /**
   * A count of 0 or one that is not known yet gives no card, which is why the value can be read
   * with `!` below. Only issues that depend on the range carry it in their link, and 1234 is shown
   * as 1,234.
   */
  protected readonly issues = computed(() =>
    ISSUES.filter(({ count, permissions }) => this.may(permissions) && this.metrics()[count]).map(
      ({ count, label, icon, url, isOfRange }): CountMetric => ({
        label,
        icon,
        url,
        basedOnDateRange: isOfRange,
        value: this.metrics()[count]!.toLocaleString('en-US'),
        queryParams: isOfRange ? dateRangeFilterToQuery(this.range()) : undefined,
      }),
    ),
  );
  protected readonly progress = computed(() =>
    PROGRESS.filter(({ permissions }) => this.may(permissions)).map(({ label, icon, url, noneText, progress }) => {
      // Undefined until the count arrives. The entry then has no card but keeps its label, so the
      // row doesn't vanish from the list.
      const known = this.metrics()[progress];
      return { label, noneText, card: known && ({ label, icon, url, metric: barsOf(known) } satisfies ProgressMetric) };
    }),
  );
  protected readonly documents = computed(() => {
    const { completeDocuments, documentsTotal, upcomingDocuments, urgentDocuments } = this.metrics();
    // A total of 0 is a result and goes on, whereas undefined means that it has not been counted
    // yet.
    if (!this.permissions.hasPermission('document.documents.view') || documentsTotal === undefined) return undefined;
    const url = '/documents/overview';
    const part = { value: completeDocuments!, total: documentsTotal };
    // Both bars use the same numbers: 30 of 40 documents is 75 percent in the first and 30 out of
    // 40 in the second. Without documents there are no bars.
    const progress: ProgressMetric = {
      label: 'Documents Progress',
      icon: 'file-document',
      url,
      metric: documentsTotal
        ? [
            { label: '% Complete', fractionType: 'percent', ...part },
            { label: '# Complete', fractionType: 'proportion', ...part },
          ]
        : [],
    };
    // Unlike in `issues`, a count of 0 keeps its card here.
    const cards: CountMetric[] = [
      { label: 'Urgent Documents', icon: 'file-alert', value: urgentDocuments, url },
      { label: 'Upcoming Documents', icon: 'file-clock', value: upcomingDocuments, url },
    ];
    return { progress, cards };
  });
  protected readonly seesAppointments = computed(() => this.permissions.hasPermission('resident.appointments.view'));

  constructor() {
    // Runs at the start and after each change of the range, so the store has a range for the way
    // back from the missed tasks even if the user never chose one.
    effect(() => this.store.dispatch(events.rangeChosen({ range: this.picker.getQueryString(this.range()) })));
  }

  protected showHelpGuide() {
    // The import runs only when the guide is opened, so its code is not needed to show this page.
    return this.overlay.showModal(() => import('./help-guide'));
  }

  /**
   * All listed permissions are required, and an empty list lets everybody through.
   */
  private may(permissions: (typeof ISSUES)[number]['permissions']) {
    return permissions.every((id) => this.permissions.hasPermission(id));
  }
}
