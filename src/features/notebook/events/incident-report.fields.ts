/*
 * Describes the incident report form as data: which fields there are, in what order, when they
 * show and what they accept. Whatever depends on the user, the facility or the stored report is
 * handed in by the form component, so nothing here reads the store or checks permissions. Rules
 * that depend on other answers are functions of the current form values.
 */
import { lookups } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import type { IncidentReport, NotificationRecipient } from '../../../data/entities/records';
import type { Option } from '../../../ui/controls/option';
import {
  checkbox,
  choice,
  dateTime,
  Field,
  fields,
  multiSelect,
  note,
  phone,
  rows,
  section,
  select,
  slot,
  text,
  textarea,
} from '../../../ui/forms/fields';

/**
 * The record plus two values that are not stored in it. The form strips both before saving and
 * sends them beside the record, so another field of this sort has to be stripped there too.
 */
export interface IncidentReportForm extends IncidentReport {
  /** By id. */
  residents: string[];
  submitToLicensing: boolean;
}

/**
 * Values that can change are passed as functions, so that a field reads them when it needs them
 * and not once when the fields are built.
 */
interface Around {
  residents: () => readonly Option<string>[];
  recordedBy: Field<string, IncidentReportForm>;
  approvedBy: Field<string, IncidentReportForm>;
  /** When it was submitted. Empty if it never was. */
  submission: () => string;
  /** Who has approved another text than this. Empty if it doesn't have to be approved again. */
  earlierApprover: (report: IncidentReportForm) => string;
  mayShare: () => boolean;
  /** Where reports go, if they can be submitted. */
  email: () => string | undefined;
}

const MOST_RESIDENTS = 4;

/** What the state's form asks for, and what only the facility sees. */
export const incidentReportFields = (around: Around) => {
  // The functions are taken off the object here, so they must not rely on it as "this". The arrow
  // functions that the form passes don't.
  const { residents, recordedBy, approvedBy, submission, earlierApprover, mayShare, email } = around;
  return fields<IncidentReportForm>(
    note(submission, { visibleWhen: submission, tone: 'info' }),
    note('Notify licensing agency, placement agency, and responsible persons, if any, by next working day.'),
    {
      status: choice('Status', lookups.incidentReportStatuses, { required: true, defaultValue: 'new' }),
      residents: multiSelect('Clients/Residents Involved', residents, {
        noOptionsText: 'No residents',
        detailed: true,
        required: true,
        requiredMessage: 'At least one resident must be selected',
        // Gives false for up to 4 residents and the message from the fifth on. An empty choice
        // passes this rule and is left to required.
        rule: ({ length }) => length > MOST_RESIDENTS && `A report can involve up to ${MOST_RESIDENTS} residents`,
      }),
    },
    section('Incident Details'),
    {
      summary: text('Short Summary', {
        required: true,
        maxLength: 60,
        showCount: true,
        placeholder: 'e.g. Fell out of bed',
        hint: 'Will not appear in official licensing report',
      }),
      incidentTypes: multiSelect('Type of Incident', lookups.incidentTypes, {
        required: true,
        hint: 'Select all that apply',
      }),
      incidentTypeOther: text('Other (Explain)', {
        // The explanation belongs to the type "other". Together with clearWhenHidden this keeps a
        // text from staying behind when that type is deselected.
        visibleWhen: ({ incidentTypes }) => incidentTypes.includes('other'),
        clearWhenHidden: true,
      }),
      description: textarea('Describe Event or Incident', {
        required: true,
        lines: 4,
        placeholder:
          'Include perpetrator, nature of incident, any antecedents leading up to incident and how clients were ' +
          'affected, including any injuries:',
      }),
      occurredAt: dateTime('Occurred', { now: 'opening', required: true, latest: nowText }),
      witnesses: textarea('Person(s) Who Observed the Incident', { required: true }),
      immediateAction: textarea('Explain what immediate action was taken', { hint: 'Include persons contacted' }),
    },
    section('Medical Treatment'),
    {
      medicalTreatmentNeeded: checkbox('Was medical treatment necessary?'),
      medicalTreatmentDescription: textarea('Nature of treatment', { visibleWhen: isTreated }),
      medicalTreatmentLocation: text('Where Administered?', { visibleWhen: isTreated }),
      medicalTreatmentGivenBy: text('Administered By', { visibleWhen: isTreated }),
      medicalTreatmentFollowup: textarea('Follow-up Treatment (if necessary)'),
    },
    section('Additional Information'),
    {
      actionTaken: textarea('Action Taken or Planned', { hint: 'By Whom and Anticipated Results' }),
      licenseeComments: textarea('Licensee/Supervisor Comments'),
      notes: textarea('Internal Notes', {
        hint: 'Internal use only. Will not appear in official licensing report',
      }),
      attendingPhysician: text('Name of Attending Physician'),
      recordedBy: { ...recordedBy, required: true },
      approvedBy: {
        ...approvedBy,
        // Choosing an approver fills in the current time, and removing the approver empties it, so
        // that no approval time remains without a person. Since it comes after the spread, it
        // replaces any onChange in the field handed in.
        onChange: ({ approvedBy }) => ({ approvedAt: approvedBy ? nowText() : null }),
      },
      approvedAt: dateTime('Approved', {
        now: true,
        required: true,
        // The time is asked for once there is an approver. It has to lie between the incident and
        // now; nowText is passed as a function, so the upper limit moves on while the form is
        // open.
        visibleWhen: ({ approvedBy }) => approvedBy,
        earliest: ({ occurredAt }) => occurredAt,
        latest: nowText,
      }),
    },
    note(
      (report) => {
        // A complete report is also reopened by the change, so its text says more than "again".
        const next =
          report.status === 'complete' ? 'It is open again and has to be approved' : 'It has to be approved again';
        // Example for a report that isn't complete: "A colleague approved this report before you
        // changed it. It has to be approved again." The same function decides whether the note
        // shows, as an empty name hides it.
        return `${earlierApprover(report)} approved this report before you changed it. ${next}.`;
      },
      { visibleWhen: earlierApprover, tone: 'warning' },
    ),
    section('Agencies/Individuals Notified'),
    {
      notificationRecipients: rows<NotificationRecipient, IncidentReportForm>('Agency/Individual', {
        type: select('Type', lookups.incidentReportNotificationRecipientTypes, { required: true }),
        name: text('Individual Name'),
        phoneNumber: phone('Phone'),
      }),
    },
    section('Send to Licensing', { visibleWhen: mayShare }),
    slot('not possible', { visibleWhen: () => !email() }),
    {
      submitToLicensing: checkbox(() => `Submit report to licensing via email (will send to ${email()})`, {
        visibleWhen: email,
      }),
    },
  );
};

/**
 * Shared by the three fields that describe the treatment. The follow-up field doesn't use it and
 * shows either way.
 */
function isTreated({ medicalTreatmentNeeded }: IncidentReportForm) {
  return medicalTreatmentNeeded;
}
