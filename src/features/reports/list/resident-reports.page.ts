/*
 * Lists the saved report templates and lets users edit, delete or print them. To print, a fresh
 * view model goes to the modal, which returns the chosen residents and dates, and then to the
 * generator, which keeps the progress and the finished PDF in signals. The generator is shared by
 * the whole app and outlives this page, so the cards above the list can also show a run that was
 * started on an earlier visit. A result opens here or is announced by a toast, depending on
 * whether the user is still on the page.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { ResidentReport } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { safeFileName } from '../../../data/files/file-name';
import { currentPage } from '../../../data/loading/current-page';
import { loader } from '../../../data/loading/loader';
import { StateConfigSelectors } from '../../../store/facility/state-config';
import { ResidentReportsPageActions } from '../../../store/reports/resident-reports';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { VrmPage } from '../../../ui/components/page';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmGeneralListItemComponent } from '../../../ui/lists/general-list-item';
import { VrmItem } from '../../../ui/lists/item-template';
import { VrmList } from '../../../ui/lists/list';
import type { MenuOption } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { ReportOrder } from '../generate/generate-report.modal';
import { ResidentReportGenerator } from '../generate/resident-report-generator';
import { ResidentReportVM } from '../template/resident-report-vm';

type Option = 'edit' | 'delete';

/** The saved templates: each prints several reports about any residents as one PDF. */
@Component({
  selector: 'vrm-residents-reports-page',
  imports: [VrmAddButton, VrmGeneralListItemComponent, VrmIcon, VrmItem, VrmList, VrmPage, VrmPlaceholder],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Resident Reports" (refreshed)="loader.refresh($event)">
      <div class="column">
        @if (progress(); as run) {
          <div class="card progress" role="status">
            <span>Creating {{ run.name }}...</span>
            <span>{{ run.done }} of {{ run.total }} residents</span>
            <progress aria-label="Residents" [max]="run.total" [value]="run.done"></progress>
            <button type="button" class="button button-quiet" (click)="generator.cancel()">Cancel</button>
          </div>
        }
        @if (generator.finished(); as finished) {
          <div class="card progress" role="status">
            <span>{{ finished.filename }} is ready</span>
            <button type="button" class="button button-main" (click)="show()">Open</button>
          </div>
        }
        <vrm-list searchPlaceholder="Search report name" [loader]="loader" [searchFields]="['name']">
          <vrm-general-list-item
            *vrmItem="let report of reports()"
            [menuOptions]="options"
            [subtitle]="report.description"
            [title]="report.name"
            (itemClick)="open(report)"
            (menuOptionSelected)="$event === 'edit' ? openReportBuilder(report) : deleteReportConfig(report)"
          >
            <div class="own-clicks">
              <button
                type="button"
                class="button button-next"
                [disabled]="!!progress()"
                (click)="generateReport(report)"
              >
                <vrm-icon name="file-pdf-box" />Generate Report
              </button>
            </div>
          </vrm-general-list-item>
          <vrm-placeholder
            icon="file-document-outline"
            title="No reports saved!"
            permission="resident.reportConfigs.create"
          >
            Tap the + button to create a new report!
          </vrm-placeholder>
        </vrm-list>
      </div>
      <vrm-add-button
        page-floating
        label="Add report"
        permission="resident.reportConfigs.create"
        (click)="openReportBuilder()"
      />
    </vrm-page>
  `,
  styles: `
    .own-clicks {
      position: relative;
      z-index: 1;
      margin-top: var(--vrm-2);
    }
    .progress {
      margin-bottom: var(--vrm-3);
      padding: var(--vrm-4);
    }
  `,
})
export default class VrmResidentsReportsPage {
  private readonly destroyed = inject(DestroyRef);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly page = currentPage();
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly viewer = inject(ImageViewerService);
  private readonly stateConfig = this.store.selectSignal(StateConfigSelectors.selectStateConfig);
  protected readonly generator = inject(ResidentReportGenerator);
  /**
   * The Generate Report buttons are disabled while this is set, because `generate()` starts by
   * canceling the run before it.
   */
  protected readonly progress = this.generator.progress;
  protected readonly reports = this.store.selectSignal(entitySelectors('residentReports').selectAll);
  /**
   * The handler in the template takes everything but 'edit' as a delete, so a third option needs a
   * branch of its own there first.
   */
  protected readonly options: readonly MenuOption<Option>[] = [
    { id: 'edit', label: 'Edit', icon: 'pencil', permission: 'resident.reportConfigs.update' },
    { id: 'delete', label: 'Delete', icon: 'delete', danger: true, permission: 'resident.reportConfigs.delete' },
  ];

  protected readonly loader = loader('reports', () => ResidentReportsPageActions.loadResidentReports());

  /** Who may not change templates uses them. */
  protected open(report: ResidentReport) {
    const mayEdit = this.permissions.hasPermission('resident.reportConfigs.update');
    return mayEdit ? this.openReportBuilder(report) : this.generateReport(report);
  }

  /**
   * The add button calls this without a template, so the builder has to cope with `undefined`.
   */
  protected openReportBuilder(residentReport?: ResidentReport) {
    // The dynamic import loads the builder when it is opened and not with this page. A tap beside
    // the modal doesn't close it.
    return this.overlay.showModal(
      () => import('../builder/report-builder.page'),
      { residentReport },
      { size: 'lg', backdropDismiss: false },
    );
  }

  protected async deleteReportConfig({ id }: ResidentReport) {
    const message = 'This report will be permanently deleted.';
    // Nothing is dispatched unless the user confirms. The text for the toast travels with the
    // action, so this method doesn't wait for the outcome.
    if (await this.overlay.confirm(message, { title: 'Delete report?', danger: true }))
      this.store.dispatch(
        ResidentReportsPageActions.deleteResidentReport({ id, params: { toast: 'Report successfully deleted' } }),
      );
  }

  protected async generateReport(stored: ResidentReport) {
    // Built anew for each call, because the modal writes the chosen dates into the configs of this
    // object.
    const residentReport = new ResidentReportVM({
      residentReport: stored,
      ft: this.ft,
      stateConfig: this.stateConfig(),
    });
    const order = await this.overlay.showModal<ReportOrder>(
      () => import('../generate/generate-report.modal'),
      { residentReport },
      { size: 'md', backdropDismiss: false },
    );
    // Cancel closes the modal without a value.
    if (!order) return;
    try {
      // This can take a while, and the user may leave the page meanwhile, so `isHere()` is asked
      // only afterwards. For two residents, the progress goes from 0 of 2 to 2 of 2 before the
      // attachments and the layout follow. False means that the run was canceled: then neither the
      // PDF nor a message appears.
      if (!(await this.generator.generate(order.residentReport, order.residentIds))) return;
      // on another page, nothing may open over what the user is doing there
      if (this.isHere()) await this.show();
      else await this.overlay.showToast('success', `${stored.name} is ready. Open it under Residents, Reports.`);
    } catch (error) {
      const title = 'The report could not be created';
      // The dialog would interrupt work on another page, so there the same title and reason come
      // as a toast.
      if (this.isHere()) await this.overlay.showErrorMessage(error, { title, message: (error as Error).message });
      else await this.overlay.showToast('failure', `${title}: ${(error as Error).message}`);
    }
  }

  /** The PDF that was made last. */
  protected async show() {
    const finished = this.generator.finished();
    // `cancel()` clears the finished PDF too, for instance when the session is reset, so there may
    // be nothing to open.
    if (!finished) return;
    // The viewer is given an address and not the blob itself, so the PDF gets a temporary one,
    // which keeps it in memory until it is revoked.
    const [contentType, url] = ['application/pdf', URL.createObjectURL(finished.pdfFile)];
    // it has no id, because the server doesn't know it
    await this.viewer.openFile({ id: '', path: safeFileName(finished.filename, contentType), contentType, url });
    // Has to stay behind the `await`: once revoked, the address can't be loaded any more.
    URL.revokeObjectURL(url);
    // Takes away the card with the Open button. If the run ended while the user was elsewhere,
    // `show()` wasn't called, and the card is still there when they return.
    this.generator.finished.set(undefined);
  }

  private isHere() {
    // Both tests are needed: a method that waits goes on after its component was destroyed, and a
    // component that still exists counts as here only while `page.url()` gives a value.
    return !this.destroyed.destroyed && !!this.page.url();
  }
}
