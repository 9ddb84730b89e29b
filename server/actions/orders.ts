import { BadRequest } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { pdf } from '../records/pdf.ts';
import { list } from '../records/query.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { nameOf, strengthOf } from './medications/names.ts';

/** Where a pharmacy takes orders, or nothing when that was never entered. */
function addressOf(call: Call, pharmacy: Entry): string | undefined {
  if (pharmacy['orderingMethod'] !== 'fax') return pharmacy['email'];
  const [fax] = call.list('pharmacyPhones', { pharmacyId: pharmacy.id, type: 'fax' });
  return fax && `fax ${fax['number']}`;
}

/**
 * An order is delivered into the outbox. If that fails, for want of an address or for the reason given, its medications
 * need ordering again.
 */
export function deliver(call: Call, order: Entry, pharmacy: Entry, failure?: string): Entry {
  const { id, orderNumber, fileId } = order;
  const { name, orderingMethod } = pharmacy as Fields;
  const to = addressOf(call, pharmacy);
  const trouble =
    failure ?? (to ? null : `${name} has no ${orderingMethod === 'fax' ? 'fax number' : 'e-mail address'}.`);
  if (!trouble)
    call.create('outbox', { to, subject: `Order ${orderNumber} for ${name}`, text: 'The order is attached.', fileId });
  const needsOrdering = !!trouble;
  for (const item of call.list('medicationOrderItems', {
    medicationOrderId: id,
    status: { $in: ['pending', 'failed'] },
  })) {
    call.patch('medicationOrderItems', item.id, { status: trouble ? 'failed' : 'pending' });
    const changed = { batchId: item['medicationBatchId'], active: true, needsOrdering: !needsOrdering };
    for (const one of call.list('medications', changed)) call.patch('medications', one.id, { needsOrdering });
  }
  const sent = `For trying only: the order to ${to} stays in this server's outbox, and the pharmacy hears nothing of it.`;
  const status = trouble ? 'failed' : 'ordered';
  return call.patch('medicationOrders', id, { status, orderingMethod, statusMessage: trouble ?? sent });
}

function paper(call: Call, pharmacy: Entry, orderNumber: number, medications: Entry[]) {
  const facility = call.get('facilities', call.session.facilityId);
  const lines = medications.flatMap(({ resident, instructions, ...medication }) => [
    `${resident.firstName} ${resident.lastName}`,
    `${nameOf(medication)} ${strengthOf(medication)}`,
    instructions ?? '',
    '',
  ]);
  const head = [facility['displayName'], `To: ${pharmacy['name']}`, call.now().toFormat('DD'), ''];
  const bytes = pdf(`Order ${orderNumber}`, [...head, ...lines]);
  return keepFile(call, bytes, `order-${orderNumber}.pdf`, 'application/pdf').id;
}

/** What is ordered together goes out as one order for each pharmacy. */
export function placeOrders(call: Call, items: Fields[]): Entry[] {
  const medications = list('$medicationOrderItems', items).map(({ medicationId, pharmacyId }) => ({
    ...call.get('medications', medicationId, { $eager: { resident: true } }),
    pharmacyId,
  }));
  return [...Map.groupBy(medications, ({ pharmacyId }) => pharmacyId)].map(([pharmacyId, ordered]) => {
    const pharmacy = call.get('pharmacies', pharmacyId);
    const [last] = call.list('medicationOrders', { $sort: { orderNumber: -1 }, $limit: 1 });
    const orderNumber = (last?.['orderNumber'] ?? 0) + 1;
    const fileId = paper(call, pharmacy, orderNumber, ordered);
    const order = call.create('medicationOrders', { pharmacyId, orderNumber, fileId, status: 'pending' });
    for (const { id: medicationId, batchId: medicationBatchId, residentId } of ordered as Fields[]) {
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
          if (!order['fileId']) throw new BadRequest('Nothing was sent before.');
          deliver(call, order, call.get('pharmacies', order['pharmacyId']));
        },
      },
    },
  },
} satisfies Area;
