import { BadRequest } from '@feathersjs/errors';
import type { MedicationOrder, Pharmacy } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { pdf } from '../records/pdf.ts';
import { list } from '../records/query.ts';
import type { Found } from '../records/query-types.ts';
import { nameOf, strengthOf } from './medications/names.ts';

const withResident = { $eager: { resident: true } } as const;

/** Where a pharmacy receives orders. `undefined` if it has no such contact. */
function contactOf(call: Call, pharmacy: Pharmacy): string | undefined {
  if (pharmacy.orderingMethod !== 'fax') return pharmacy.email ?? undefined;
  const [fax] = call.list('pharmacyPhones', { pharmacyId: pharmacy.id, type: 'fax' });
  return fax && `fax ${fax.number}`;
}

/**
 * Sends an order by email or fax. Without a contact, or with a `failure`, the order fails and its medications need
 * ordering again.
 */
export function deliver(call: Call, order: MedicationOrder, pharmacy: Pharmacy, failure?: string): MedicationOrder {
  const { id, orderNumber, fileId } = order;
  const { name, orderingMethod } = pharmacy;
  const to = contactOf(call, pharmacy);
  const trouble =
    failure ?? (to ? null : `${name} has no ${orderingMethod === 'fax' ? 'fax number' : 'email address'}.`);
  if (to && !trouble)
    call.create('outbox', { to, subject: `Order ${orderNumber} for ${name}`, text: 'The order is attached.', fileId });
  const needsOrdering = !!trouble;
  for (const item of call.list('medicationOrderItems', {
    medicationOrderId: id,
    status: { $in: ['pending', 'failed'] },
  })) {
    call.patch('medicationOrderItems', item.id, { status: trouble ? 'failed' : 'pending' });
    const changed = { batchId: item.medicationBatchId, active: true, needsOrdering: !needsOrdering };
    call.patchAll('medications', changed, { needsOrdering });
  }
  const sent = `Demo server: the order to ${to} was not sent.`;
  const status = trouble ? 'failed' : 'ordered';
  return call.patch('medicationOrders', id, { status, orderingMethod, statusMessage: trouble ?? sent });
}

function paper(
  call: Call,
  pharmacy: Pharmacy,
  orderNumber: number,
  medications: Found<'medications', typeof withResident>[],
) {
  const facility = call.get('facilities', call.session.facilityId);
  const lines = medications.flatMap(({ resident, instructions, ...medication }) => [
    `${resident!.firstName} ${resident!.lastName}`,
    `${nameOf(medication)} ${strengthOf(medication)}`,
    instructions ?? '',
    '',
  ]);
  const head = [facility.displayName ?? facility.name, `To: ${pharmacy.name}`, call.now().toFormat('DD'), ''];
  const bytes = pdf(`Order ${orderNumber}`, [...head, ...lines]);
  return keepFile(call, bytes, `order-${orderNumber}.pdf`, 'application/pdf').id;
}

/** Creates one order for each pharmacy. */
export function placeOrders(call: Call, items: { medicationId: string; pharmacyId: string }[]): MedicationOrder[] {
  const medications = list('$medicationOrderItems', items).map(
    ({ medicationId, pharmacyId }: (typeof items)[number]) => ({
      ...call.get('medications', medicationId, withResident),
      pharmacyId,
    }),
  );
  return [...Map.groupBy(medications, ({ pharmacyId }) => pharmacyId)].map(([pharmacyId, ordered]) => {
    const pharmacy = call.get('pharmacies', pharmacyId);
    const [last] = call.list('medicationOrders', { $sort: { orderNumber: -1 }, $limit: 1 });
    const orderNumber = (last?.orderNumber ?? 0) + 1;
    const fileId = paper(call, pharmacy, orderNumber, ordered);
    const order = call.create('medicationOrders', { pharmacyId, orderNumber, fileId, status: 'pending' });
    for (const { id: medicationId, batchId: medicationBatchId, residentId } of ordered) {
      const of = { medicationId, medicationBatchId, residentId, pharmacyId };
      call.create('medicationOrderItems', { ...of, medicationOrderId: order.id, status: 'pending' });
    }
    return deliver(call, order, pharmacy);
  });
}

export default {
  records: {
    medicationOrders: {
      instead: { $medicationOrderItems: placeOrders },
      actions: {
        resendMedicationOrder(call, order) {
          if (!order.fileId) throw new BadRequest('This order has not been sent yet.');
          deliver(call, order, call.get('pharmacies', order.pharmacyId));
        },
      },
    },
  },
} satisfies Area;
