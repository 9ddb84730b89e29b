/*
 * Creates items of medication that was set aside and puts some of them into two destruction
 * records. The items are made first and in the order of the list, because the records then take
 * them by position. Ids are computed from the names of medications and staff, so those records
 * must exist before. Does nothing outside the main facility.
 */
import { drugsOf } from '../actions/medications/set-aside.ts';
import type { MedicationDestructionItem } from '../../src/data/entities/records.ts';
import type { DemoFacility } from './demo-facility.ts';

export const after = ['medication-history', 'contacts'];

type Reason = MedicationDestructionItem['reason'];
/**
 * The position decides the use: the first three stay without a record, the next two go into the
 * one that waits, the last two into the completed one.
 */
const sorted: [medication: string | null, amount: string, reason: Reason, notes: string][] = [
  ['8 Cetirizine', '30', 'expired', ''],
  ['5 Gabapentin', '1', 'contamination', 'Fell into the sink.'],
  [null, '2', 'found', 'Under the bench in the hallway.'],
  ['8 Prednisone', '20', 'discontinued', ''],
  ['0 Metformin', '1', 'refused-by-resident', ''],
  ['6 Sertraline', '3', 'discontinued', 'Halves, left from the first two weeks.'],
  ['2 Warfarin', '1', 'contamination', ''],
];

/** Three items without a record, one record without a witness, and a completed one. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const createdBy = facility.idOf('staff caregiver');
  const items = sorted.map(([name, amount, reason, notes]) => {
    const [medicationId, itemId] = [`medication ${name}`, `item of medication ${name}`].map((one) =>
      facility.idOf(one),
    );
    const unknown = {
      medicationDetails: { nameOrDescription: 'White round tablets', rxNumber: null, fillDate: null, pharmacy: null },
    };
    // An item with a name takes its details from the medication, the found one has only a
    // description. For that one, the ids above are made from the text `null` and aren't used.
    const of = name ? drugsOf(call, medicationId!, itemId!) : unknown;
    const how = { amount, reason, notes, emptyOnDestroy: reason === 'expired', createdBy };
    return call.create('medicationDestructionItems', { ...of, ...how, amountTypeId: 'qty' }).id;
  });
  const performed = (days: number, method: string) => ({
    performedBy: createdBy,
    performedAt: facility.at(-days, '15:00'),
    method,
    createdBy,
  });
  const waiting = { status: 'waiting-for-witness' } as const;
  const pouch = performed(1, 'Drug disposal pouch');
  call.create('medicationDestructions', { ...waiting, ...pouch, items: items.slice(3, 5) });
  const returned = performed(12, 'Returned to pharmacy');
  const { id } = call.create('medicationDestructions', { ...waiting, ...returned, items: items.slice(5) });
  const witnessed = { witnessedBy: facility.idOf('staff medications'), witnessedAt: facility.at(-12, '15:20') };
  // The record is created as waiting and then patched, so it passes through both states. The
  // witness follows at 15:20, 20 minutes after the destruction.
  call.patch('medicationDestructions', id, { status: 'destroyed', ...witnessed });
};
