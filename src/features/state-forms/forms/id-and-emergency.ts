/*
 * Builds the field list of a resident's identification and emergency sheet: who they are, who
 * answers for them, whom to notify and which hospital they prefer. The builder reads one thing of
 * its surroundings, `maySeeNumbers`, and hands notes, headings and records of fields to `fields`
 * in reading order. Answers are told apart by key alone, so a heading such as 'Additional
 * Information' may occur twice, while a top-level key may not.
 */
import { nowText } from '../../../core/time/clock';
import { ssnMask } from '../../../ui/controls/masks';
import { words } from '../../../ui/controls/option';
import {
  textarea,
  facilityDate,
  calendarDate,
  fields,
  FieldsOf,
  hidden,
  note,
  rows,
  section,
  select,
  readOnly,
  text,
} from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, residentName, StateForm, telephone } from './shared-fields';

/**
 * `as const` keeps the type at the literal `true`. A field that needs more options spreads it, as
 * the birth date does to add `latest`, so the shared object stays unchanged.
 */
const half = { half: true } as const;
/**
 * Spread into the rows of `responsiblePersons`, which add a hidden `type`. The emergency contacts
 * spell out their own fields, since they ask for the type and show the address at half width.
 */
const contact: FieldsOf<Answers> = { name: text('Name', half), phone: telephone(), address: text('Address') };
/**
 * The five kinds match `maxLength: 5` of `emergencyContacts`, whose rows are unique by `type`: one
 * row for each kind fills the list. With a sixth kind, that maximum has to rise too, or the kinds
 * can't all be used together.
 */
const relations = words('Physician', 'Mental Health Provider', 'Dentist', 'Relative', 'Friend');
/** Here the number is kept without its dashes. */
const ssn = { ...ssnMask, keep: (shown: string) => shown.replace(/\D/g, '') };

/**
 * A number typed as 123-45-6789 is kept as 123456789, because `ssn` replaces the `keep` of the
 * mask. The field starts as null. Without `maySeeNumbers` the stored number doesn't come along, so
 * an empty field then doesn't mean that none is on file, which is why the hint appears.
 */
export const idAndEmergency: StateForm = ({ maySeeNumbers }) =>
  fields<Answers>(
    note(printedTexts.idAndEmergency, { tone: 'info' }),
    section('Resident'),
    {
      ...residentName,
      resident_gender: readOnly('Gender', { defaultValue: '' }),
      resident_birthDate: calendarDate('Date of Birth', { ...half, latest: nowText }),
      resident_admissionDate: calendarDate('Admission Date', half),
      resident_ssn: text('SSN', {
        defaultValue: null,
        mask: ssn,
        half: true,
        hint: maySeeNumbers ? undefined : 'Leave it empty to keep the number on file.',
      }),
      resident_religion: text('Religion', half),
    },
    section('Person Filling Out This Form'),
    { nameOfPersonFillingOutForm: text('Name', half), titleOfPersonFillingOutForm: text('Title', half) },
    section('Responsible Person or Placement Agency'),
    {
      responsiblePersonOrAgency: text('Name', half),
      responsiblePersonOrAgencyPhone: telephone(),
      responsiblePersonOrAgencyAddress: text('Address'),
    },
    section('Nearest Relative'),
    {
      nearestRelative: text('Name', half),
      nearestRelativeRelationship: text('Relationship', half),
      nearestRelativeAddress: text('Address', half),
      nearestRelativePhone: telephone(),
    },
    section('Additional Information'),
    {
      previousAddress: text('Address Prior to Admission', half),
      dateLeft: facilityDate('Date Left', half),
      forwardingAddress: text('Forwarding Address'),
      reasonsForLeavingFacility: textarea('Reasons for Leaving Facility'),
    },
    section('Person(s) Responsible for Financial Affairs, Payment for Care, Legal Guardian, If Any'),
    {
      responsiblePersons: rows<Answers, Answers>(
        'Contact',
        { ...contact, type: hidden() },
        { minLength: 1, maxLength: 3 },
      ),
    },
    section('Other Persons to be Notified in Emergency'),
    {
      emergencyContacts: rows<Answers, Answers>(
        'Contact',
        {
          type: select('Type', relations, half),
          phone: telephone(),
          name: text('Name', half),
          address: text('Address', half),
        },
        { minLength: 1, maxLength: 5, uniqueBy: 'type' },
      ),
    },
    section('Emergency Hospitalization Plan'),
    {
      resident_preferredHospital: text('Preferred Hospital', half),
      preferredHospitalAddress: text('Address', half),
      medicalPlan: text('Medical Plan', half),
      medicalPlanIdentificationNumber: text('Medical Plan Identification Number', half),
      dentalPlan: text('Name of Dental Plan', half),
      dentalPlanNumber: text('Dental Plan Number', half),
    },
    section('Other Required Information'),
    { ambulatoryStatus: select('Ambulatory Status', words('Ambulatory', 'Non-Ambulatory', 'Bedridden')) },
    section('Clergyman or Religious Advisor, If Any'),
    {
      religiousAdvisorName: text('Name', half),
      religiousAdvisorPhone: telephone(),
      religiousAdvisorAddress: text('Address'),
    },
    section('Additional Information'),
    { otherRequiredInformationNotes: textarea('Comments', { maxLength: 400, showCount: true }) },
  );
