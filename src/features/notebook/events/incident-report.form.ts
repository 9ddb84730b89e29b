/*
 * Runs the form for writing, changing, approving and submitting an incident report. The stored
 * report is put together from the event input and the store, while the field definitions get
 * functions that read the current user, permissions and settings. On saving, toReport reduces the
 * form to the record, and requestFor adds residents, the submission and the version last seen as
 * request parameters. That version is first set when the component starts and moves on when a save
 * is refused because the report is outdated.
 */
import { Component, computed, inject, input, OnInit } from '@angular/core';
import { Store } from '@ngrx/store';
import { isRewritten } from '../../../core/documents/incident-report-text';
import { identified } from '../../../core/helpers/merged';
import { fullName } from '../../../core/helpers/person-names';
import { without } from '../../../core/helpers/without';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { IncidentReport } from '../../../data/entities/records';
import { loader } from '../../../data/loading/loader';
import type { RequestParams } from '../../../data/requests/requests';
import { outdatedBy } from '../../../data/server/service';
import {
  IncidentReportModalActions,
  IncidentReportResidentsSelectors,
  IncidentReportsSelectors,
} from '../../../store/notebook/events';
import { CurrentFacility } from '../../../store/session/current-facility';
import { FacilityUsersSelectors } from '../../../store/staff/staff';
import { PermissionService } from '../../../store/session/permission.service';
import { html } from '../../../ui/components/html';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import type { RecordForm, Save } from '../../../ui/forms/record-form';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { editedByText } from '../../../ui/people/edited-by';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { IncidentReportForm, incidentReportFields } from './incident-report.fields';
import { permissionToEdit } from '../public/permission-to-edit';
import { residentOptions } from './resident-options';
import { signedBy } from './signed-by';
import { submissionOf } from './submission';

/** Residents and submission are sent beside the record. */
const toReport = (form: Partial<IncidentReportForm>): Partial<IncidentReport> =>
  without(form, 'residents', 'submitToLicensing');

/** An unusual incident or injury, written once for everyone involved. It can be emailed to the licensing agency. */
@Component({
  selector: 'vrm-incident-report-modal',
  imports: [VrmCalloutComponent, VrmFormModal, VrmFormTemplate],
  templateUrl: './incident-report.form.html',
})
export default class VrmIncidentReportModal implements OnInit {
  /** The resident involved in a new report. */
  readonly residentId = input<string>();
  readonly event = input<IncidentReport>();

  private readonly facility = inject(CurrentFacility);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly reports = this.store.selectSignal(IncidentReportsSelectors.selectEntities);
  private readonly staff = this.store.selectSignal(FacilityUsersSelectors.selectEntities);
  private readonly links = this.store.selectSignal(IncidentReportResidentsSelectors.selectGroupedByIncidentReportId);

  /** The residents in the stored report, including those who have left since. */
  private readonly involved = computed(
    () => this.links()[this.event()?.id ?? '']?.map(({ residentId }) => residentId) ?? [],
  );
  /**
   * A new report has nothing to load. For a stored one this fetches everyone involved, as the page
   * that opened the form may not have loaded them.
   */
  protected readonly loader = loader('residents of this report', () => {
    const { id } = this.event() ?? {};
    if (!id) return [];
    const query = { $eager: { incidentReportResidents: { resident: { room: true } } } };
    return IncidentReportModalActions.fetchIncidentReport({ id, params: { query } });
  });
  /**
   * Only users with the override permission start as approver of their own report. For others the
   * field starts empty.
   */
  protected readonly initialValues = computed((): Partial<IncidentReportForm> => ({
    recordedBy: this.facility.me(),
    // a report is checked by somebody else than who wrote it
    approvedBy: this.permissions.hasPermission('facilityUser.general.overrideRecordedBy') ? this.facility.me() : null,
    residents: this.residentId() ? [this.residentId()!] : [],
  }));
  protected readonly stored = computed((): IncidentReportForm | undefined => {
    const event = this.event();
    if (!event) return undefined;
    // The store's version wins over the input field by field, so fetched changes show up. Until
    // the store has the report, the input alone is used.
    const report = { ...event, ...this.reports()[event.id] };
    const notificationRecipients = [...identified(report.notificationRecipients ?? [])];
    // Submission starts unticked each time, so a report that was sent before isn't sent again just
    // by saving it.
    return { ...report, notificationRecipients, residents: this.involved(), submitToLicensing: false };
  });
  protected readonly state = computed(() => this.facility.record()?.state);
  protected readonly email = computed(
    (): string | undefined => this.facility.settings()['general.communication.incidentReportSubmissionEmail']?.value,
  );

  private readonly editedBy = editedByText();
  /** The latest change that the user knows of: what follows the store while the form is open may go unnoticed. */
  private seenAt: string | null = null;
  /**
   * Former residents are among the options because a stored report may still name them. The
   * functions read their signals when called, which is why stored, state and email may still
   * change after this point.
   */
  private readonly fields = incidentReportFields({
    residents: residentOptions({ former: true }),
    recordedBy: { ...signedBy('Recorded By'), hint: () => this.editedBy(this.stored()) },
    approvedBy: signedBy('Approved By'),
    submission: () => submissionOf(this.stored() ?? {}, this.ft),
    earlierApprover: (report) => this.earlierApprover(report),
    mayShare: () => this.permissions.hasPermission('document.settings.shareWithAgencies'),
    // Submission needs both a state and an address. If either is missing or empty, this gives
    // undefined, which hides the checkbox and shows the "not possible" slot.
    email: () => (this.state() && this.email()) || undefined,
  });
  protected readonly form: RecordForm<IncidentReportForm> = {
    title: 'Incident Report',
    submit: ({ submitToLicensing }) => (submitToLicensing ? 'Save & Submit' : 'Save'),
    permissionArea: 'document.incidentReports',
    // The same rule as for Edit in the event's menu, so that the row and the form agree on who may
    // change a report.
    mayUpdate: (report) => this.permissions.hasPermission(permissionToEdit(report, this.facility.me())),
    fields: this.fields,
    showsRivals: true,
    // whoever approves the report after a refusal knows what the colleague did
    request: {
      onError: (error) => {
        // Example: the form opened with a version from 10:00 and a colleague saved at 10:05. The
        // first approval sends 10:00; if it is refused with the current record, 10:05 is kept and
        // goes out with the next attempt. Other errors yield no record and leave the time alone.
        const [current] = outdatedBy(error);
        if (current) this.seenAt = current.updatedAt;
      },
    },
    beforeSave: (save) => this.requestFor(save),
    create: (report, params) =>
      IncidentReportModalActions.createIncidentReport({ incidentReport: toReport(report), params }),
    toStored: toReport,
    update: IncidentReportModalActions.updateIncidentReport,
  };

  ngOnInit() {
    // Has to wait for ngOnInit, as the event input isn't set yet while the fields of the class are
    // initialized. A new report gives null.
    this.seenAt = this.stored()?.updatedAt ?? null;
  }

  /** The server takes back an approval of a text that somebody else changes. */
  private earlierApprover(report: IncidentReportForm) {
    // Splits the approver from the rest, as only the rest is compared for changes in the text. For
    // a new report there is no approver, and the result is empty.
    const { approvedBy, ...stored } = this.stored() ?? {};
    // True while the form still names the colleague who approved. If the user enters themselves or
    // removes the approver, the two ids differ and the warning goes away.
    const isTheirs = !!approvedBy && approvedBy === report.approvedBy && approvedBy !== this.facility.me();
    return isTheirs && isRewritten(stored, report) ? fullName(this.staff()[approvedBy]) || 'A colleague' : '';
  }

  private requestFor({ record, changes, isNew }: Save<IncidentReportForm>): RequestParams | void {
    const { residents, submitToLicensing } = record;
    // An existing report without changes needs no extra parameters. A new one goes on in any case,
    // since its residents have to be sent.
    if (!isNew && !Object.keys(changes).length) return;
    // Kept for the success message, which then names the address from the time of saving even if
    // the setting changes meanwhile.
    const email = this.email();
    const id = this.event()?.id;
    // Spreading a falsy value adds no key, so each part is sent just when it applies. Changing the
    // residents from a to a and b sends $relations with both and $was with a; changing only the
    // notes sends neither. $seen goes along when an existing report gets another approver, not
    // when the approver is removed. $actions is sent each time, with false if the report isn't to
    // be submitted.
    return {
      query: {
        // nobody approves what others have just rewritten
        ...(id && changes.approvedBy && { $seen: { [id]: { updatedAt: this.seenAt } } }),
        ...((isNew || changes.residents) && { $relations: { residents } }),
        ...(changes.residents && !isNew && { $was: { residents: this.involved() } }),
        $actions: [{ submitToLicensing: !!submitToLicensing }],
      },
      loading: submitToLicensing ? 'Submitting report to licensing...' : 'Saving report...',
      ...(submitToLicensing && {
        onSuccess: () => {
          const title = 'Incident Report Submitted Successfully';
          const options = { title, primaryButtonText: 'Done' };
          // Not awaited, so the save doesn't wait until the user closes the message.
          void this.overlay.showAlert(html`This incident report was sent to ${email}.`, options);
        },
      }),
    };
  }
}
