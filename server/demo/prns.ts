/*
 * Gives a facility past doses of as-needed medications, oldest first, each as a `prns` record with
 * one `prnAmounts` record. The two loops choose the day, medication and answer, and `give` turns
 * each choice into records. Medications, stock items and staff are referred to by name, under the
 * names that other demo data gives them.
 */
import { cycle, type DemoFacility } from './demo-facility.ts';
import { isLarge } from './prescriptions.ts';

export const after = ['medication-inventory', 'staff'];

const given: [medication: string, reason: string, amount: string][] = [
  ['medication 0 Acetaminophen', 'Headache', '500'],
  ['medication 5 Ibuprofen', 'Back pain after the walk', '400'],
  ['medication 8 Albuterol', 'Short of breath on the stairs', '180'],
  ['medication 4 Loperamide', 'Loose stool', '2'],
];
const answers = ['improved', 'improved', 'nochange'] as const;
const dizzy = { response: 'worse', responseNotes: 'Dizzy, lay down for an hour. The doctor knows.' } as const;

interface Dose {
  of: (typeof given)[number];
  days: number;
  hour?: number;
  answer?: typeof dizzy | { response: (typeof answers)[number]; responseNotes: string };
}

function give(facility: DemoFacility, { of: [name, reason, amount], days, hour = 14, answer }: Dose) {
  const { call } = facility;
  const medicationId = facility.idOf(name);
  const { residentId, strength } = call.get('medications', medicationId);
  const givenAt = facility.at(-days, `${hour}:10`);
  // The response follows an hour later on the same day, so `hour` has to stay below 23: 14 gives
  // 14:10 and 15:10.
  const responseAt = facility.at(-days, `${hour + 1}:10`);
  const [givenBy, responseBy] = ['staff caregiver', 'staff alex'].map((one) => facility.idOf(one));
  // Without an answer this is undefined, and spreading it below adds no response, time or author.
  const response = answer && { ...answer, responseAt, responseBy };
  const prn = call.create('prns', { residentId, medicationId, reason, givenAt, givenBy, ...response });
  // packages are a month old
  const medicationInventoryItemId = days > 30 ? null : facility.idOf(`item of ${name}`);
  const of = { prnId: prn.id, medicationInventoryItemId, createdAt: givenAt };
  call.create('prnAmounts', { ...of, amountTypeId: 'total', amount, strength });
}

/** As-needed doses on every other day of a month. Three have no response yet. */
export default (facility: DemoFacility) => {
  // Days run 29, 27 and so on down to 1, so these doses all have a stock item.
  for (let count = facility.isMain ? 15 : 0; count > 0; count--) {
    const answer = count === 8 ? dizzy : { response: cycle(answers, count), responseNotes: '' };
    // Counts 2 to 4 stay open: the doses of 3, 5 and 7 days ago.
    const isAnswered = count === 1 || count > 4;
    give(facility, { of: cycle(given, count), days: 2 * count - 1, ...(isAnswered && { answer }) });
  }
  // for measuring: four doses a day for three years
  const answer = { response: 'improved', responseNotes: '' } as const;
  // Days 1095 to 31 with four hours each make 4260 doses, all without a stock item.
  for (let days = isLarge(facility) ? 3 * 365 : 0; days > 30; days--)
    for (const hour of [2, 8, 14, 20]) give(facility, { of: given[0]!, days, hour, answer });
};
