import area from '../actions/destructions.ts';
import { drugsOf } from '../actions/medications/set-aside.ts';
import type { MedicationDestructionItem } from '../../src/data/entities/records.ts';
import type { House } from './house.ts';

export const after = ['medication-history', 'contacts'];

type Reason = MedicationDestructionItem['reason'];
const sorted: [medication: string | null, amount: string, reason: Reason, notes: string][] = [
  ['8 Cetirizine', '30', 'expired', ''],
  ['5 Gabapentin', '1', 'contamination', 'Fell into the sink.'],
  [null, '2', 'found', 'Under the bench in the hallway.'],
  ['8 Prednisone', '20', 'discontinued', ''],
  ['0 Metformin', '1', 'refused-by-resident', ''],
  ['6 Sertraline', '3', 'discontinued', 'Halves, left from the first two weeks.'],
  ['2 Warfarin', '1', 'contamination', ''],
];

/** Three items wait to be put on a record, one record waits for its witness, one is done. */
export default (house: House) => {
  if (!house.isMain) return;
  const { call } = house;
  const createdBy = house.idOf('staff caregiver');
  const items = sorted.map(([name, amount, reason, notes]) => {
    const [medicationId, itemId] = [`medication ${name}`, `item of medication ${name}`].map((one) => house.idOf(one));
    const unknown = {
      medicationDetails: { nameOrDescription: 'White round tablets', rxNumber: null, fillDate: null, pharmacy: null },
    };
    const of = name ? drugsOf(call, medicationId!, itemId!) : unknown;
    const how = { amount, reason, notes, emptyOnDestroy: reason === 'expired', createdBy };
    return call.create('medicationDestructionItems', { ...of, ...how, amountTypeId: 'qty' }).id;
  });
  const performed = (days: number, method: string) => ({
    ...{ performedBy: createdBy, performedAt: house.at(-days, '15:00'), method, createdBy },
  });
  const waiting = { status: 'waiting-for-witness' } as const;
  const pouch = performed(1, 'Drug disposal pouch');
  call.create('medicationDestructions', { ...waiting, ...pouch, items: items.slice(3, 5) });
  const returned = performed(12, 'Returned to pharmacy');
  const { id } = call.create('medicationDestructions', { ...waiting, ...returned, items: items.slice(5) });
  const witnessed = { witnessedBy: house.idOf('staff medications'), witnessedAt: house.at(-12, '15:20') };
  const record = call.patch('medicationDestructions', id, { status: 'destroyed', ...witnessed });
  area.records.medicationDestructions.actions.destroyMedicationDestructionItems(call, record);
};
