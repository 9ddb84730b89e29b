import type { Fields } from '../records/relations.ts';
import { cycle, type House } from './house.ts';

export const after = ['medication-inventory', 'staff'];

const given: [medication: string, reason: string, amount: string][] = [
  ['medication 0 Acetaminophen', 'Headache', '500'],
  ['medication 5 Ibuprofen', 'Back pain after the walk', '400'],
  ['medication 8 Albuterol', 'Short of breath on the stairs', '180'],
  ['medication 4 Loperamide', 'Loose stool', '2'],
];
const answers = ['improved', 'improved', 'nochange'];

/** Fifteen doses that someone asked for. The last three still wait for a word on how they worked. */
export default (house: House) => {
  const { call, isMain } = house;
  for (let days = isMain ? 15 : 0; days > 0; days--) {
    const [name, reason, amount] = cycle(given, days);
    const medicationId = house.idOf(name);
    const { residentId, strength } = call.get('medications', medicationId) as Fields;
    const [givenAt, responseAt] = [house.at(-days, '14:10'), house.at(-days, '15:10')];
    const [givenBy, responseBy] = ['staff caregiver', 'staff alex'].map((one) => house.idOf(one));
    const response = days === 9 ? 'worse' : cycle(answers, days);
    const responseNotes = days === 9 ? 'Dizzy, lay down for an hour. The doctor knows.' : '';
    const dose = { residentId, medicationId, reason, givenAt, givenBy };
    const prn = call.create('prns', days > 3 ? { ...dose, response, responseNotes, responseAt, responseBy } : dose);
    const medicationInventoryItemId = house.idOf(`item of ${name}`);
    const total = { amountTypeId: 'total', amount, strength, createdAt: givenAt };
    call.create('prnAmounts', { prnId: prn.id, medicationInventoryItemId, ...total });
  }
};
