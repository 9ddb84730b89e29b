/*
 * Shows a resident's medications in two lists, routine and as needed, with the counts of their
 * doses in a date range. The filters drive the page: the loader puts them into its query, the
 * results reach the store, and `lists` derives the rows from there. The filter popover dispatches
 * a change to the store instead of touching the lists. The page also builds links to the record of
 * one medication and opens reports.
 */
import { Component, computed, inject } from '@angular/core';
import { createSelector, Store } from '@ngrx/store';
import { buildFilterOptions } from '../../../../core/filters/merge-filters';
import { lookups, lookupValue } from '../../../../core/lookups/lookups';
import { normalizeDateRangeFilter, utcTexts } from '../../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../../core/time/facility-time.service';
import type { Medication } from '../../../../data/entities/records';
import { pageParam } from '../../../../data/loading/current-page';
import { loader } from '../../../../data/loading/loader';
import { MedicationMarSummaryPageActions } from '../../../../store/medications/medications';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../../store/medications/prescriptions';
import { CurrentFacility } from '../../../../store/session/current-facility';
import {
  MarSummaryFilterComponentActions,
  MarSummaryFilters,
  uiMarSummaryPageFeature,
} from '../../../../store/shared/page-filters';
import { VrmInfoCardComponent } from '../../../../ui/cards/info-card';
import { VrmIcon } from '../../../../ui/components/icon';
import { VrmLoadState } from '../../../../ui/components/load-state';
import { FilterPopover } from '../../../../ui/filters/filter-popover';
import { VrmItem } from '../../../../ui/lists/item-template';
import { VrmList } from '../../../../ui/lists/list';
import { VrmMenuButtonComponent } from '../../../../ui/lists/menu-button';
import { VrmResidentFrame } from '../../../../ui/people/resident-frame';
import { MedIconPipe } from '../../../../ui/pipes/medication-pipes';
import { VrmRecordCounts } from '../../../../ui/record/record-counts';
import { VrmRecordFilterBar } from '../../../../ui/record/record-filter-bar';
import { DAYS, recordFilters } from '../../../../ui/record/record-filters';
import { VrmRecordRow } from '../../../../ui/record/record-row';
import { VrmCalloutComponent } from '../../../../ui/states/callout';
import { byUse, heldNote, noneWith, withStatus } from '../../../medications/public/medication-lists';
import { VrmMedicationStatus } from '../../../medications/public/medication-status';
import { VrmMedicationTitle } from '../../../medications/public/medication-title';
import { marName, medicationsSegments } from '../../../medications/public/segments';
import { ReportOpener } from '../../../reports/public/report-opener';
import { countsOf, isRecorded, RecordKind } from './mar-counts';

/**
 * The status filter is shared by all residents. The date range isn't, because nobody expects an old one for the next
 * resident.
 */
const selectStatuses = createSelector(
  uiMarSummaryPageFeature.selectFilters,
  (filters) => filters && { statuses: filters.statuses },
);

/**
 * The ids serve both as keys for the labels in the lookups and as the argument of `report`.
 */
const REPORTS = ['prn-report', 'mar-report', 'simplified-mar-report'] as const;

/** Each medication of a resident, with how often it was given, omitted and missed. */
@Component({
  selector: 'vrm-mar-summary-page',
  imports: [
    MedIconPipe,
    VrmCalloutComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmLoadState,
    VrmMedicationStatus,
    VrmMedicationTitle,
    VrmMenuButtonComponent,
    VrmRecordCounts,
    VrmRecordFilterBar,
    VrmRecordRow,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './mar-summary.page.html',
  styles: `
    .tools {
      justify-content: space-between;
    }
    vrm-record-row > vrm-icon {
      margin-top: 2px;
      color: var(--vrm-text-soft);
    }
    [row-title] p {
      margin: 0;
      font: var(--vrm-body);
    }
    vrm-record-counts {
      margin-top: var(--vrm-1);
    }
  `,
})
export default class VrmMarSummaryPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly popover = inject(FilterPopover);
  private readonly reportOpener = inject(ReportOpener);
  private readonly store = inject(Store);
  private readonly facility = inject(CurrentFacility).record;

  /**
   * Comes from the store and not from the loader's response, so the statuses are applied again in
   * `lists`.
   */
  private readonly medications = this.store.selectSignal(PrescriptionsSelectors.selectOfResident);
  private readonly residentId = pageParam('residentId');

  /**
   * Active medications are the default status. `selectStatuses` hands over the statuses alone, so
   * a stored date range doesn't reach this page.
   */
  private readonly inForce = recordFilters<MarSummaryFilters>(selectStatuses, {
    statuses: ['active'],
  });
  protected readonly filters = this.inForce.filters;
  protected readonly defaults = this.inForce.defaults;

  /**
   * Must come after `inForce` and `filters`, because its query is built from them.
   */
  protected readonly loader = loader(
    'record',
    ({ params: { residentId } }) => {
      const { statuses, dateRange } = this.filters();
      // The Set avoids asking for a status twice: ['active'] becomes ['active', 'hold'], and
      // ['active', 'hold'] stays as it is. The date range goes into `metrics` and not into a
      // condition on the medications, so it sets the span of the counts and not which medications
      // are asked for.
      const query = {
        // those on hold are counted below the lists
        statusId: { $in: [...new Set([...statuses, 'hold'])] },
        residentId,
        $modify: { metrics: utcTexts(dateRange) },
        $limit: 100,
        $eager: WITH_SCHEDULES,
      };
      return MedicationMarSummaryPageActions.loadMarSummary({ params: { query } });
    },
    { isCounted: true },
  );

  /**
   * The name depends on the facility's state; until the facility is known, `marName` gets
   * undefined.
   */
  protected readonly mar = computed(() => marName(this.facility()?.state));
  protected readonly segments = computed(() => medicationsSegments(this.residentId(), this.facility()?.state));
  /**
   * A medication can stand in both lists. One that is routine now but has a `givenPrnsCount` of 3
   * is listed as routine for its use and under PRN for its record. `listed` filters `rows` instead
   * of joining two lists, which keeps their order and prevents duplicates within a list.
   */
  protected readonly lists = computed(() => {
    // Medications on hold were loaded for the note as well, so the rows must be narrowed to the
    // chosen statuses here.
    const rows = withStatus(this.medications(), this.filters().statuses);
    const { routine, prn } = byUse(rows);
    // a prescription that has changed from as needed to daily has a record of both
    const listed = (list: typeof rows, kind: RecordKind) =>
      rows.filter((one) => list.includes(one) || isRecorded(one, kind));
    // `kind` decides which counts a row shows, so the same medication has different figures in the
    // two lists.
    return [
      { title: 'Routine Medications', kind: 'tasks' as const, rows: listed(routine, 'tasks') },
      { title: 'PRN Medications', kind: 'prns' as const, rows: listed(prn, 'prns') },
    ];
  });
  /**
   * Made a member because a template can't reach imported functions.
   */
  protected readonly countsOf = countsOf;
  protected readonly noneWith = noneWith;
  /**
   * Takes all loaded medications, not the filtered rows, or those on hold would already be gone.
   */
  protected readonly held = computed(() => heldNote(this.medications(), this.filters().statuses));
  /**
   * The labels in the lookups say MAR, which is replaced by the name used in the facility's state.
   * The `!` relies on the lookups having a label for each id in `REPORTS`; a missing one would
   * throw here.
   */
  protected readonly reports = computed(() =>
    REPORTS.map((id) => ({
      id,
      label: lookupValue('pdfReports', id)!.replace('MAR', this.mar()),
      icon: 'file-pdf-box' as const,
    })),
  );

  /**
   * Commands for the router. For resident r1 and batch b1 with kind 'tasks' they give
   * /residents/r1/medications/mar/b1/tasks. The batch is used and not the id of the medication.
   */
  protected linkOf({ residentId, batchId }: Medication, kind: string) {
    return ['/residents', residentId, 'medications', 'mar', batchId, kind];
  }

  protected report(reportId: (typeof REPORTS)[number]) {
    // The report starts from the past 30 days, whatever range the page is filtered by.
    const dateRange = normalizeDateRangeFilter(null, this.ft, 'past30Days');
    return this.reportOpener.open(reportId, { residentId: this.residentId() }, { dateRange });
  }

  /**
   * Waits for the popover, which starts from the filters in force and knows the defaults.
   */
  protected async filter(event: Event) {
    const filters = await this.popover.ask<MarSummaryFilters>(event, {
      sections: {
        statuses: { title: 'Filter by Status', options: buildFilterOptions(lookups.medicationStatuses) },
        dateRange: { ...DAYS, excludePresets: ['next7Days', 'tomorrow', 'nextMonth'] },
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // Without a result nothing is dispatched, and the filters stay as they were.
    if (filters) this.store.dispatch(MarSummaryFilterComponentActions.filterChanged(filters));
  }
}
