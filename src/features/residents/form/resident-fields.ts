/*
 * Builds the fields of the resident form from four sections. Each section is a function of the
 * surroundings, which decide about optional fields, limits and options. `residentFields` calls
 * only the functions of the sections that are shown and joins their parts in the order in which
 * they are written here. With 'facility', for example, the result has no name or birthday at all,
 * so their rules can't block saving.
 */
import { lookups } from '../../../core/lookups/lookups';
import type { Resident } from '../../../data/entities/records';
import { convertHeight } from '../../../ui/controls/height-input';
import { ssnMask } from '../../../ui/controls/masks';
import { Option, words } from '../../../ui/controls/option';
import {
  textarea,
  LayoutItem,
  choice,
  calendarDate,
  fields,
  FieldsOf,
  dateTime,
  note,
  custom,
  phone,
  slot,
  section,
  select,
  text,
  yesNo,
} from '../../../ui/forms/fields';

/**
 * These names are also the keys of `sections`, and the type there demands an entry for each.
 */
export type ResidentSection = 'basic' | 'medical-services' | 'capabilities' | 'facility';

/** What the form needs from its surroundings. Options are functions, because they may still be loading. */
interface Surroundings {
  /**
   * Affects a single default, that of the incontinence status.
   */
  isNew: boolean;
  /** The form reviews a proposal from a pharmacy. */
  isReview: boolean;
  /**
   * Without this permission the form has no SSN field, so saving can't overwrite a number that the
   * user never saw.
   */
  canViewPrivate: boolean;
  /** The end of today. */
  today: string;
  /** The current minute. A function, because the form may stay open. */
  now(): string;
  /**
   * Gets the resident, unlike `pharmacies`, so the rooms on offer can depend on the record.
   */
  rooms(resident: Resident): readonly Option<string>[];
  pharmacies(): readonly Option<string>[];
  addPharmacy(): Promise<undefined>;
}

const PRIMARY_LANGUAGES = words(
  'Arabic',
  'ASL (American Sign Language)',
  'Chinese',
  'English',
  'French',
  'German',
  'Gujarati',
  'Haitian Creole',
  'Hindi',
  'Italian',
  'Japanese',
  'Korean',
  'Navajo',
  'Persian',
  'Polish',
  'Portuguese',
  'Russian',
  'Spanish',
  'Tagalog',
  'Telugu',
  'Urdu',
  'Vietnamese',
);
/**
 * Shows the system of measurement as the label, while the id of the unit is what gets saved.
 */
const HEIGHT_UNITS = lookups.heightUnits.map(({ id, system }) => ({ id, name: system }));
/** The descriptions are clearer here than the names. */
const MOBILITY = lookups.mobilityStatuses.map(({ id, description, icon }) => ({ id, name: description, icon }));

/**
 * The order of the keys is the order of the sections when all are shown. Plain objects hold
 * fields, and the items between them, such as `section` and `note`, only affect the layout.
 */
const sections: Record<ResidentSection, (around: Surroundings) => (FieldsOf<Resident> | LayoutItem<Resident>)[]> = {
  // The slot for the proposal comes first, and only in a review. `today` is a fixed text, so the
  // latest birthday is set when the fields are built.
  basic: ({ isReview, canViewPrivate, today }) => [
    ...(isReview ? [slot('proposal')] : []),
    section('Basic Information'),
    {
      firstName: text('First Name', { required: true, half: true }),
      middleName: text('Middle Name', { defaultValue: null, half: true }),
      lastName: text('Last Name', { required: true }),
      genderId: choice('Gender', lookups.genders, { required: true }),
      birthDate: calendarDate('Date of Birth', { latest: today }),
      ...(canViewPrivate && { ssn: text('SSN', { defaultValue: null, mask: ssnMask }) }),
      religion: text('Religion', { defaultValue: null, half: true }),
      primaryLanguage: select('Primary Language', PRIMARY_LANGUAGES, { half: true }),
      phone: phone('Resident Phone', { defaultValue: null, half: true }),
      eyeColorId: select('Eye Color', lookups.eyeColors, { half: true }),
      heightUnitId: choice('Height Unit', HEIGHT_UNITS, {
        required: true,
        defaultValue: 'in',
        // Converts the number along with the unit. Otherwise 170 cm would become 170 inches when
        // the unit is switched.
        onChange: ({ height, heightUnitId }) => ({ height: convertHeight(height, heightUnitId!) }),
      }),
      height: custom('Height'),
      biography: textarea('Biography', { defaultValue: null }),
    },
  ],
  'medical-services': ({ pharmacies, addPharmacy }) => [
    section('Medical Services'),
    {
      dnrStatus: select('DNR/POLST?', lookups.dnrStatuses, { required: true, defaultValue: 'none' }),
      onHospice: yesNo('On Hospice?', { required: true, defaultValue: false }),
      hospiceAgency: text('Hospice Agency', { defaultValue: null }),
      onHomeHealth: yesNo('On Home Health?', { defaultValue: false }),
      homeHealthAgency: text('Home Health Agency', { defaultValue: null }),
      preferredHospital: text('Preferred Hospital', { defaultValue: null }),
      preferredPharmacyId: select('Preferred Pharmacy', pharmacies, {
        noOptionsText: 'No pharmacies found',
        addOption: { label: 'New Pharmacy', permission: 'facility.contacts.create', open: addPharmacy },
      }),
      mortuary: text('Mortuary', { defaultValue: null, half: true }),
      mortuaryPhone: phone('Mortuary Number', { defaultValue: null, half: true }),
    },
  ],
  // A new resident starts as 'continent'. For an existing one without a status the default is
  // null, so that the form doesn't present an answer that nobody gave. The other questions here
  // have the same default in both cases.
  capabilities: ({ isNew }) => [
    section('Capabilities'),
    { isVerbal: yesNo('Is Verbal?', { required: true, defaultValue: true }) },
    note("Which option best describes this resident's level of incontinency?"),
    {
      continenceStatus: select('Incontinence Status', lookups.continenceStatuses, {
        required: true,
        detailed: true,
        defaultValue: isNew ? 'continent' : null,
      }),
    },
    note("Which option best describes this resident's mobility capability?"),
    {
      mobilityStatus: select('Ambulatory Status', MOBILITY, {
        required: true,
        detailed: true,
        defaultValue: 'ambulatory',
      }),
    },
    note(
      'Is this resident mentally able to respond to a sensory signal or oral instruction relating to a fire danger?',
    ),
    { canFollowInstructions: yesNo('Danger Responsiveness', { required: true, defaultValue: true }) },
  ],
  // `now` and `rooms` are passed on without being called. The limit for a discharge or death thus
  // moves with the clock: in a form opened at 9:00 and still open at 9:30, a discharge at 9:20 is
  // accepted.
  facility: ({ now, rooms }) => [
    section('Facility Information'),
    {
      admissionDate: calendarDate('Admission Date'),
      roomId: select('Room', rooms, {
        noneLabel: 'Unassigned',
        placeholder: 'Unassigned',
        noOptionsText: 'No rooms yet. Go to Configuration > Profile > Rooms to add them.',
      }),
      statusId: select('Status', lookups.residentStatuses, { required: true, defaultValue: 'active' }),
      dischargedAt: dateTime('Discharge', {
        // Shown for this status only. Setting a discharged resident back to active hides the field
        // and clears it, so that no discharge date stays behind on someone who lives there.
        visibleWhen: ({ statusId }) => statusId === 'discharged',
        clearWhenHidden: true,
        required: true,
        latest: now,
        autoSetTime: 'currentTime', // midnight would delete the doses that were given since
      }),
      deceasedAt: dateTime('Death', {
        // Works like the discharge. Since the two conditions exclude each other, changing the
        // status from discharged to deceased clears the one date and asks for the other.
        visibleWhen: ({ statusId }) => statusId === 'deceased',
        clearWhenHidden: true,
        required: true,
        latest: now,
        autoSetTime: 'currentTime',
      }),
    },
  ],
};

/** Contains only the sections that are shown, so that nothing invisible is validated or saved. */
export const residentFields = (shown: ResidentSection | 'all', surroundings: Surroundings) =>
  fields<Resident>(
    ...Object.entries(sections).flatMap(([name, parts]) =>
      shown === 'all' || shown === name ? parts(surroundings) : [],
    ),
  );
