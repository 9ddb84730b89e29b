import { deliver, placeOrders } from '../actions/orders.ts';
import type { DemoFacility } from './demo-facility.ts';
import { packageOf } from './medication-inventory.ts';

export const after = ['medication-inventory', 'contacts'];

/** One received order, one pending, and one that failed. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const order = (daysAgo: number, pharmacy: string, ...names: string[]) => {
    const pharmacyId = facility.idOf(pharmacy);
    const medications = names.map((name) => ({ medicationId: facility.idOf(`medication ${name}`), pharmacyId }));
    return call.patch('medicationOrders', placeOrders(call, medications)[0]!.id, {
      createdAt: facility.at(-daysAgo, '10:00'),
    });
  };
  const received = order(9, 'pharmacy 1', '1 Donepezil');
  const [item] = call.list('medicationOrderItems', { medicationOrderId: received.id });
  const donepezil = call.get('medications', facility.idOf('medication 1 Donepezil'));
  call.create('medicationInventoryItems', {
    ...{ ...packageOf(donepezil, 50), medicationOrderItemId: item!.id },
    ...{ fillDate: facility.at(-8), expireDate: facility.at(350) },
  });
  order(1, 'pharmacy 0', '6 Memantine', '6 Sertraline', '8 Cetirizine');
  const failed = order(0, 'pharmacy 0', '0 Lisinopril', '2 Furosemide');
  deliver(call, failed, call.get('pharmacies', facility.idOf('pharmacy 0')), 'The fax number was busy five times.');
};
