import { deliver, placeOrders } from '../actions/orders.ts';
import type { House } from './house.ts';
import { packageOf } from './medication-inventory.ts';

export const after = ['medication-inventory', 'contacts'];

/** One order that came, one on its way, and one that did not reach the pharmacy. */
export default (house: House) => {
  if (!house.isMain) return;
  const { call } = house;
  const order = (daysAgo: number, pharmacy: string, ...names: string[]) => {
    const pharmacyId = house.idOf(pharmacy);
    const medications = names.map((name) => ({ medicationId: house.idOf(`medication ${name}`), pharmacyId }));
    return call.patch('medicationOrders', placeOrders(call, medications)[0]!.id, {
      createdAt: house.at(-daysAgo, '10:00'),
    });
  };
  const received = order(9, 'pharmacy 1', '1 Donepezil');
  const [item] = call.list('medicationOrderItems', { medicationOrderId: received.id });
  const donepezil = call.get('medications', house.idOf('medication 1 Donepezil'));
  call.create('medicationInventoryItems', {
    ...{ ...packageOf(donepezil, 50), medicationOrderItemId: item!.id },
    ...{ fillDate: house.at(-8), expireDate: house.at(350) },
  });
  order(1, 'pharmacy 0', '6 Memantine', '6 Sertraline', '8 Cetirizine');
  const failed = order(0, 'pharmacy 0', '0 Lisinopril', '2 Furosemide');
  deliver(call, failed, call.get('pharmacies', house.idOf('pharmacy 0')), 'The fax number was busy five times.');
};
