/*
 * Builds the needs and services plan: read-only facts on facility and resident, a few general
 * questions, then five areas of needs that are asked in the same way. `plan` makes the fields of
 * one area and puts the area's name in front of each key, so that the five records can lie side by
 * side in one flat set of answers.
 */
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
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, blank, shownDay, shownPhone, StateForm } from './shared-fields';

/** The five answers of one area of needs. `unset`: those that start as null, not as an empty text. */
function plan(area_: string, unset: readonly string[] = []): FieldsOf<Answers> {
  // Gives either a null default or no `defaultValue` key at all, so that the field's own default
  // stands. It is asked for 'Needs', 'Plan' and 'TimeFrame' only; another name in `unset` changes
  // nothing and raises no error.
  const start = (key: string) => (unset.includes(key) ? { defaultValue: null } : {});
  // For `plan('mental', ['Needs', 'Plan', 'TimeFrame'])` the keys run from `mentalNeeds` to
  // `mentalMethodForEvaluation`; the first three start as null, the other two as their fields
  // decide. The server fills the PDF by these keys, so a changed area name or suffix cuts the link
  // to it.
  return {
    [`${area_}Needs`]: textarea('Needs', { maxLength: 800, showCount: true, ...start('Needs') }),
    [`${area_}Plan`]: textarea('Objective/Plan', { maxLength: 750, showCount: true, ...start('Plan') }),
    [`${area_}TimeFrame`]: text('Time Frame', { maxLength: 200, showCount: true, ...start('TimeFrame') }),
    [`${area_}PersonResponsible`]: textarea('Person(s) Responsible For Implementation', {
      maxLength: 750,
      showCount: true,
    }),
    [`${area_}MethodForEvaluation`]: textarea('Method of Evaluating Progress', { maxLength: 800, showCount: true }),
  };
}

/**
 * `shownPhone` and `shownDay` take no width, so their results are copied with `half` added.
 * `typeOfPlan` starts as an empty text through `blank`, and code that reads it has to take '' for
 * "not answered". The area names passed to `plan` must differ, or two areas would share their
 * keys.
 */
export const needsAndServicesPlan: StateForm = () =>
  fields<Answers>(
    section('Facility Information'),
    {
      facility_name: readOnly('Name', { defaultValue: '', half: true }),
      facility_address: readOnly('Facility Address', { defaultValue: '', half: true }),
      facility_phone: { ...shownPhone('Phone'), half: true },
      facility_licenseNumber: readOnly('License Number', { defaultValue: '', half: true }),
    },
    section('Resident Information'),
    {
      resident_name: readOnly('Name', { defaultValue: '', half: true }),
      resident_dateOfBirth: { ...shownDay('Date of Birth'), half: true },
      resident_age: readOnly('Age', { defaultValue: '', half: true }),
      resident_sex: readOnly('Sex', { half: true }),
    },
    section('General Information'),
    {
      dateFilled: facilityDate('Date Form Filled', { half: true }),
      typeOfPlan: choice(
        'Check Types of Needs And Services Plan',
        [
          { id: 'admission', name: 'Admission' },
          { id: 'update', name: 'Update' },
        ],
        { ...blank, half: true },
      ),
      personOrAgencyReferring: text('Name of Person or Agency Referring Client/Resident For Placement'),
    },
    note(printedTexts.needsAndServicesPlan, { tone: 'info' }),
    note(printedTexts.background, { tone: 'info' }),
    { backgroundInformation: textarea('Background Information', { maxLength: 1000, showCount: true }) },
    section(
      'Socialization - Difficulty in adjusting socially and unable to maintain reasonable personal relationships',
    ),
    plan('socialization'),
    section('Emotional - Difficulty in adjusting emotionally'),
    plan('emotional'),
    section(
      'Mental - Difficulty with intellectual functioning including inability to make decisions regarding daily living',
    ),
    plan('mental', ['Needs', 'Plan', 'TimeFrame']),
    section('Physical/Health - Difficulties with physical development and poor health habits regarding body functions'),
    plan('physicalHealth'),
    section('Functioning Skills - Difficulty in developing and/or using independent functioning skills'),
    plan('functioning'),
  );
