/*
 * Shows one PDF report of a resident, chosen by the query parameters of the URL. The query is
 * turned into either a report with its parameters or a sentence that says why it can't be shown. A
 * valid request waits until the resident is in the store and then becomes JSON text, from which
 * the PDF is generated. The viewer hands itself over through its ready event, and only then do the
 * print and share buttons appear in the header.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { loaded } from '../../../core/helpers/loaded';
import { logger } from '../../../core/logging/logger';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { failureReason } from '../../../data/loading/failure-reason';
import { loader } from '../../../data/loading/loader';
import { StateConfigSelectors } from '../../../store/facility/state-config';
import { ViewReportPageActions } from '../../../store/reports/resident-reports';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { PdfViewerComponent } from '../../../ui/files/pdf/pdf-viewer';
import { VrmLoadingPlaceholderComponent } from '../../../ui/lists/loading-placeholder';
import { generateFileName, isPdfReport, PDF_REPORT_PARAMS, PdfReportId, reportTitle } from './pdf-reports';
import { ReportsService } from './reports.service';

/**
 * A request that passed the checks. It travels as JSON text between details and rendered, so
 * params must hold only what survives JSON.
 */
interface ReportDetails {
  reportId: PdfReportId;
  params: object;
}

/**
 * Reaches the user through problem(), so there is no Try Again button: the same link would fail
 * again.
 */
const IN_WRONG_ORDER = 'The start date of this link is after its end date.';

/** A report of one resident that the server renders. Buttons of other pages open it by its URL. */
@Component({
  selector: 'vrm-view-report',
  imports: [PdfViewerComponent, VrmIcon, VrmLoadingPlaceholderComponent, VrmLoadState, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page [back]="back" [hasMenu]="false" [title]="title()">
      @if (pdf(); as pdf) {
        <ng-container ngProjectAs="[page-action]">
          @if (pdf.canPrint) {
            <button type="button" class="icon-button" aria-label="Print" title="Print" (click)="pdf.print()">
              <vrm-icon name="printer-outline" />
            </button>
          }
          <button
            type="button"
            class="icon-button"
            [attr.aria-label]="pdf.shareTooltip"
            [title]="pdf.shareTooltip"
            (click)="pdf.share()"
          >
            <vrm-icon [name]="pdf.shareIcon" />
          </button>
        </ng-container>
      }
      @if (problem() || rendered.error(); as error) {
        <div class="column">
          <div class="card placeholder placeholder-failed" role="alert">
            <vrm-icon name="file-remove-outline" />
            <h2>Cannot View Report</h2>
            <p>Something went wrong while trying to view the report. {{ problem() || reasonOf(error) }}</p>
            @if (!problem()) {
              <button type="button" class="button button-main" (click)="rendered.reload()">
                <vrm-icon name="refresh" />Try Again
              </button>
            }
          </div>
        </div>
      } @else if (rendered.value(); as url) {
        <vrm-pdf-viewer loadingType="inline" [filename]="filename()" [url]="url" (ready)="pdf.set($event)" />
      } @else {
        <vrm-load-state [loader]="loader"><vrm-loading-placeholder text="Creating report..." /></vrm-load-state>
        @if (loader.state() === 'ready') {
          <vrm-loading-placeholder text="Creating report..." />
        }
      }
    </vrm-page>
  `,
})
export default class ViewReportPage {
  private readonly ft = inject(FacilityTimeService);
  private readonly reports = inject(ReportsService);
  private readonly store = inject(Store);
  /**
   * requireSync works because the query parameters of a route emit as soon as they are subscribed
   * to. It spares the signal an undefined first value, so asked can read the query at once.
   */
  private readonly query = toSignal(inject(ActivatedRoute).queryParams, { requireSync: true });
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);
  private readonly state = this.store.selectSignal(StateConfigSelectors.selectStateConfig);

  /** The page that the report was opened from. After a reload there is none. */
  protected readonly back =
    inject(Router).currentNavigation()?.previousNavigation?.finalUrl ?? '/dashboard/medications';
  /**
   * Set when the viewer is ready and cleared before each rendering, so that the header buttons
   * don't act on a viewer that showed an earlier report.
   */
  protected readonly pdf = signal<PdfViewerComponent | undefined>(undefined);
  protected readonly reasonOf = failureReason;

  protected readonly loader = loader('resident', () => {
    const id: string | undefined = this.query()['residentId'];
    // A link without a resident fetches nothing. The user sees the sentence from asked instead.
    return id ? ViewReportPageActions.fetchResident({ id, params: { query: {} } }) : [];
  });
  /**
   * Undefined until the resident is in the store, which holds back the rendering, the file name
   * and the real title.
   */
  private readonly resident = computed(() => this.residents()[this.query()['residentId'] ?? '']);

  /** What is asked for, or why it can't be. */
  private readonly asked = computed((): ReportDetails | string => {
    const query = this.query();
    const { reportId, residentId } = query;
    // Has to come before the lookup in PDF_REPORT_PARAMS, which needs a known report id.
    if (!isPdfReport(reportId)) {
      logger.warn('Invalid report id', { reportId });
      return "This report doesn't exist.";
    }
    if (!residentId) return 'This link is incomplete: no resident.';
    try {
      // Throws when the query can't be turned into parameters. The catch below makes that a
      // sentence for the user.
      const params = PDF_REPORT_PARAMS[reportId](query);
      // Compares plain text, which gives the right order for dates written like 2024-03-01:
      // '2024-03-01' > '2024-02-28' is true. If either date is absent the comparison is false, so
      // reports without dates pass.
      return query['startDate'] > query['endDate'] ? IN_WRONG_ORDER : { reportId, params };
    } catch {
      return 'This link is incomplete: no valid dates.';
    }
  });
  protected readonly problem = computed(() => {
    const asked = this.asked();
    // Empty text means no problem, so the template goes on to the error or the value of the
    // rendering.
    return typeof asked === 'string' ? asked : '';
  });
  /** As text: another record of the resident must not render the report again. */
  private readonly details = computed(() => {
    const asked = this.asked();
    // A computed signal notifies its readers only if its value changed. Equal texts count as
    // unchanged, whereas a new object would not.
    return typeof asked !== 'string' && this.resident() ? JSON.stringify(asked) : undefined;
  });
  protected readonly title = computed(() => {
    const [asked, resident] = [this.asked(), this.resident()];
    return typeof asked === 'string' || !resident
      ? 'Report'
      : reportTitle(asked.reportId, this.nameOf()(resident), this.state());
  });
  protected readonly filename = computed(() => {
    const [asked, resident] = [this.asked(), this.resident()];
    if (typeof asked === 'string' || !resident) return '';
    // toISODate gives a date like 2024-05-01. Its type allows null for an invalid date, hence the
    // assertion.
    return generateFileName(asked.reportId, this.nameOf()(resident), this.ft.createDate().toISODate()!);
  });

  protected readonly rendered = loaded(this.details, async (details) => {
    // Hides the buttons of the previous report while the next one is being created.
    this.pdf.set(undefined);
    const { reportId, params }: ReportDetails = JSON.parse(details);
    try {
      return await this.reports.generatePdf(reportId, params);
    } catch (error) {
      logger.error('Error generating PDF', { error, details });
      // Thrown again so that the failure reaches rendered.error() and the template can explain it
      // and offer another try.
      throw error;
    }
  });
}
