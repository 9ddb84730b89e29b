import { genders } from '../../../src/core/lookups/general.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { calculateAge } from '../../../src/store/residents/resident-facts.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';

const named = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' ');

function aboutFacility(call: Call, id: string) {
  const facility = call.get('facilities', id);
  const phones = call.list('facilityPhones', { facilityId: id });
  const { facilityNumber, licenseeName, licenseePhone, address1, address2, city, state, postalCode } = facility;
  return {
    facility_name: facility.displayName || facility.name,
    facility_address: named(address1, address2),
    facility_city: city,
    facility_state: state?.replace('US-', ''),
    facility_zip: postalCode,
    facility_phone: (phones.find(({ isPrimary }) => isPrimary) ?? phones[0])?.number,
    facility_number: facilityNumber,
    facility_licenseNumber: facilityNumber,
    facility_license_number: facilityNumber,
    facility_licensee_name: licenseeName,
    facility_licensee_phone: licenseePhone,
  };
}

function aboutResident(call: Call, id: string) {
  const resident = call.get('residents', id);
  const { firstName, lastName, birthDate, genderId, religion, admissionDate, preferredHospital } = resident;
  const name = named(firstName, lastName);
  const gender = genderId && genders[genderId];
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
  };
}

/** What is known already: a form starts from it. Without the social security number, which not everybody may see. */
export function initialData(caller: Call, { facilityId, residentId }: Records['documents']): Record<string, unknown> {
  const call = caller.asServer();
  const known = { ...aboutFacility(call, facilityId), ...(residentId && aboutResident(call, residentId)) };
  return Object.fromEntries(Object.entries(known).filter(([, value]) => value != null && value !== ''));
}
