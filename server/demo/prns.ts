import { cycle, type DemoFacility } from './demo-facility.ts';

export const after = ['medication-inventory', 'staff'];

const given: [medication: string, reason: string, amount: string][] = [
  ['medication 0 Acetaminophen', 'Headache', '500'],
  ['medication 5 Ibuprofen', 'Back pain after the walk', '400'],
  ['medication 8 Albuterol', 'Short of breath on the stairs', '180'],
  ['medication 4 Loperamide', 'Loose stool', '2'],
];
const answers = ['improved', 'improved', 'nochange'] as const;
const dizzy = { response: 'worse', responseNotes: 'Dizzy, lay down for an hour. The doctor knows.' } as const;

/** As-needed doses on every other day of a month. Three have no response yet. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  for (let count = isMain ? 15 : 0; count > 0; count--) {
    const days = 2 * count - 1;
    const [name, reason, amount] = cycle(given, count);
    const medicationId = facility.idOf(name);
    const { residentId, strength } = call.get('medications', medicationId);
    const givenAt = facility.at(-days, '14:10');
    const responseAt = facility.at(-days, '15:10');
    const [givenBy, responseBy] = ['staff caregiver', 'staff alex'].map((one) => facility.idOf(one));
    const response = count === 8 ? dizzy : { response: cycle(answers, count), responseNotes: '' };
    const isAnswered = count === 1 || count > 4;
    const prn = call.create('prns', {
      residentId,
      medicationId,
      reason,
      givenAt,
      givenBy,
      ...(isAnswered && { ...response, responseAt, responseBy }),
    });
    const medicationInventoryItemId = facility.idOf(`item of ${name}`);
    const of = { prnId: prn.id, medicationInventoryItemId, createdAt: givenAt };
    call.create('prnAmounts', { ...of, amountTypeId: 'total', amount, strength });
  }
};
