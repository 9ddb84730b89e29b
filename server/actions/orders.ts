import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { medicationStrength } from '../../src/core/doses/texts.ts';
import type { Medication, MedicationOrder, MedicationOrderItem, Pharmacy } from '../../src/data/entities/records.ts';
import { seesOrders } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { keepFile } from '../records/files.ts';
import { pdf } from '../records/pdf.ts';
import { list } from '../records/query.ts';
import { prescribedNow } from './medications/in-force.ts';
import { medicationName } from './medications/names.ts';

/** Still to be received. */
const OPEN: readonly MedicationOrderItem['status'][] = ['pending', 'filled'];

/** Where a pharmacy receives orders. `undefined` if it has no such contact. */
function contactOf(call: Call, pharmacy: Pharmacy): string | undefined {
  if (pharmacy.orderingMethod !== 'fax') return pharmacy.email ?? undefined;
  const [fax] = call.list('pharmacyPhones', { pharmacyId: pharmacy.id, type: 'fax' });
  return fax && `fax ${fax.number}`;
}

/** Puts a medication on the list of what has to be ordered, or takes it off. */
const flag = (call: Call, { medicationBatchId }: MedicationOrderItem, needsOrdering: boolean) =>
  call.patchAll(
    'medications',
    { batchId: medicationBatchId, active: true, statusId: { $ne: 'dc' }, needsOrdering: !needsOrdering },
    { needsOrdering },
  );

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
  for (const item of call.list('medicationOrderItems', { medicationOrderId: id })) {
    call.patch('medicationOrderItems', item.id, { status: trouble ? 'failed' : 'pending' });
    flag(call, item, !!trouble);
  }
  const sent = `Demo server: the order to ${to} was not sent.`;
  const status = trouble ? 'failed' : 'ordered';
  return call.patch('medicationOrders', id, { status, orderingMethod, statusMessage: trouble ?? sent });
}

/** What the pharmacy reads. A planned change stands below its medication: the package may be for then. */
function paper(call: Call, { orderNumber, createdAt }: MedicationOrder, { name }: Pharmacy, ordered: Medication[]) {
  const facility = call.get('facilities', call.session.facilityId);
  const lines = ordered.flatMap(({ id, batchId, residentId, instructions, ...medication }) => {
    const { firstName, lastName } = call.get('residents', residentId);
    const planned = prescribedNow(call, batchId)?.planned.filter(({ version }) => version.id !== id) ?? [];
    return [
      `${firstName} ${lastName}`,
      `${medicationName(medication)} ${medicationStrength(medication)}`,
      instructions ?? '',
      ...planned.flatMap(({ from, version }) => [
        `From ${call.inZone(new Date(from).toISOString()).toFormat('DD')}: ${medicationName(version)} ${medicationStrength(version)}`,
        version.instructions ?? '',
      ]),
      '',
    ];
  });
  const day = call.inZone(createdAt).toFormat('DD');
  return pdf(`Order ${orderNumber}`, [facility.displayName ?? facility.name, `To: ${name}`, day, '', ...lines]);
}

/** The version in force, or of a medication that begins later its first one. `undefined` if it isn't wanted any more. */
function currentVersion(call: Call, batchId: string): Medication | undefined {
  const goesOn = { batchId, active: true, statusId: { $ne: 'dc' }, 'resident.statusId': 'active' } as const;
  if (!call.count('medications', goesOn)) return undefined;
  return prescribedNow(call, batchId)?.version;
}

/** Creates one order for each pharmacy, with the medications as they are prescribed now. */
export function order(call: Call, medications: Medication[], createdAt = new Date().toISOString()): MedicationOrder[] {
  return [...Map.groupBy(medications, ({ pharmacyId }) => pharmacyId!)].map(([pharmacyId, ordered]) => {
    const pharmacy = call.get('pharmacies', pharmacyId);
    const [last] = call.list('medicationOrders', { $sort: { orderNumber: -1 }, $limit: 1 });
    const orderNumber = (last?.orderNumber ?? 0) + 1;
    const created = call.create('medicationOrders', { pharmacyId, orderNumber, status: 'pending', createdAt });
    for (const { id: medicationId, batchId: medicationBatchId, residentId } of ordered) {
      const of = { medicationId, medicationBatchId, residentId, pharmacyId };
      call.create('medicationOrderItems', { ...of, medicationOrderId: created.id, status: 'pending', createdAt });
    }
    const bytes = paper(call, created, pharmacy, ordered);
    const fileId = keepFile(call, bytes, `order-${orderNumber}.pdf`, 'application/pdf', seesOrders).id;
    return deliver(call, call.patch('medicationOrders', created.id, { fileId }), pharmacy);
  });
}

/** Leaves out what a colleague has ordered or stopped in the meantime: the answer says what was ordered. */
function placeOrders(call: Call, items: { medicationBatchId: string }[]) {
  const batchIds = new Set(list('$medicationOrderItems', items).map((item) => item.medicationBatchId as string));
  const medications = [...batchIds].flatMap((batchId) => currentVersion(call, batchId) ?? []);
  return order(
    call.asServer(),
    medications.filter(({ needsOrdering, pharmacyId }) => needsOrdering && pharmacyId),
  );
}

const isOrderedAgain = (call: Call, { id, medicationBatchId, createdAt }: MedicationOrderItem) =>
  call.count('medicationOrderItems', { medicationBatchId, id: { $ne: id }, createdAt: { $gt: createdAt } }) > 0;

/** The pharmacy gets the same paper again, so everything on it has to be wanted still, and unchanged. */
function resend(caller: Call, _: true, { id }: { id: string | null }) {
  const call = caller.asServer();
  const sent = call.get('medicationOrders', id);
  if (!sent.fileId) throw new BadRequest('This order has not been sent yet.');
  const pharmacy = call.get('pharmacies', sent.pharmacyId);
  const items = call.list('medicationOrderItems', { medicationOrderId: sent.id });
  const isDone = items.some((item) => item.status === 'received' || isOrderedAgain(call, item));
  if (isDone) throw new Conflict('A part of this order was received or ordered again. Order the rest from the list.');
  const ordered = items.flatMap(({ medicationBatchId }) => currentVersion(call, medicationBatchId) ?? []);
  const isCurrent = Buffer.from(paper(call, sent, pharmacy, ordered)).equals(call.database.contents(sent.fileId)!);
  if (!isCurrent) throw new Conflict('A prescription has changed since this order. Cancel it and order again.');
  return deliver(call, sent, pharmacy);
}

/** What was not received has to be ordered again, unless that has happened already. */
function giveBack(call: Call, item: MedicationOrderItem) {
  if (OPEN.includes(item.status) && !isOrderedAgain(call, item)) flag(call, item, true);
}

/** An order is done with its last item. */
const settle = (call: Call, id: string) =>
  call.atEnd(`settle order ${id}`, () => {
    const statuses = call.list('medicationOrderItems', { medicationOrderId: id }).map(({ status }) => status);
    if (!statuses.length || statuses.some((status) => status !== 'received' && status !== 'cancelled')) return;
    const status = statuses.includes('received') ? 'received' : 'cancelled';
    call.asServer().patchAll('medicationOrders', { id, status: { $nin: ['cancelled', status] } }, { status });
  });

/** Everything else about an order follows from what was ordered and received. */
function checkCancellation({ session }: Call, before: { status: string } | null, { status }: { status: string }) {
  if (session.isServer) return;
  if (!before) throw new BadRequest('Choose the medications to order.');
  if (status !== before.status && status !== 'cancelled') throw new Forbidden('An order can only be canceled.');
}

export default {
  records: {
    medicationOrders: {
      fixed: ['orderNumber', 'pharmacyId', 'orderingMethod', 'statusMessage', 'fileId'],
      rule(call, before, after) {
        checkCancellation(call, before, after);
        if (after.status !== 'cancelled' || !before || before.status === 'cancelled') return;
        const open = { medicationOrderId: after.id, status: { $in: [...OPEN, 'failed' as const] } };
        call.patchAll('medicationOrderItems', open, { status: 'cancelled' });
      },
      instead: { $medicationOrderItems: placeOrders, resendMedicationOrder: resend },
    },
    medicationOrderItems: {
      fixed: ['medicationOrderId', 'medicationId', 'medicationBatchId', 'pharmacyId', 'receivedAt'],
      rule(call, before, after) {
        checkCancellation(call, before, after);
        if (!before || before.status === after.status) return;
        if (after.status === 'cancelled') giveBack(call, before);
        settle(call, after.medicationOrderId);
      },
      removal(call, item) {
        giveBack(call, item);
        settle(call, item.medicationOrderId);
      },
    },
  },
} satisfies Area;
