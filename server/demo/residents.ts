/*
 * Fills a facility with residents and what hangs on them: log types, table groups and, for those
 * with a portrait, the records of a facesheet. Nothing is random: a person's index picks entries
 * from the short lists below, so the same people give the same data each time. Each resident is
 * added first, because all other records need the id that this returns. Rooms, the pharmacy, diets
 * and professionals are referred to by name.
 */
import { logDetails } from '../../src/core/logs/log-types.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';
import { people, type Person } from './people.ts';
import { portrait } from './portraits.ts';

/**
 * Doubles as the list of types to keep, so for most residents the removal below finds nothing
 * among these types.
 */
const logTypes = Object.keys(logDetails);
const allergies = [
  ['Penicillin', 'medication', 'severe', 'Hives and short breath within the hour'],
  ['Peanuts', 'food', 'moderate', ''],
  ['Pollen', 'general', 'mild', 'Worse in May'],
  ['Shellfish', 'food', 'severe', 'Keeps an injector in the night stand'],
  ['Latex', 'general', 'moderate', 'Use the blue gloves'],
] as const;
const diagnoses = [
  ['High blood pressure', 'moderate'],
  ['Type 2 diabetes', 'moderate'],
  ['Arthritis', 'mild'],
  ['Early dementia', 'mild'],
  ['Heart failure', 'severe'],
  ['Osteoporosis', 'moderate'],
] as const;
const histories = [
  ['Hip replacement, left side', 'musculoskeletal'],
  ['Cataract surgery', 'eyes'],
  ['Pneumonia', 'respiratory'],
  ['Fall with a broken wrist', 'musculoskeletal'],
] as const;
const relatives = [
  ['daughter', 'Ingrid'],
  ['son', 'Marcus'],
  ['niece', 'Leila'],
  ['friend', 'Bertram'],
  ['grandson', 'Noah'],
] as const;
const insurers = ['Golden Coast Health', 'Harbor Mutual'];

export const after = ['facility', 'contacts', 'staff'];

/** Names them in the order of `people`, from `resident 0`. */
export default (facility: DemoFacility) => {
  const { call, place, isMain } = facility;
  // The groups come before the residents, whose memberships refer to them by these names.
  for (const name of ['Garden table', 'Window table'])
    facility.add('residentGroups', `group ${name}`, { name, description: '' });
  people(place.residents, place.rooms, isMain).forEach((person, index) => {
    const residentId = resident(facility, person, index);
    // residents have all types of log, except one, who has only these
    const few = isMain && index === 8 ? ['activity', 'bm', 'food', 'mood', 'note'] : logTypes;
    // Works by taking away: it removes the rows whose type isn't in `few`, and never adds a
    // missing one.
    for (const { id } of call.list('residentLogTypes', { residentId, logTypeId: { $nin: few } }))
      call.remove('residentLogTypes', id);
    if (person.look) facesheet(facility, person, residentId, index);
    // Resident 0 sits at both tables, 1, 3 and 5 at the window, 2, 4 and 6 in the garden, and from
    // 7 on nobody has a group. The order of the names matters, as their position is compared with
    // `index % 2`.
    for (const group of ['Garden table', 'Window table'].filter(
      (_, table) => index < 7 && (!index || index % 2 === table),
    ))
      call.create('residentGroupMembers', { residentGroupId: facility.idOf(`group ${group}`), residentId });
  });
};

function resident(facility: DemoFacility, { name, born, man, room, look, more }: Person, index: number) {
  const [firstName, middleName, lastName] = name;
  // Read ahead of the record, because the dates of discharge and death depend on it.
  const { statusId = 'active' } = more;
  // `more` is spread last, so what a person states replaces any value above it. Someone without a
  // look has no picture and was admitted yesterday, while the others came at least 400 days ago:
  // index 3 gives 433 days. Heights stay between 60 and 72 inches, such as 62 for index 3.
  return facility.add('residents', `resident ${index}`, {
    firstName,
    middleName: middleName || null,
    lastName,
    genderId: man ? 'male' : 'female',
    birthDate: facility.date(born),
    ssn: `000-10-${String(index).padStart(4, '0')}`,
    religion: cycle(['None', 'Catholic', 'Buddhist', 'Jewish'], index),
    primaryLanguage: 'English',
    phone: facility.phone('', 'home').number,
    eyeColorId: cycle(['brown', 'green', 'hazel', 'brown'], index),
    heightUnitId: 'in',
    height: 60 + ((index * 5) % 13),
    biography: null,
    imageFileId: look ? facility.picture(portrait(look)) : null,
    roomId: room ? facility.idOf(`room ${room}`) : null,
    admissionDate: facility.at(look ? -400 - index * 11 : -1),
    statusId,
    dischargedAt: statusId === 'discharged' ? facility.at(-20, '11:00') : null,
    deceasedAt: statusId === 'deceased' ? facility.at(-35, '04:20') : null,
    onHospice: false,
    onHomeHealth: false,
    preferredHospital: 'St. Brannoc Medical Center',
    preferredPharmacyId: facility.idOf('pharmacy 0'),
    mortuary: 'Oak Hill',
    mortuaryPhone: '2135550190',
    isVerbal: true,
    canFollowInstructions: true,
    continenceStatus: 'continent',
    mobilityStatus: 'ambulatory',
    ...more,
  });
}

/** Records of the facesheet. */
function facesheet(facility: DemoFacility, { name }: Person, residentId: string, index: number) {
  const { call, place } = facility;
  // Two rounds, two steps apart, so that a resident gets two different entries from each of the
  // longer lists: index 1 takes steps 1 and 3.
  const two = [index, index + 2];
  for (const step of two) {
    // This `name` hides the person's name inside the loop. The contacts further down use the outer
    // one again.
    const [name, typeId, levelId, notes] = cycle(allergies, step);
    call.create('allergies', { residentId, name, typeId, levelId, notes });
    const [diagnosis, level] = cycle(diagnoses, step);
    call.create('diagnoses', { residentId, name: diagnosis, levelId: level, notes: '' });
    const [symptom, categoryId] = cycle(histories, step + 1);
    call.create('medicalHistories', { residentId, symptom, categoryId, notes: '' });
    // Halving the step makes the two rounds neighbours, such as 2 and 3 for index 4. The plain
    // steps 4 and 6 would pick the same insurer twice from a list of two.
    call.create('residentInsurances', {
      residentId,
      name: cycle(insurers, step >> 1),
      memberId: `M-${1000 + index}`,
      groupNumber: '77',
      phoneNumber: '2135550199',
    });
  }
  // Leaves out one diet of the three: index 0 goes without low sodium, index 1 without soft food
  // and index 2 without the diabetic one.
  for (const diet of ['Low sodium', 'Diabetic', 'Soft food'].filter((_, kind) => (index + kind) % 3 > 0))
    call.create('residentDiets', { residentId, dietId: facility.idOf(`diet ${diet}`), notes: '' });

  // The first of the two contacts, at position 0, is primary, emergency contact and power of
  // attorney at once, and the second is none of these. A work phone goes to the first contact of
  // every fourth resident, from index 0. The street is set after the facility's address is spread,
  // or it would be overwritten.
  two.forEach((step, place_) => {
    const [relationshipId, firstName] = cycle(relatives, step);
    call.create('residentContacts', {
      residentId,
      relationshipId,
      firstName,
      lastName: name[2],
      email: `${firstName.toLowerCase()}${index}@example.org`,
      isPrimary: !place_,
      isEmergency: !place_,
      isPowerOfAttorney: !place_,
      isConservator: false,
      notes: '',
      ...place.address,
      address1: `${50 + index} Orchard Street`,
      phones: [
        facility.phone('Mobile', 'mobile'),
        ...(index % 4 || place_ ? [] : [facility.phone('Work', 'work', false)]),
      ],
    });
    // Steps two apart never meet in the remainder of 4, so the professionals differ: index 3 gets
    // 3 as primary, and 1.
    const medicalProfessionalId = facility.idOf(`professional ${step % 4}`);
    call.create('residentMedicalProfessionals', { residentId, medicalProfessionalId, isPrimary: !place_ });
  });
}
