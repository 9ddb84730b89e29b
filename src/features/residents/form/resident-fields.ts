import { lookups } from '../../../core/lookups/lookups';
import type { Resident } from '../../../data/entities/records';
import { convertHeight } from '../../../ui/controls/height-input';
import { ssnMask } from '../../../ui/controls/masks';
import { Option, words } from '../../../ui/controls/option';
import {
  area,
  Between,
  choice,
  day,
  fields,
  FieldsOf,
  moment,
  note,
  own,
  phone,
  place,
  section,
  select,
  text,
  yesNo,
} from '../../../ui/forms/fields';

export type ResidentSection = 'basic' | 'medical-services' | 'capabilities' | 'facility';

/** What the form needs to know of its surroundings. Options are asked for whenever the list is drawn. */
interface Surroundings {
  isNew: boolean;
  /** Somebody else proposes changes to a stored record. */
  isReview: boolean;
  canViewPrivate: boolean;
  /** The last moment of today. */
  today: string;
  /** This minute: the form may stay open for longer. */
  now(): string;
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
const HEIGHT_UNITS = lookups.heightUnits.map(({ id, system }) => ({ id, name: system }));
/** Here the longer words say it better: what the resident can do, and with whose help. */
const MOBILITY = lookups.mobilityStatuses.map(({ id, description, icon }) => ({ id, name: description, icon }));

const sections: Record<ResidentSection, (around: Surroundings) => (FieldsOf<Resident> | Between<Resident>)[]> = {
  basic: ({ isReview, canViewPrivate, today }) => [
    ...(isReview ? [place('proposal')] : []),
    section('Basic Information'),
    {
      firstName: text('First Name', { needed: true, half: true }),
      middleName: text('Middle Name', { start: null, half: true }),
      lastName: text('Last Name', { needed: true }),
      genderId: choice('Gender', lookups.genders, { needed: true }),
      birthDate: day('Date of Birth', { latest: today }),
      ...(canViewPrivate && { ssn: text('SSN', { start: null, mask: ssnMask }) }),
      religion: text('Religion', { start: null, half: true }),
      primaryLanguage: select('Primary Language', PRIMARY_LANGUAGES, { half: true }),
      phone: phone('Resident Phone', { start: null, half: true }),
      eyeColorId: select('Eye Color', lookups.eyeColors, { half: true }),
      heightUnitId: choice('Height Unit', HEIGHT_UNITS, {
        needed: true,
        start: 'in',
        then: ({ height, heightUnitId }) => ({ height: convertHeight(height, heightUnitId!) }),
      }),
      height: own('Height'),
      biography: area('Biography', { start: null }),
    },
  ],
  'medical-services': ({ pharmacies, addPharmacy }) => [
    section('Medical Services'),
    {
      dnrStatus: select('DNR/POLST?', lookups.dnrStatuses, { needed: true, start: 'none' }),
      onHospice: yesNo('On Hospice?', { needed: true, start: false }),
      hospiceAgency: text('Hospice Agency', { start: null }),
      onHomeHealth: yesNo('On Home Health?', { start: false }),
      homeHealthAgency: text('Home Health Agency', { start: null }),
      preferredHospital: text('Preferred Hospital', { start: null }),
      preferredPharmacyId: select('Preferred Pharmacy', pharmacies, {
        more: { label: 'New Pharmacy', open: addPharmacy },
      }),
      mortuary: text('Mortuary', { start: null, half: true }),
      mortuaryPhone: phone('Mortuary Number', { start: null, half: true }),
    },
  ],
  capabilities: ({ isNew }) => [
    section('Capabilities'),
    { isVerbal: yesNo('Is Verbal?', { needed: true, start: true }) },
    note("Which option best describes this resident's level of incontinency?"),
    {
      continenceStatus: select('Incontinence Status', lookups.continenceStatuses, {
        needed: true,
        detailed: true,
        start: isNew ? 'continent' : null,
      }),
    },
    note("Which option best describes this resident's mobility capability?"),
    {
      mobilityStatus: select('Ambulatory Status', MOBILITY, { needed: true, detailed: true, start: 'ambulatory' }),
    },
    note(
      'Is this resident mentally able to respond to a sensory signal or oral instruction relating to a fire danger?',
    ),
    { canFollowInstructions: yesNo('Danger Responsiveness', { needed: true, start: true }) },
  ],
  facility: ({ now, rooms }) => [
    section('Facility Information'),
    {
      admissionDate: day('Admission Date'),
      roomId: select('Room', rooms, { blank: 'Unassigned', example: 'Unassigned' }),
      statusId: select('Status', lookups.residentStatuses, { needed: true, start: 'active' }),
      dischargedAt: moment('Discharge', {
        when: ({ statusId }) => statusId === 'discharged',
        forget: true,
        needed: true,
        latest: now,
      }),
      deceasedAt: moment('Death', {
        when: ({ statusId }) => statusId === 'deceased',
        forget: true,
        needed: true,
        latest: now,
      }),
    },
  ],
};

/** Only what is shown is in the form: nothing that the user did not see is checked or sent. */
export const residentFields = (shown: ResidentSection | 'all', surroundings: Surroundings) =>
  fields<Resident>(
    ...Object.entries(sections).flatMap(([name, parts]) =>
      shown === 'all' || shown === name ? parts(surroundings) : [],
    ),
  );
