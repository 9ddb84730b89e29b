/*
 * Builds the physician's report, from facility and patient facts through the exam, the TB test and
 * diagnoses to abilities, bedridden status and the physician's own details. Most of it is flat
 * fields, but five answers are fixed lists made by `about`, where each row carries its subject in
 * `type`. Four of these take their row from `status`, which in turn uses `explain`. Labels inside
 * the rows are worked out from `type`, so the texts given to `about` serve both as data and as
 * what the reader sees.
 */
import { lookups } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import { words } from '../../../ui/controls/option';
import {
  textarea,
  checkbox,
  choice,
  facilityDate,
  Field,
  fields,
  hidden,
  note,
  number,
  custom,
  rows,
  section,
  select,
  readOnly,
  text,
  yesNo,
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, blank, residentName, shownDay, shownPhone, StateForm, telephone } from './shared-fields';

/** A fixed list: each row asks about one thing, which its `type` names. */
function about(row: Record<string, Field<any, Answers>>, ...types: string[]): Field<Answers[], Answers> {
  // The hidden `type` travels with each row without being asked, and label functions such as `({
  // type }) => type` read it from there. `row` is spread last, so a `type` among its fields would
  // replace the hidden one; leave that key out of the records passed in.
  const named = { type: hidden<string, Answers>(), ...row };
  // The default value creates the rows, one for each text and in the order given: `conditions`
  // starts as five rows, the first being `{ type: 'Primary Diagnosis' }`. Only `type` is set here;
  // the other keys are not part of the default. `fixedRows` marks the list as one whose rows are
  // given beforehand. A reworded text changes the stored `type` as well as the label, and the
  // server fills the PDF from these values, so it is more than a matter of display.
  return rows<Answers, Answers>('', named, { fixedRows: true, defaultValue: types.map((type) => ({ type })) });
}
/**
 * The limit differs from list to list, so it is a parameter: 30 characters for the physical health
 * rows and 50 for the mental, self-care and medication rows.
 */
const explain = (maxLength: number) => textarea<Answers>('Explain', { maxLength, showCount: true });
/**
 * The row shared by four of the lists. The yes/no question has no wording of its own and shows the
 * row's `type`, so the row for 'Wears Dentures' asks just that. Physical health passes a real text
 * field of up to 20 characters as `device`; the other three pass `hidden('')`, which keeps the key
 * `assistiveDevice` in their rows, so all four lists have rows of the same shape. `room` becomes
 * the limit of the explanation.
 */
const status = (device: Field<any, Answers>, room: number) => ({
  yon: yesNo<Answers>(({ type }) => type),
  assistiveDevice: device,
  explain: explain(room),
});

/**
 * Numbers and choices given `blank` start as '' and not as 0 or null. Since `Number('')` is 0,
 * code that computes with `weight` or `pulse` must test for '' first, or an unanswered pulse looks
 * like a valid 0. The birth date starts as null instead, which its format shows as an empty text,
 * just like ''. Exam and TB dates have `nowText` as their latest value; the estimated end of a
 * bedridden status has no such bound, as it may lie ahead. `physicalHealthStatus` is a list of
 * rows, while `physicalHealthStatus2` is a single choice.
 */
export const physiciansReport: StateForm = () =>
  fields<Answers>(
    section('Facility Information'),
    {
      facility_name: readOnly('Name', { defaultValue: '', half: true }),
      facility_address: readOnly('Address', { defaultValue: '', half: true }),
      facility_city: readOnly('City', { defaultValue: '', half: true }),
      facility_zip: readOnly('Zip Code', { defaultValue: '', half: true }),
      facility_phone: { ...shownPhone('Phone'), half: true },
      facility_license_number: readOnly('License Number', { defaultValue: '', half: true }),
      facility_licensee_name: readOnly("Licensee's Name", { defaultValue: '', half: true }),
      facility_licensee_phone: { ...shownPhone("Licensee's Phone"), half: true },
    },
    section('Resident/Patient Information'),
    {
      ...residentName,
      resident_birthDate: { ...shownDay('Date of Birth', null), half: true },
      resident_age: readOnly('Age', { defaultValue: '', half: true }),
      addressOfResident: text('Address of Resident Or Representative Signing Document'),
    },
    section("Patient's Diagnosis"),
    note(printedTexts.physiciansReport, { tone: 'info' }),
    {
      dateOfExam: facilityDate('Date of Exam', { latest: nowText, half: true }),
      sex: select('Sex', lookups.genders, { ...blank, half: true }),
      height: custom('Height', blank),
      weight: number('Weight', { ...blank, min: 50, max: 800, unit: 'lbs', half: true }),
      systolic: number('Systolic', { ...blank, min: 10, max: 400, half: true }),
      diastolic: number('Diastolic', { ...blank, min: 10, max: 400, half: true }),
      pulse: number('Pulse', { ...blank, min: 0, max: 500, half: true }),
    },
    section('Tuberculosis (TB) Test'),
    {
      tbTestDate: facilityDate('Date TB Test Given', { latest: nowText, half: true }),
      tbTestDateRead: facilityDate('Date TB Test Read', { latest: nowText, half: true }),
      tbTestType: text('Type of TB Test'),
      tbTestPositive: yesNo('TB Test Result', { labels: ['Positive', 'Negative'] }),
      tbTestResults: text('Results'),
      tbTestActionTaken: text('Action Taken (if positive)'),
      tbTestChestXRayResults: text('Chest X-Ray Results', { defaultValue: null }),
      tbTestResultsType: choice(
        'Please Check One of the Following',
        words('Active TB Disease', 'Latent TB Infection', 'No Evidence of TB Infection or Disease'),
        blank,
      ),
    },
    section('Diagnoses and Conditions'),
    {
      conditions: about(
        {
          treatmentMedicationEquipment: textarea(
            ({ type }) => `${type}: treatment/medication (type and dosage)/equipment`,
            {
              maxLength: 400,
              showCount: true,
            },
          ),
          manageOwnTreatment: yesNo('Can the patient manage this treatment/medication/equipment?'),
          medicalSupervisionNeeded: textarea('If not, what type of medical supervision is needed?', {
            maxLength: 400,
            showCount: true,
          }),
        },
        'Primary Diagnosis',
        'Secondary Diagnosis',
        'Contagious/Infectious Disease',
        'Allergies',
        'Other',
      ),
    },
    note('Check if applicable to primary or secondary diagnosis'),
    {
      mildCognitiveImpairment: checkbox('Mild Cognitive Impairment', {
        hint: 'The state between normal aging and dementia.',
      }),
      dementia: checkbox('Dementia', {
        hint: 'A loss of intellectual and other cognitive functions that interferes with daily living, or with social and occupational activities.',
      }),
    },
    section('Physical Health Status'),
    {
      physicalHealthStatus: about(
        status(textarea('Assistive Device', { maxLength: 20, showCount: true }), 30),
        'Auditory Impairment',
        'Visual Impairment',
        'Wears Dentures',
        'Wears Prosthesis',
        'Special Diet',
        'Substance Abuse Problem',
        'Use of Alcohol',
        'Use of Cigarettes',
        'Bowel Impairment',
        'Bladder Impairment',
        'Motor Impairment/Paralysis',
        'Requires Continuous Bed Care',
        'History of Skin Condition or Breakdown',
      ),
    },
    section('Mental Condition'),
    {
      mentalCondition: about(
        status(hidden(''), 50),
        'Confused/Disoriented',
        'Inappropriate Behavior',
        'Aggressive Behavior',
        'Wandering Behavior',
        'Sundowning Behavior',
        'Able to Follow Instructions',
        'Depressed',
        'Suicidal/Self-Abuse',
        'Able to Communicate Needs',
        'At Risk if Allowed Direct Access to Personal Grooming and Hygiene Items',
        'Able to Leave Facility Unassisted',
      ),
    },
    section('Capacity for Self-Care'),
    {
      capacitiesForSelfCare: about(
        status(hidden(''), 50),
        'Able to Bathe Self',
        'Able to Dress/Groom Self',
        'Able to Feed Self',
        'Able to Care for Own Toileting Needs',
        'Able to Manage Own Cash Resources',
      ),
    },
    section('Medication Management'),
    {
      medicalManagement: about(
        status(hidden(''), 50),
        'Able to Administer Own Prescription Medications',
        'Able to Administer Own Injections',
        'Able to Perform Own Glucose Testing',
        'Able to Administer Own PRN Medications',
        'Able to Administer Own Oxygen',
        'Able to Store Own Medications',
      ),
    },
    section('Ambulatory Status'),
    {
      canGetInAndOutOfBed: yesNo('This Person is able to independently transfer to and from bed'),
      ambulatoryStatusInFire: choice(
        'For purposes of a fire clearance, this person is considered:',
        [
          { id: 'ambulatory', name: 'Ambulatory' },
          { id: 'nonambulatory', name: 'Nonambulatory' },
          { id: 'bedridden', name: 'Bedridden' },
        ],
        blank,
      ),
    },
    note(printedTexts.fireClearance, { tone: 'info' }),
    {
      nonAmbulatoryStatusInFireDueTo: choice(
        'If resident is nonambulatory, status is based upon',
        [
          { id: 'physical condition', name: 'Physical Condition' },
          { id: 'mental condition', name: 'Mental Condition' },
          { id: 'both', name: 'Both Physical and Mental Condition' },
        ],
        blank,
      ),
    },
    note(
      'If a resident is bedridden, check one or more of the following and describe the nature of the illness, surgery or other cause.',
    ),
    {
      bedriddenIllness: checkbox('Illness', { half: true }),
      bedriddenIllnessExplain: textarea('Nature of the Illness', { maxLength: 70, showCount: true, half: true }),
      bedriddenRecovery: checkbox('Recovery from Surgery', { half: true }),
      bedriddenRecoveryExplain: textarea('Nature of the Surgery', { maxLength: 70, showCount: true, half: true }),
      bedriddenOther: checkbox('Other', { half: true }),
      bedriddenOtherExplain: textarea('Other Cause', { maxLength: 70, showCount: true, half: true }),
    },
    note(printedTexts.temporaryIllness, { tone: 'info' }),
    note('If a resident is bedridden, how long is the bedridden status expected to persist?'),
    {
      bedriddenLengthOfTime: number('Number of days', blank),
      bedriddenEstimatedEndDate: facilityDate(
        'Estimated date illness or recovery is expected to end or when resident will no longer be confined to bed',
      ),
      bedriddenPermanentExplain: textarea('If illness or recovery is permanent please explain.'),
      isReceivingHospiceCare: yesNo('Is this resident receiving hospice care?'),
      isReceivingHospiceCareTerminalIllness: text('If yes, specify the terminal illness', {
        maxLength: 40,
        showCount: true,
      }),
    },
    section('Physical Health Status'),
    {
      physicalHealthStatus2: choice(
        'Physical Health Status',
        [
          { id: 'good', name: 'Good' },
          { id: 'fair', name: 'Fair' },
          { id: 'poor', name: 'Poor' },
        ],
        blank,
      ),
    },
    section('Comments'),
    { comments: textarea('Comments') },
    section('Physician Information'),
    {
      physicianName: text('Name', { half: true }),
      physicianPhone: telephone(),
      physicianAddress: text('Address', { half: true }),
      lengthOfTimeUnderPhysicianCare: text('Length of Time Resident Has Been Your Patient', { half: true }),
    },
  );
