/*
 * Builds the items of the functional capability form: a few read-only facts about the client, then
 * abilities, free texts and yes/no questions. The ability helper turns a label and its statements
 * into one choice field, with three to five statements here. Three follow-up questions depend on
 * earlier answers and read them by property name, so renaming such a question means changing its
 * followers as well. Nothing is computed or saved here, as the form sheet draws the items and
 * counts the answers.
 */
import { nowText } from '../../../core/time/clock';
import { words } from '../../../ui/controls/option';
import {
  textarea,
  choice,
  facilityDate,
  Field,
  fields,
  note,
  section,
  readOnly,
  yesNo,
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, blank, shownDay, StateForm } from './shared-fields';

/** Kept in the words of the statement, full stop included. */
const ability = (label: string, ...statements: string[]): Field<string, Answers> =>
  choice(label, words(...statements), { ...blank, half: true });

/**
 * Takes nothing from its surroundings, so the form sheet gets the same questions for editing and
 * for reading, whoever is signed in. The statements are the options themselves, and changing even
 * a full stop makes a different option: an answer kept as "Does not dress self." no longer equals
 * one without the stop. Reword them only with the saved answers in mind. Their order here is the
 * order in which they are handed to the choice.
 */
export const functionalCapabilityAssessment: StateForm = () =>
  fields<Answers>(
    note(printedTexts.functionalCapability, { tone: 'info' }),
    section('Client Information'),
    {
      resident_name: readOnly('Name', { defaultValue: '' }),
      resident_birthDate: { ...shownDay('Date of Birth', null), half: true },
      resident_sex: readOnly('Gender', { defaultValue: '', half: true }),
    },
    section("Check all the boxes that most appropriately describe the client's abilities"),
    {
      bathing: ability(
        'Bathing',
        'Does not bathe or shower self.',
        'Needs help with bathing or showering.',
        'Bathes or showers without help.',
      ),
      dressing: ability('Dressing', 'Does not dress self.', 'Needs help with dressing.', 'Dresses self completely.'),
      toileting: ability('Toileting', 'Not toilet trained.', 'Needs help toileting.', 'Uses toilet by self.'),
      transferring: ability(
        'Transferring',
        'Unable to move in and out of a bed or chair.',
        'Needs help to transfer.',
        'Is able to move in and out of a bed or chair.',
      ),
      continence: ability(
        'Continence',
        'No bowel and/or bladder control.',
        'Some bowel and/or bladder control.',
        'Use of assistive devices, such as a catheter.',
        'Complete bowel and/or bladder control.',
      ),
      eating: ability(
        'Eating',
        'Does not feed self.',
        'Feeds self with help from another person.',
        'Feeds self completely.',
      ),
      grooming: ability(
        'Grooming',
        'Does not tend to own personal hygiene.',
        'Needs help with personal hygiene tasks.',
        'Handles own personal hygiene.',
      ),
      repositioning: ability(
        'Repositioning',
        'Unable to reposition.',
        'Repositions from side to side.',
        'Repositions from front to back and back to front.',
      ),
      wheelchair: ability(
        'Wheelchair',
        'Unable to sit without support.',
        'Sits without support.',
        'Uses wheelchair.',
        'Needs help moving wheelchair.',
        'Moves wheelchair by self.',
      ),
      vision: ability(
        'Vision',
        'Severe vision problem.',
        'Mild/moderate vision problem.',
        'Wears glasses to correct vision problem.',
        'No vision problem.',
      ),
      hearing: ability(
        'Hearing',
        'Severe hearing loss.',
        'Mild/moderate hearing loss.',
        'Wears hearing aid(s).',
        'No hearing loss.',
      ),
      communication: ability(
        'Communication',
        'Does not express verbally.',
        'Expresses by facial expressions or gestures.',
        'Expresses by sounds or movements.',
        'Expresses self verbally.',
      ),
      walking: ability('Walking', 'Does not walk.', 'Walks with support.', 'Uses walker.', 'Walks well alone.'),
      medicalHistory: textarea("Describe client's medical history and/or conditions"),
      medications: textarea('List prescription medicine'),
      nonPrescriptionMedications: textarea('List non-prescription medicine'),
      mentalStatus: textarea('Describe mental and/or emotional status'),
      ableToFollowInstructions: yesNo('Able to follow instructions?'),
      confused: yesNo('Confused/disoriented?'),
      participatesInSocialActivities: yesNo('Participate in social activities?'),
      activeOrWithdrawn: yesNo('Active or Withdrawn?', { labels: ['Active', 'Withdrawn'] }),
      manageOwnFinances: yesNo('Can manage own finances?'),
      historyOfHarmToSelfOrOthers: yesNo(
        'Is there a history of behaviors resulting in harm to self or others that require supervision?',
      ),
      harmDate: facilityDate('Date of last occurrence', {
        latest: nowText,
        // The answer itself is the condition, so no and not yet answered both hide the date. After
        // a yes it appears and is required, with the present as its latest value.
        visibleWhen: ({ historyOfHarmToSelfOrOthers }) => historyOfHarmToSelfOrOthers,
        required: true,
      }),
      harmDescription: textarea('Description of last occurrence', {
        // Hangs on the same answer as the date, so one yes brings up two required questions. Keep
        // both conditions alike, or a date could be asked for without its description.
        visibleWhen: ({ historyOfHarmToSelfOrOthers }) => historyOfHarmToSelfOrOthers,
        required: true,
      }),
      additionalInformation: yesNo(
        "Is there any additional Information that would assist the facility in determining client's suitability of admission?",
      ),
      additionalInformationDescription: textarea('Additional Information', {
        // The same pattern with another question: only a yes to additional information asks for
        // the text, which then can't be left empty.
        visibleWhen: ({ additionalInformation }) => additionalInformation,
        required: true,
      }),
    },
  );
