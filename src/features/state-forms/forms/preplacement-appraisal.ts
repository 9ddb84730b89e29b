/*
 * Builds the appraisal of an applicant before admission: health and social history, TB
 * information, ability to walk and evacuate, functional capabilities and the services needed. The
 * first parts are written out field by field, while the services come from the table `services`,
 * which the builder turns into a question and an explanation for each entry. Two follow-up
 * questions depend on earlier answers through `visibleWhen`. Nothing is read from the
 * surroundings, so the form has the same fields for whoever opens it.
 */
import { nowText } from '../../../core/time/clock';
import { words } from '../../../ui/controls/option';
import {
  textarea,
  choice,
  facilityDate,
  fields,
  FieldsOf,
  note,
  section,
  readOnly,
  text,
  yesNo,
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, blank, StateForm } from './shared-fields';

/**
 * Marks the questions that must be answered: those under 'Functional Capabilities' and the yes/no
 * question of each service. The explanations, the TB questions, the evacuation questions and
 * `additionalInformation` go without it and may stay open. Where a question has a condition too,
 * this object is spread and `visibleWhen` added to the copy.
 */
const needed = { required: true } as const;

/** A service with what there is to say of it, as far as the printed form has room. */
const services: readonly (readonly [key: string, label: string, room: number])[] = [
  ['transferringInOutBed', 'Help in transferring in and out of bed and dressing', 180],
  ['bathingAndHygiene', 'Help with bathing, hair care, personal hygiene', 70],
  [
    'laundryAndTasks',
    'Does client desire and is client capable of doing own personal laundry and other household tasks (specify)',
    30,
  ],
  ['movingAround', 'Help with moving about the facility', 190],
  ['helpWithEating', 'Help with eating (need for adaptive devices or assistance from another person)', 190],
  ['specialDiet', 'Special diet/observation of food intake', 190],
  ['toileting', 'Toileting, including assistance equipment, or assistance of another person', 40],
  [
    'bowelAndBladderControl',
    'Continence, bowel or bladder control. Are assistive devices such as a catheter required?',
    40,
  ],
  ['helpWithMedication', 'Help with medication', 190],
  [
    'specialObservation',
    'Needs special observation/night supervision (due to confusion, forgetfulness, wandering)',
    40,
  ],
  ['managingOwnResources', 'Help in managing own resources', 90],
  ['participatingInActivities', 'Help in participating in activity programs', 190],
  ['specialMedicationAttention', 'Special medical attention', 190],
  ['assistanceInIncidentalHealth', 'Assistance in incidental health and medical care', 190],
  ['servicesNeededOther', 'Other "Services Needed" not identified above', 200],
];

/**
 * Each service yields two keys: `laundryAndTasks` holds the required yes or no, and
 * `laundryAndTasksExplain` an optional text of up to 30 characters, the third value of its entry.
 * The 15 entries thus give 30 answers, and a new entry needs a key that no other field uses. Some
 * keys also occur in other forms with another shape: `mentalCondition` is one text here and a list
 * of rows in the physician's report, and `ambulatoryStatus` uses ids such as 'nonambulatory' here
 * but the word 'Non-Ambulatory' on the identification sheet. Don't carry such values over
 * unchanged.
 */
export const preplacementAppraisal: StateForm = () =>
  fields<Answers>(
    note(printedTexts.preplacementAppraisal, { tone: 'info' }),
    {
      resident_name: readOnly("Applicant's Name", { defaultValue: '', half: true }),
      resident_age: readOnly('Age', { defaultValue: '', half: true }),
    },
    section('Health'),
    { health: textarea('Describe overall health condition including any dietary limitations') },
    section('Physical Disabilities'),
    { physicalDisabilities: textarea('Describe any physical limitations including vision, hearing or speech') },
    section('Mental Condition'),
    {
      mentalCondition: textarea(
        'Specify extent of any symptoms of confusion, forgetfulness: participation in social activities (i.e., active or withdrawn)',
      ),
    },
    section('Health History'),
    {
      healthHistory: textarea(
        'List currently prescribed medications and major illnesses, surgery, accidents; specify whether hospitalized and length of hospitalization in last 5 years',
      ),
    },
    section('Social Factors'),
    { socialFactors: textarea('Describe likes and dislikes, interests and activities') },
    section('Bed Status'),
    {
      bedStatus: choice(
        'Bed Status',
        words('Out of Bed All Day', 'In Bed All or Most of The Time', 'In Bed Part of The Time'),
        blank,
      ),
      bedStatusComment: textarea('Comment'),
    },
    section('Tuberculosis Information'),
    {
      historyOfTb: yesNo("Any History of tuberculosis in applicant's family?"),
      tbTestDate: facilityDate('Date of TB Test', { latest: nowText }),
      tbResultsPositive: yesNo('TB Test Result', { labels: ['Positive', 'Negative'] }),
      recentExposureToTb: yesNo('Any recent exposure to anyone with tuberculosis?'),
      actionTaken: textarea('Action Taken (if positive)'),
      tbDetails: textarea('Give Details'),
    },
    section('Ambulatory Status'),
    {
      ambulatoryStatus: choice('This person is:', [
        { id: 'ambulatory', name: 'Ambulatory' },
        { id: 'nonambulatory', name: 'Nonambulatory' },
      ]),
    },
    note(printedTexts.ambulatoryPerson, { tone: 'info' }),
    {
      ambulatoryStatus1: yesNo(
        'Able to walk without any physical assistance (e.g., walker, crutches, other person), or able to walk with a cane',
      ),
      ambulatoryStatus2: yesNo('Able to follow signals and instructions for evacuation'),
      ambulatoryStatus3: yesNo('Able to use evacuation routes including stairs if necessary.'),
      ambulatoryStatus4: yesNo(
        'Able to evacuate reasonably quickly (e.g., walk directly the route without hesitation)',
      ),
    },
    section('Functional Capabilities'),
    note('Check all items below'),
    {
      activeNoHelp: yesNo(
        'Active, requires no personal help of any kind - able to go up and down stairs easily',
        needed,
      ),
      activeNeedHelp: yesNo('Active, but has difficulty climbing or descending stairs', needed),
      useBraceOrCrutch: yesNo('Uses brace or crutch', needed),
      feebleOrSlow: yesNo('Feeble or Slow', needed),
      usesWalker: yesNo('Uses walker', needed),
      usesWalkerYon: yesNo('Can get in and out unassisted', { ...needed, visibleWhen: ({ usesWalker }) => usesWalker }),
      usesWheelchair: yesNo('Uses wheelchair', needed),
      usesWheelchairYon: yesNo('Can get in and out unassisted', {
        ...needed,
        // The earlier answer itself is the condition: true shows the question, while false, null
        // or undefined hides it. The link is by key, and `Answers` accepts any key, so renaming
        // `usesWheelchair` above without changing it here compiles and leaves this question hidden
        // for good. The walker question works in the same way.
        visibleWhen: ({ usesWheelchair }) => usesWheelchair,
      }),
      grabBarsInBathroom: yesNo('Requires grab bars in bathroom', needed),
      functionalCapabilitiesOther: yesNo('Other', needed),
      other: text('Other', { maxLength: 100, showCount: true }),
    },
    section('Services Needed'),
    ...services.map(([key, label, most]): FieldsOf<Answers> => ({
      [key]: yesNo(label, needed),
      [`${key}Explain`]: textarea('Explain', { maxLength: most, showCount: true }),
    })),
    {
      additionalInformation: yesNo(
        'Is there any additional information which would assist the facility in determining applicant’s suitability for admission?',
      ),
    },
    note(printedTexts.moreByEmail, { tone: 'info' }),
  );
