import { planLater } from '../actions/medications/plan.ts';
import { updateMedication } from '../actions/medications/versions.ts';
import type { Fields } from '../records/relations.ts';
import { cycle, type House } from './house.ts';
import { fieldsOf, nameOf, prescriptionsOf, type Prescription } from './prescriptions.ts';

export const after = ['residents'];

/** `medication 0 Lisinopril` is the one of `resident 0`. */
export default (house: House) => {
  const { call, isMain } = house;
  const others: string[] = [];
  for (const one of prescriptionsOf(house)) {
    const medicationId = prescribe(house, one);
    if (one.of > 12) others.push(medicationId);
  }
  // a large house is there to see whether it stays fast: a month of doses for one more resident is enough
  const medicationId = { $in: others };
  for (const { id } of call.list('medicationSchedules', { medicationId })) planLater(call, { id }, null);
  planLater(call, { medicationId }, call.now().startOf('day'));
  if (!isMain) return;
  call.finish(); // what follows happened to medications that had their tasks
  const change = (name: string, data: Fields) =>
    updateMedication(call, true, { id: house.idOf(`medication ${name}`), data, query: {} });
  const [heldAt, discontinuedAt] = [house.at(-2, '10:00'), house.at(-10, '10:00')];
  change('7 Trazodone', { statusId: 'hold', heldAt, changeReason: 'Too drowsy in the morning' });
  change('8 Prednisone', { statusId: 'dc', discontinuedAt, changeReason: 'Course completed' });
  const ofAmlodipine = { medicationId: house.idOf('medication 4 Amlodipine') };
  const schedules = call.list('medicationSchedules', ofAmlodipine).map(({ id }) => {
    return { id, dtstart: house.at(-2, '08:00'), dose: { value: '10' } };
  });
  change('4 Amlodipine', { strength: '10', instructions: 'One tablet of 10 mg, no longer 5 mg.', schedules });
};

function prescribe(house: House, one: Prescription) {
  const { of, since = 30, first } = one;
  const { schedules, ...fields } = fieldsOf(one);
  const begin = house.at(-since);
  const lower = (schedule: Fields) => [
    { ...schedule, dtstart: begin, until: house.at(first!.days - since - 1, '23:59'), dose: { value: first!.dose } },
    { ...schedule, dtstart: house.at(first!.days - since) },
  ];
  return house.add('medications', nameOf(one), {
    ...fields,
    residentId: house.idOf(`resident ${of}`),
    medicalProfessionalId: house.idOf(`professional ${cycle([0, 1, 2, 1], of)}`),
    pharmacyId: house.idOf(`pharmacy ${house.isMain ? of % 2 : 0}`),
    startDate: house.at(-since - 1),
    createdAt: house.at(-since - 1),
    schedules: schedules.flatMap((schedule: Fields) => (first ? lower(schedule) : { ...schedule, dtstart: begin })),
  });
}
