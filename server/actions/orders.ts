import { BadRequest } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { pdf } from '../records/pdf.ts';
import { list } from '../records/query.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { nameOf } from './medications/names.ts';

/** Where a pharmacy takes orders, or nothing when that was never entered. */
function addressOf(call: Call, pharmacy: Entry): string | undefined {
  if (pharmacy['orderingMethod'] !== 'fax') return pharmacy['email'];
  const [fax] = call.list('pharmacyPhones', { pharmacyId: pharmacy.id, type: 'fax' });
  return fax && `fax ${fax['number']}`;
}

/** An order is delivered into the outbox. Medications whose order could not be delivered need ordering again. */
function deliver(call: Call, order: Entry, pharmacy: Entry) {
  const { id, orderNumber, fileId } = order;
  const to = addressOf(call, pharmacy);
  const subject = `Order ${orderNumber} for ${pharmacy['name']}`;
  if (to) call.create('outbox', { to, subject, text: 'The order is attached.', fileId });
  const items = call.list('medicationOrderItems', { medicationOrderId: id, status: { $in: ['pending', 'failed'] } });
  for (const item of items) {
    call.patch('medicationOrderItems', item.id, { status: to ? 'pending' : 'failed' });
    for (const medication of call.list('medications', { batchId: item['medicationBatchId'], active: true }))
      if (medication['needsOrdering'] !== !to) call.patch('medications', medication.id, { needsOrdering: !to });
  }
  const missing = pharmacy['orderingMethod'] === 'fax' ? 'fax number' : 'e-mail address';
  call.patch('medicationOrders', id, {
    status: to ? 'ordered' : 'failed',
    statusMessage: to
      ? `For trying only: the order to ${to} stays in this server's outbox, and the pharmacy hears nothing of it.`
      : `${pharmacy['name']} has no ${missing}.`,
  });
}

function paper(call: Call, pharmacy: Entry, orderNumber: number, medications: Entry[]) {
  const facility = call.get('facilities', call.session.facilityId);
  const lines = medications.flatMap((medication) => {
    const { resident, strength, measurementId, instructions } = medication as Fields;
    return [`${resident.firstName} ${resident.lastName}`, `${nameOf(medication)} ${strength ?? ''} ${measurementId ?? ''}`, `${instructions ?? ''}`, ''];
  });
  const head = [facility['displayName'], `To: ${pharmacy['name']}`, call.now().toFormat('DD'), ''];
  return keepFile(call, pdf(`Order ${orderNumber}`, [...head, ...lines]), `order-${orderNumber}.pdf`, 'application/pdf').id;
}

export default {
  records: {
    medicationOrders: {
      instead: {
        /** What is ordered together goes out as one order for each pharmacy. */
        $medicationOrderItems(call, items: Fields[]) {
          const medications = list('$medicationOrderItems', items).map(({ medicationId, pharmacyId }) => ({
            ...call.get('medications', medicationId, { $eager: { resident: true } }),
            pharmacyId,
          }));
          return [...Map.groupBy(medications, ({ pharmacyId }) => pharmacyId)].map(([pharmacyId, ordered]) => {
            const pharmacy = call.get('pharmacies', pharmacyId);
            const [last] = call.list('medicationOrders', { $sort: { orderNumber: -1 }, $limit: 1 });
            const orderNumber = (last?.['orderNumber'] ?? 0) + 1;
            const order = call.create('medicationOrders', {
              ...{ pharmacyId, orderNumber, orderingMethod: pharmacy['orderingMethod'] },
              fileId: paper(call, pharmacy, orderNumber, ordered),
            });
            for (const { id: medicationId, batchId: medicationBatchId, residentId } of ordered as Fields[]) {
              const of = { medicationId, medicationBatchId, residentId, pharmacyId };
              call.create('medicationOrderItems', { ...of, medicationOrderId: order.id, status: 'pending' });
            }
            deliver(call, order, pharmacy);
            return order;
          });
        },
      },
      actions: {
        resendMedicationOrder(call, order) {
          if (!order['fileId']) throw new BadRequest('Nothing was sent before.');
          deliver(call, order, call.get('pharmacies', order['pharmacyId']));
        },
      },
    },
    medicationOrderItems: {
      rule(_, __, after) {
        if (after) after['status'] ??= 'pending';
      },
    },
  },
} satisfies Area;
