/*
 * Creates the pharmacies and medical professionals of a facility, named by their position in the
 * lists, as in `professional 0`. Other demo data finds them by these names, so a new order of the
 * lists changes who is meant.
 */
import type { DemoFacility } from './demo-facility.ts';

const pharmacies = [
  { name: 'Harbor Lane Pharmacy', orderingMethod: 'fax', address1: '40 Harbor Lane' },
  { name: 'Elm Street Pharmacy', orderingMethod: 'email', address1: '3 Elm Street' },
] as const;
const professionals = [
  ['Elena', 'Marsh', 'md', 'Geriatrics'],
  ['Omar', 'Reyes', 'md', 'Cardiology'],
  ['June', 'Adler', 'np', 'Family practice'],
  ['Peter', 'Oduya', 'pt', 'Mobility'],
  ['Grace', 'Lindgren', 'dds', 'Dentistry'],
] as const;

export const after = ['facility'];

/** Most residents have `pharmacy 0` and `professional 0`. */
export default (facility: DemoFacility) => {
  const { address } = facility.place;
  // The pharmacy is spread after the facility's address, so its own street wins. Only the first
  // one is primary.
  pharmacies.slice(0, facility.isMain ? 2 : 1).forEach((pharmacy, index) =>
    facility.add('pharmacies', `pharmacy ${index}`, {
      ...address,
      ...pharmacy,
      isPrimary: !index,
      email: `orders${index}@example.org`,
      phones: [facility.phone('Counter', 'work'), facility.phone('Orders', 'fax', false)],
    }),
  );
  // The first one also has a fax number, and the fifth has been archived for 40 days. The index is
  // the last digit of `npi`, so its length holds for ten entries at most.
  professionals.forEach(([firstName, lastName, typeId, specialty], index) =>
    facility.add('medicalProfessionals', `professional ${index}`, {
      firstName,
      lastName,
      typeId,
      specialty,
      email: `${lastName.toLowerCase()}@example.org`,
      npi: `100000000${index}`,
      ...address,
      address1: `${30 + index} Clinic Road`,
      archivedAt: index === 4 ? facility.at(-40) : null,
      phones: [facility.phone('Practice', 'work'), ...(index ? [] : [facility.phone('Practice', 'fax', false)])],
    }),
  );
};
