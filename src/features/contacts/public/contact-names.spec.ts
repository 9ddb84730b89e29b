/*
 * Checks that names shared by several contacts get a telling detail beside them, while a name held
 * once stays bare.
 */
import { pharmacyOptions, professionalNames } from './contact-names';

it('tells branches of a pharmacy and doctors of the same name apart', () => {
  // The second name differs in case and has a trailing space, yet counts as the same name. The
  // third has no address to tell it apart, so it stays bare.
  const branches = [
    { id: '1', name: 'Elm Pharmacy', address1: '12 Elm Street', city: 'Reno' },
    { id: '2', name: 'Elm pharmacy ', address1: '9 Main Street', city: 'Reno' },
    { id: '3', name: 'Elm Pharmacy', address1: '', city: null },
    { id: '4', name: 'Harbor Pharmacy', address1: '40 Harbor Lane', city: 'Reno' },
  ];
  expect(pharmacyOptions(branches as never).map(({ name }) => name)).toEqual([
    'Elm Pharmacy (12 Elm Street, Reno)',
    'Elm pharmacy (9 Main Street, Reno)',
    'Elm Pharmacy',
    'Harbor Pharmacy',
  ]);

  // The first two share a type, so their specialty has to tell them apart, while the third is
  // already told apart by its type.
  const lee = { firstName: 'Ana', lastName: 'Lee', typeId: 'md' };
  const people = [
    { ...lee, id: '1', specialty: 'Cardiology' },
    { ...lee, id: '2', specialty: 'Geriatrics' },
    { ...lee, id: '3', typeId: 'dds' },
    { ...lee, id: '4', lastName: 'Marsh' },
  ];
  const names = people.map(professionalNames(people as never) as never);
  expect(names).toEqual(['Ana Lee (Cardiology)', 'Ana Lee (Geriatrics)', 'Ana Lee (Dentist)', 'Ana Marsh']);
});
