/*
 * Gathers what the records say of a facility and a resident, as flat objects keyed by the
 * questions of the forms. currentFacts merges both, the resident's over the facility's, and keeps
 * just the keys a form asks for, so an extra key here does no harm, while a renamed one leaves its
 * question blank. The lookups go through the call they are given, which currentFacts passes with
 * the server's rights.
 */
import { fullAddress } from '../../../src/core/helpers/full-address.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import { genders } from '../../../src/core/lookups/general.ts';
import { allergyLevels } from '../../../src/core/lookups/residents.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { calculateAge } from '../../../src/store/residents/resident-facts.ts';
import type { Call } from '../../records/call.ts';

/**
 * Falls back to the first phone if none is marked primary, and gives undefined for an empty list.
 */
const mainPhone = (phones: readonly { isPrimary: boolean; number: string }[]) =>
  (phones.find(({ isPrimary }) => isPrimary) ?? phones[0])?.number;

/** What papers say of the facility. */
export function aboutFacility(call: Call, id: string) {
  const facility = call.get('facilities', id);
  // Forms ask for the same fact under different keys, so facilityNumber fills three of them. The
  // state loses its prefix: US-CA becomes CA.
  const { name, facilityNumber, licenseeName, licenseePhone, city, state, postalCode } = facility;
  return {
    // its registered name: the other one is for colleagues
    facility_name: name,
    facility_address: fullAddress(facility),
    facility_city: city,
    facility_state: state?.replace('US-', ''),
    facility_zip: postalCode,
    facility_phone: mainPhone(call.list('facilityPhones', { facilityId: id })),
    facility_number: facilityNumber,
    facility_licenseNumber: facilityNumber,
    facility_license_number: facilityNumber,
    facility_licensee_name: licenseeName,
    facility_licensee_phone: licenseePhone,
  };
}

/** Medication first. The others follow, because many an entry is "General" for want of a choice. */
function allergiesOf(call: Call, residentId: string) {
  const levels = Object.keys(allergyLevels);
  // Levels later in allergyLevels come first. An entry without a level gets index -1 and goes
  // last; the sort is stable, so equal levels stay ordered by name.
  const all = call
    .list('allergies', { residentId, $sort: { name: 1 } })
    .sort((a, b) => levels.indexOf(b.levelId ?? '') - levels.indexOf(a.levelId ?? ''));
  const named = (isMeant: (typeId: string) => boolean) =>
    all
      .filter(({ typeId }) => isMeant(typeId))
      .map(({ name, levelId }) => (levelId ? `${name} (${allergyLevels[levelId].toLowerCase()})` : name))
      .join(', ');
  // An entry without a type counts as one of the others.
  const others = named((type) => type !== 'medication');
  // Penicillin as medication and Pollen as another type, both without a level, give "Penicillin.
  // Other allergies: Pollen". A missing group leaves no stray separator.
  return [named((type) => type === 'medication'), others && `Other allergies: ${others}`].filter(Boolean).join('. ');
}

function physicianOf(call: Call, residentId: string) {
  // Takes the first primary link whose professional isn't archived. Without one, physician is
  // undefined, and phone and address stay undefined too.
  const [link] = call.list('residentMedicalProfessionals', {
    residentId,
    isPrimary: true,
    'medicalProfessional.archivedAt': null,
    $eager: { medicalProfessional: { phones: true } },
  });
  const physician = link?.medicalProfessional;
  return {
    physicianName: fullName(physician),
    physicianPhone: mainPhone(physician?.phones ?? []),
    physicianAddress: physician && fullAddress(physician),
  };
}

/** What papers say of a resident. Without the social security number, which not everybody may see. */
export function aboutResident(call: Call, id: string) {
  const resident = call.get('residents', id);
  const { firstName, lastName, birthDate, genderId, religion, admissionDate, preferredHospital } = resident;
  const name = fullName(resident);
  // The label fills resident_gender and resident_sex, while the key sex takes the raw id.
  const gender = genderId && genders[genderId];
  // The age is worked out in the time zone of the call, not of the server, and it moves on with
  // each reading until settled freezes the facts.
  return {
    resident_firstName: firstName,
    resident_lastName: lastName,
    resident_name: name,
    resident_clientName: name,
    resident_birthDate: birthDate,
    resident_dateOfBirth: birthDate,
    resident_age: calculateAge(resident, new FacilityTime(call.now().zoneName!)),
    resident_gender: gender,
    resident_sex: gender,
    resident_religion: religion,
    resident_admissionDate: admissionDate,
    resident_preferredHospital: preferredHospital,
    sex: genderId,
    allergies: allergiesOf(call, id),
    dateAndTimeOfDeath: resident.deceasedAt,
    morticianName: resident.mortuary,
    ...physicianOf(call, id),
  };
}
