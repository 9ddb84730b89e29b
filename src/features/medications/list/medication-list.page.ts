/*
 * Requests one resident's medications by status and shows them as a routine and a PRN list.
 * Defaults, URL query and the choice kept in the store are merged into `filters`, which the
 * request, the visible rows and the note about held medications read. The filter popover doesn't
 * change the lists directly: it dispatches its result to the store, from where it comes back
 * through `filters`. Selected rows feed the bulk flagging for orders, and reports open for the
 * same resident.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { buildFilterOptions, mergeFilters } from '../../../core/filters/merge-filters';
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { normalizeDateRangeFilter } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { Medication } from '../../../data/entities/records';
import { pageParam } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import { MedicationListPageActions } from '../../../store/medications/medications';
import { PrescriptionsSelectors, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { CurrentFacility } from '../../../store/session/current-facility';
import {
  MedicationListFilterActions,
  MedicationListFilters,
  uiMedicationListPageFeature,
} from '../../../store/shared/page-filters';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmFilterButtonComponent } from '../../../ui/filters/filter-button';
import { FilterPopover } from '../../../ui/filters/filter-popover';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { VrmMultiSelectHeaderComponent } from '../../../ui/lists/selection-bar';
import { Selections } from '../../../ui/lists/selections';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../ui/people/resident-frame';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { ReportOpener } from '../../reports/public/report-opener';
import { medicationsSegments } from '../public/segments';
import { openMedicationForm } from '../public/open-medication-form';
import { byUse, heldNote, noneWith, tagsOf, withStatus } from '../public/medication-lists';
import { VrmMedicationRow } from './medication-row';

/**
 * Used both for merging and by the filter popover, so the two agree on what the unfiltered page
 * shows.
 */
const DEFAULTS: MedicationListFilters = { statuses: ['active'] };
/**
 * `as const` keeps the ids as literal types, from which `Report` is derived. An id added here also
 * appears in `reports`, and `report()` opens it with the past 30 days unless it gets its own case
 * there.
 */
const REPORTS = ['centrally-stored-report', 'simplified-medication-list', 'manual-med-sheet'] as const;
type Report = (typeof REPORTS)[number];

/** A resident's active medications, and optionally those on hold or discontinued. */
@Component({
  selector: 'vrm-medication-list-page',
  imports: [
    VrmAddButton,
    VrmCalloutComponent,
    VrmFilterButtonComponent,
    VrmIcon,
    VrmInfoCardComponent,
    VrmItem,
    VrmList,
    VrmLoadState,
    VrmMedicationRow,
    VrmMenuButtonComponent,
    VrmMultiSelectHeaderComponent,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './medication-list.page.html',
  styles: `
    .tools {
      justify-content: space-between;
    }
  `,
})
export default class VrmMedicationListPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly popover = inject(FilterPopover);
  private readonly reportOpener = inject(ReportOpener);
  private readonly settings = inject(CurrentFacility).settings;
  private readonly store = inject(Store);

  private readonly query = this.store.selectSignal(RouterSelectors.selectQueryParams);
  private readonly chosen = this.store.selectSignal(uiMedicationListPageFeature.selectFilters);
  /**
   * Can hold more than the lists show, because medications on hold are requested too. Use `rows`
   * for what is visible.
   */
  private readonly medications = this.store.selectSignal(PrescriptionsSelectors.selectOfResident);
  private readonly prescriptions = this.store.selectSignal(PrescriptionsSelectors.selectByBatchId);
  private readonly residentId = pageParam('residentId');

  protected readonly defaults = DEFAULTS;
  protected readonly filters = computed(() => {
    // A query parameter is a string if it is given once and an array if it is repeated. `flat()`
    // makes a list of both: 'hold' becomes ['hold'], and a missing parameter becomes [].
    const fromQuery = { statuses: [this.query()['statuses'] ?? []].flat() };
    return mergeFilters({ fromDefaults: DEFAULTS, fromQuery, fromStore: this.chosen() }).filters;
  });
  /**
   * The filter ['active'] requests ['active', 'hold']. The Set keeps 'hold' from being sent twice
   * if the user has chosen it as well.
   */
  protected readonly loader = loader('medications', ({ params: { residentId } }) => {
    // those on hold are counted below the lists
    const statusId = { $in: [...new Set([...this.filters().statuses, 'hold'])] };
    const query = { residentId, statusId, $limit: 100, $eager: WITH_SCHEDULES };
    return MedicationListPageActions.loadResidentMedications({ params: { query } });
  });
  /**
   * Takes out the medications that were requested only for the note on held ones. The lists and
   * the selection both build on this result.
   */
  protected readonly rows = computed(() => withStatus(this.medications(), this.filters().statuses));
  /**
   * Until loading is finished, an empty list is left out, so that the page doesn't say "none" too
   * early. A list that already has rows is shown at once.
   */
  protected readonly lists = computed(() => {
    const { routine, prn } = byUse(this.rows());
    const lists = [
      { title: 'Routine Medications', rows: routine },
      { title: 'PRN Medications', rows: prn },
    ];
    // a list without medications says that there are none
    return lists.filter(({ rows }) => rows.length || this.loader.state() === 'ready');
  });
  protected readonly noneWith = noneWith;
  /**
   * Needs the unfiltered medications: with the default filter, `rows` no longer contains those on
   * hold.
   */
  protected readonly held = computed(() => heldNote(this.medications(), this.filters().statuses));
  /**
   * `facilityState` and `facility` are initialized further down. This works because `computed`
   * runs its function only when it is first read, so don't read this signal in an earlier field
   * initializer.
   */
  protected readonly segments = computed(() => medicationsSegments(this.residentId(), this.facilityState()));
  private readonly facilityState = computed(() => this.facility()?.state);
  private readonly facility = inject(CurrentFacility).record;

  /**
   * Receives a function instead of an array, so that it can ask for the current rows after the
   * filter or the data has changed.
   */
  protected readonly selections = new Selections<Medication>(() => this.rows());
  /** The selected medications that aren't flagged yet. */
  private readonly toFlag = computed(() => this.selections.selected().filter(({ needsOrdering }) => !needsOrdering));
  /**
   * Decides what `flag()` does: one unflagged medication in the selection is enough to flag, and
   * only a selection without any is unflagged.
   */
  protected readonly flags = computed(() => this.toFlag().length > 0);

  protected readonly reports = REPORTS.map((id) => ({
    id,
    label: lookupValue('pdfReports', id)!,
    icon: 'file-pdf-box' as const,
  }));

  /**
   * The `tagsOf` called inside is the imported function, not this method. A medication whose batch
   * isn't among the prescriptions gets no tags.
   */
  protected tagsOf({ batchId }: Medication) {
    const prescribed = this.prescriptions()[batchId];
    return prescribed ? tagsOf(prescribed, this.settings()['general.medication.daysNew']?.value, this.ft) : [];
  }

  protected async filter(event: Event) {
    const filters = await this.popover.ask<MedicationListFilters>(event, {
      sections: { statuses: { title: 'Filter by Status', options: buildFilterOptions(lookups.medicationStatuses) } },
      filters: this.filters(),
      defaults: DEFAULTS,
    });
    // Without a result from the popover, nothing is dispatched and the previous choice stays.
    if (filters) this.store.dispatch(MedicationListFilterActions.filterChanged(filters));
  }

  /**
   * Flagging sends only the ids that still need it: of three selected medications with one already
   * flagged, two are sent. Unflagging sends the whole selection, since all of it is flagged then.
   */
  protected flag() {
    const { bulkFlagToOrder, bulkUnflagToOrder } = MedicationListPageActions;
    const idsOf = (medications: readonly Medication[]) => medications.map(({ id }) => id);
    // Passed along as a callback instead of being called here, so that the selection isn't lost as
    // soon as the request starts.
    const onSuccess = () => this.selections.clear();
    this.store.dispatch(
      this.flags()
        ? bulkFlagToOrder({
            ids: idsOf(this.toFlag()),
            params: { loading: 'Flagging medications to be ordered...', onSuccess },
          })
        : bulkUnflagToOrder({
            ids: idsOf(this.selections.selected()),
            params: { loading: 'Unflagging medications to be ordered...', onSuccess },
          }),
    );
  }

  protected add() {
    return openMedicationForm(this.overlay, { residentId: this.residentId() });
  }

  protected report(reportId: Report) {
    const residentId = this.residentId();
    // This report is opened without a date range, so it has to return before a preset is chosen.
    if (reportId === 'simplified-medication-list') return this.reportOpener.open(reportId, { residentId });
    // from the middle of the month, the sheet for the next month is printed
    const month = this.ft.createDate().day < 15 ? 'thisMonth' : 'nextMonth';
    // On the 14th, the manual sheet gets 'thisMonth', and from the 15th on 'nextMonth'. The month
    // matters only for that sheet; the centrally stored report gets 'past30Days' on any day.
    const preset = reportId === 'manual-med-sheet' ? month : 'past30Days';
    return this.reportOpener.open(
      reportId,
      { residentId },
      { dateRange: normalizeDateRangeFilter(null, this.ft, preset) },
    );
  }
}
