/*
 * Places three orders through the same `order` action and leaves each in a different state. The
 * first gets a package linked to its order item, the second is left alone, and the third is passed
 * to `deliver` with an error message.
 */
import { deliver, order } from '../actions/orders.ts';
import type { DemoFacility } from './demo-facility.ts';
import { packageOf } from './medication-inventory.ts';

export const after = ['medication-inventory', 'contacts'];

/** One received order, one pending, and one that failed. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const orderOf = (daysAgo: number, pharmacy: string, ...names: string[]) => {
    const pharmacyId = facility.idOf(pharmacy);
    const medications = names.map((name) => call.get('medications', facility.idOf(`medication ${name}`)));
    // Works on copies with one common pharmacy, whatever the medications have themselves, as only
    // the first order of the result is returned.
    const of = medications.map((medication) => ({ ...medication, pharmacyId }));
    return order(call, of, facility.ago(daysAgo, '10:00'))[0]!;
  };
  const received = orderOf(9, 'pharmacy 1', '1 Donepezil');
  const [item] = call.list('medicationOrderItems', { medicationOrderId: received.id });
  const donepezil = call.get('medications', facility.idOf('medication 1 Donepezil'));
  // Filled one day after the order. The number 50 gives `rxNumber` 7000150 and, by 50 % 4, two
  // refills.
  call.create('medicationInventoryItems', {
    ...packageOf(donepezil, 50),
    medicationOrderItemId: item!.id,
    fillDate: facility.at(-8),
    expireDate: facility.at(350),
  });
  orderOf(1, 'pharmacy 0', '6 Memantine', '6 Sertraline', '8 Cetirizine');
  const failed = orderOf(0, 'pharmacy 0', '0 Lisinopril', '2 Furosemide');
  deliver(call, failed, call.get('pharmacies', facility.idOf('pharmacy 0')), 'The fax number was busy five times.');
};
