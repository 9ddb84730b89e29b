/*
 * Builds the items of the death report from what surrounds it: the current person, their
 * permissions, the facility's state and the address for reports. Those are looked at once per
 * call, while conditions between answers are functions of the answers. The facility and client
 * sections are read-only, and the later ones are filled in. At the end whatIsMissing decides
 * whether the user gets the checkbox for sending or a warning worded by whyNot; without a current
 * person there is neither.
 */
import { nowText } from '../../../core/time/clock';
import { words } from '../../../ui/controls/option';
import {
  textarea,
  checkbox,
  facilityDate,
  fields,
  dateTime,
  note,
  staffMember,
  rows,
  section,
  select,
  readOnly,
  text,
  yesNo,
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, blank, shownDay, shownPhone, StateForm, telephone } from './shared-fields';

const half = { half: true } as const;
/**
 * There are six, the same as the maxLength of the rows below, which are unique by type. Another
 * party needs a higher maxLength, or they can't all be listed.
 */
const parties = words(
  'Licensing',
  'Long Term Care Ombudsman',
  'Law Enforcement',
  'Adult/Child Protective Services',
  'Parent/Guardian/Conservator',
  'Placement Agency',
);

export const deathReport: StateForm = ({
  me,
  mayRecordForOthers,
  mayShareWithAgencies,
  deathReportAddress,
  facilityState,
}) => {
  // An empty list means that sending is possible.
  const missing = whatIsMissing(mayShareWithAgencies, facilityState, deathReportAddress);
  // The key must equal the property that holds the field, because fixedValue looks up the answer
  // by it. For somebody who may not record for others, a stored person stays and an empty answer
  // becomes the default: with me as 7, a stored 3 stays 3 and nothing becomes 7. The reviewer
  // passes null, which, unlike undefined, doesn't fall back to me.
  const staff = (label: string, key: string, defaultValue = me) =>
    staffMember<Answers>(label, {
      defaultValue,
      half: true,
      // visitors leave it empty
      fixedValue: ({ [key]: who }) => (mayRecordForOthers ? undefined : (who ?? defaultValue)),
    });
  return fields<Answers>(
    note(printedTexts.deathReport, { tone: 'info' }),
    section('Facility Information'),
    {
      facility_name: readOnly('Name', { defaultValue: '', half: true }),
      facility_number: readOnly('Facility File Number', { defaultValue: '', half: true }),
      facility_phone: { ...shownPhone('Telephone'), half: true },
      facility_address: readOnly('Address', { defaultValue: '', half: true }),
      facility_city: readOnly('City', { defaultValue: '', half: true }),
      facility_state: readOnly('State', { defaultValue: '', half: true }),
      facility_zip: readOnly('Zip', { defaultValue: '', half: true }),
    },
    section('Client Information'),
    {
      resident_name: readOnly('Name', { defaultValue: '', half: true }),
      resident_birthDate: { ...shownDay('Birth Date'), half: true },
      resident_sex: readOnly('Sex', { defaultValue: '', half: true }),
      resident_admissionDate: { ...shownDay('Admission Date'), half: true },
    },
    section('Date and Time of Death'),
    {
      dateAndTimeOfDeath: dateTime('', { latest: nowText }),
      placeOfDeath: text('Place of Death'),
      causeOfDeathDescription: textarea(
        'Describe Immediate cause of death (if coroner report made, send copy within 30 days)',
      ),
      priorConditions: textarea('Describe conditions prior to or contributing to death'),
      immediateActionTaken: textarea('Explain what immediate action was taken (include persons contacted)'),
      medicalTreatmentNecessary: yesNo('Medical treatment necessary?'),
      natureOfTreatment: textarea('Give nature of treatment', {
        // Hidden until the question above is answered with yes, as both no and no answer are
        // falsy.
        visibleWhen: ({ medicalTreatmentNecessary }) => medicalTreatmentNecessary,
        required: true,
      }),
      physicianName: text('Name of Attending Physician', half),
      morticianName: text('Name of Mortician', half),
    },
    section('Report Submitted By'),
    {
      submittedById: staff('Submitted By', 'submittedById'),
      submittedByDate: facilityDate('Date', { latest: nowText, half: true }),
    },
    section('Report Reviewed/Approved By'),
    {
      reviewedById: staff('Reviewed By', 'reviewedById', null),
      reviewedByDate: facilityDate('Date', {
        latest: nowText,
        // Follows the other answer: a report submitted on the 5th can't be reviewed on the 4th.
        earliest: ({ submittedByDate }) => submittedByDate,
        // Goes with the reviewer, whose value is fixed for the same users.
        disabledWhen: () => !mayRecordForOthers,
        half: true,
      }),
    },
    section('Agencies/Individuals notified (specify name and telephone number)'),
    {
      groupsNotified: rows<Answers, Answers>(
        'Group',
        {
          type: select('Type', parties, { ...blank, half: true }),
          number: telephone(),
          name: text('Name of Person Contacted'),
        },
        { minLength: 1, maxLength: 6, uniqueBy: 'type' },
      ),
    },
    // visitors can't send it
    ...(me === null
      ? []
      : [
          section<Answers>('Send to Licensing'),
          ...(missing.length
            ? [note<Answers>(whyNot(missing), { tone: 'warning' })]
            : [
                {
                  submitToLicensing: checkbox<Answers>(
                    `Submit report to licensing via email (will send to ${deathReportAddress})`,
                    { hint: "The report is then complete and can't be changed." },
                  ),
                },
              ]),
        ]),
  );
};

/**
 * Gives one reason for each unmet condition, in this order. An empty state or address counts as
 * missing, like null. With permission and a state but no address, only the last reason is
 * returned. The texts are HTML, hence the escaped arrows.
 */
const whatIsMissing = (mayShare: boolean, state: string | null, address: string | null) => [
  ...(mayShare ? [] : ["You don't have permission to share reports with agencies."]),
  ...(state
    ? []
    : [
        "The facility's state is not set. To set it, go to <b>Configuration &gt; Profile</b> and update the facility's address to include the state.",
      ]),
  ...(address
    ? []
    : [
        'The submission email for death reports has not been set up. To set it up, go to <b>Configuration &gt; Settings &gt; General</b> and update the communication setting called <b>Send Death Reports To</b>.',
      ]),
];

/**
 * Puts the reasons in as they are, so that their bold markup works. Called only when there is at
 * least one, so the list is never empty.
 */
const whyNot = (missing: readonly string[]) => `
  <p>Submitting to licensing is not currently possible for the following reason(s):</p>
  <ul>${missing.map((reason) => `<li>${reason}</li>`).join('')}</ul>
  <p>You can save this report and come back to it later.</p>`;
