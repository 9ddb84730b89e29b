import type { House } from './house.ts';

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

/** `pharmacy 0` and `professional 0` are the ones that most residents have. */
export default (house: House) => {
  const { address } = house.place;
  pharmacies.slice(0, house.isMain ? 2 : 1).forEach((pharmacy, index) =>
    house.add('pharmacies', `pharmacy ${index}`, {
      ...address,
      ...pharmacy,
      isPrimary: !index,
      email: `orders${index}@example.org`,
      phones: [house.phone('Counter', 'work'), house.phone('Orders', 'fax', false)],
    }),
  );
  professionals.forEach(([firstName, lastName, typeId, specialty], index) =>
    house.add('medicalProfessionals', `professional ${index}`, {
      firstName,
      lastName,
      typeId,
      specialty,
      email: `${lastName.toLowerCase()}@example.org`,
      npi: `100000000${index}`,
      ...address,
      address1: `${30 + index} Clinic Road`,
      archivedAt: index === 4 ? house.at(-40) : null,
      phones: [house.phone('Practice', 'work'), ...(index ? [] : [house.phone('Practice', 'fax', false)])],
    }),
  );
};
