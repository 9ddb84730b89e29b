/*
 * Shows the incident reports in the store whose status is not `complete`, each with its pills, its
 * linked residents and the person who recorded it. The loader requests the reports with their
 * related records, but the rows are computed from the store's signals and not from the answer
 * itself, so a report that changes in the store moves or leaves without a new request. Residents
 * are reached in two steps, from a report's id to its links and from a link to the resident. A tap
 * on a row and the add button both end in `open`, with and without a report.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { IncidentReport } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import {
  IncidentReportResidentsSelectors,
  IncidentReportsSelectors,
  OpenIncidentReportsPageActions,
} from '../../../store/notebook/events';
import { attention } from '../../../store/overview/attention';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import { EVENT_KINDS } from '../../notebook/public/event-kinds';
import { openEventForm } from '../../notebook/public/open-event-form';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/** Incident reports that are not complete, the oldest first. */
@Component({
  selector: 'vrm-open-incident-reports-page',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    PersonNamePipe,
    VrmAddButton,
    VrmGeneralListItemComponent,
    VrmItem,
    VrmList,
    VrmPage,
    VrmPillComponent,
    VrmPlaceholder,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-page back="/dashboard/overview" title="Open Incident Reports" (refreshed)="loader.refresh($event)">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-general-list-item
            *vrmItem="let report of reports()"
            icon="alert-outline"
            [subtitle]="report.occurredAt | facilityDateTime: 'TIMESTAMP'"
            [title]="report.summary || 'Incident Report'"
            (itemClick)="open(report)"
          >
            @for (pill of pillsOf(report); track pill.text) {
              <vrm-pill [color]="pill.color ?? 'plain'" [format]="false" [icon]="pill.icon" [text]="pill.text" />
            }
            @if (peopleOf(report); as people) {
              <p>
                <span class="soft">Residents</span> <span translate="no">{{ people }}</span>
              </p>
            }
            <p>
              <span class="soft">Created By</span>
              <span translate="no">{{ staff()[report.recordedBy ?? ''] | personName }}</span>
              <vrm-edited-by [of]="report" />
            </p>
          </vrm-general-list-item>
          <vrm-placeholder icon="alert-outline" title="No open incident reports" />
        </vrm-list>
      </div>
      @if (mayAdd()) {
        <vrm-add-button page-floating label="Add Incident Report" (click)="open()" />
      }
    </vrm-page>
  `,
})
export default class VrmOpenIncidentReportsPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(IncidentReportsSelectors.selectAll);
  /**
   * Link records by report id, each with a `residentId`. A report without residents may have no
   * entry, so readers must expect undefined.
   */
  private readonly links = this.store.selectSignal(IncidentReportResidentsSelectors.selectGroupedByIncidentReportId);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  /**
   * The signal holds a function, so `this.nameOf()` yields the function that `map` then calls for
   * a resident.
   */
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  protected readonly staff = this.store.selectSignal(entitySelectors('facilityUsers').selectEntities);

  /**
   * The relations are requested along with the reports, because a row needs the links and the
   * residents' names as well. One request asks for at most 200 reports.
   */
  protected readonly loader = loader('incident reports', () => {
    const $eager = { incidentReportResidents: { resident: true }, recorder: true, approver: true };
    const query = { ...attention.openIncidentReports(), $limit: 200, $eager };
    return OpenIncidentReportsPageActions.loadIncidentReports({ params: { query } });
  });
  protected readonly reports = computed(() => {
    // without a time, a report comes last
    const at = ({ occurredAt }: IncidentReport) => occurredAt || '9';
    // The status is checked here too, since the store can hold reports that this query did not ask
    // for or that were completed since. Times are compared as text: '2025-01-31' comes before
    // '2025-02-01', and both before '9', as '2' sorts below '9'.
    return this.all()
      .filter(({ status }) => status !== 'complete')
      .toSorted((a, b) => at(a).localeCompare(at(b)));
  });
  /**
   * This governs only the add button. Rows open their report whatever the result is.
   */
  protected readonly mayAdd = computed(() =>
    this.permissions.meets({
      permissions: ['document.incidentReports.create', 'resident.residents.view'],
      featureFlags: ['incident-reports'],
    }),
  );

  constructor() {
    const isKnown = ({ residentId }: { residentId: string }) => !!this.residents()[residentId];
    // Passes on the listed reports with at least one linked resident who is not in the store. With
    // links to r1 and r2 and only r1 known, the report is included. One without links is not,
    // because `every` is true for an empty list.
    completeNews(this.loader, () => this.reports().filter(({ id }) => !(this.links()[id] ?? []).every(isKnown)));
  }

  /**
   * The template tracks pills by their text, so the texts within one report have to differ.
   */
  protected pillsOf(report: IncidentReport) {
    return EVENT_KINDS['incident-report'].pills!(report, this.ft);
  }

  protected peopleOf({ id }: IncidentReport) {
    const people = this.links()[id]?.flatMap(({ residentId }) => this.residents()[residentId] ?? []);
    return people?.map(this.nameOf()).join('; ');
  }

  /**
   * Without a report, `event` is undefined, which is how the add button calls it.
   */
  protected open(event?: IncidentReport) {
    return openEventForm(this.overlay, 'incident-report', { event });
  }
}
