/*
 * Creates a medication for each prescription of the facility, with dates counted back in days, and
 * then gives a few of them a history. `prescribe` turns one prescription into a record and adds it
 * under its `recordName`, the name by which `idOf` finds it later. The changes at the end are made
 * in the main facility only, and they depend on the tasks that `call.finish()` creates before
 * them.
 */
import { planLater } from '../actions/medications/plan.ts';
import { updateMedication } from '../actions/medications/versions.ts';
import type { Fields } from '../records/relations.ts';
import { cycle, type DemoFacility } from './demo-facility.ts';
import { fieldsOf, recordName, prescriptionsOf, type Prescription } from './prescriptions.ts';

export const after = ['residents'];

/** Names them by resident: `medication 0 Lisinopril` belongs to `resident 0`. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  const others: string[] = [];
  for (const one of prescriptionsOf(facility)) {
    const medicationId = prescribe(facility, one);
    // Generated residents are numbered from 12, so this collects those from 13 on. Resident 12 is
    // treated like the first twelve.
    if (one.of > 12) others.push(medicationId);
  }
  // the large facility is for measuring: its other residents need no past doses
  for (const id of others) {
    planLater(call, id, null);
    planLater(call, id, call.now());
  }
  if (!isMain) return;
  call.finish(); // creates the tasks that the following changes affect
  const change = (name: string, data: Fields) =>
    updateMedication(call, true, { id: facility.idOf(`medication ${name}`), data, query: {} });
  const heldAt = facility.at(-2, '10:00');
  const discontinuedAt = facility.at(-10, '10:00');
  change('7 Trazodone', { statusId: 'hold', heldAt, changeReason: 'Too drowsy in the morning' });
  change('8 Prednisone', { statusId: 'dc', discontinuedAt, changeReason: 'Course completed' });
  const ofAmlodipine = { medicationId: facility.idOf('medication 4 Amlodipine') };
  // Each existing schedule is passed back by its id with a new start and dose, so the 5 mg become
  // 10 mg from 08:00 two days ago.
  const schedules = call.list('medicationSchedules', ofAmlodipine).map(({ id }) => {
    return { id, dtstart: facility.at(-2, '08:00'), dose: { value: '10' } };
  });
  change('4 Amlodipine', { strength: '10', instructions: 'One tablet of 10 mg, no longer 5 mg.', schedules });
};

function prescribe(facility: DemoFacility, one: Prescription) {
  const { of, since = 30, first } = one;
  const { schedules, ...fields } = fieldsOf(one);
  const begin = facility.at(-since);
  // Splits a schedule in two without a gap or an overlap. With `since` 30 and 14 first days, the
  // lower dose runs from day -30 to the end of day -17, and the full dose starts on day -16.
  const lower = (schedule: Fields) => [
    { ...schedule, dtstart: begin, until: facility.at(first!.days - since - 1, '23:59'), dose: { value: first!.dose } },
    { ...schedule, dtstart: facility.at(first!.days - since) },
  ];
  return facility.add('medications', recordName(one), {
    ...fields,
    residentId: facility.idOf(`resident ${of}`),
    batchId: facility.idOf(`batch of ${recordName(one)}`),
    medicalProfessionalId: facility.idOf(`professional ${cycle([0, 1, 2, 1], of)}`),
    pharmacyId: facility.idOf(`pharmacy ${facility.isMain ? of % 2 : 0}`),
    startDate: facility.at(-since - 1),
    createdAt: facility.at(-since - 1),
    schedules: schedules.flatMap((schedule: Fields) => (first ? lower(schedule) : { ...schedule, dtstart: begin })),
  });
}
