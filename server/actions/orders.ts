import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { medicationName } from '../../src/core/doses/texts.ts';
import { formatDateTime } from '../../src/core/time/formats.ts';
import type { Medication, MedicationOrder, MedicationOrderItem, Pharmacy } from '../../src/data/entities/records.ts';
import { seesOrders } from '../records/access.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { askFirst } from '../records/confirmations.ts';
import { keepFile } from '../records/files.ts';
import { list } from '../records/query.ts';
import type { Records } from '../records/record-types.ts';
import { prescribedNow } from './medications/in-force.ts';
import { paper, prescriptionOf } from './orders/paper.ts';

/** Still to be received. */
export const OPEN: readonly MedicationOrderItem['status'][] = ['pending', 'filled'];

/** Where a pharmacy receives orders. `undefined` if it has no such contact. */
function contactOf(call: Call, pharmacy: Pharmacy): string | undefined {
  if (pharmacy.orderingMethod !== 'fax') return pharmacy.email ?? undefined;
  const [fax] = call.list('pharmacyPhones', { pharmacyId: pharmacy.id, type: 'fax' });
  return fax && `fax ${fax.number}`;
}

/** Puts a medication on the list of what has to be ordered, or takes it off. */
const flag = (call: Call, { medicationBatchId }: { medicationBatchId: string }, needsOrdering: boolean) =>
  call
    .asServer()
    .patchAll(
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

/**
 * What to order of a prescription that is still wanted: the version in force, or the planned one that somebody chose. Of a
 * medication that begins later it is the first one.
 */
function versionToOrder(call: Call, batchId: string, chosenId?: string): Medication | undefined {
  const goesOn = { batchId, active: true, statusId: { $ne: 'dc' }, 'resident.statusId': 'active' } as const;
  if (!call.count('medications', goesOn)) return undefined;
  const prescribed = prescribedNow(call, batchId);
  return prescribed?.planned.find(({ version }) => version.id === chosenId)?.version ?? prescribed?.version;
}

/** Creates one order for each pharmacy, with the medications as they are prescribed now. */
export function order(call: Call, medications: Medication[], createdAt = new Date().toISOString()): MedicationOrder[] {
  return [...Map.groupBy(medications, ({ pharmacyId }) => pharmacyId!)].map(([pharmacyId, ordered]) => {
    const pharmacy = call.get('pharmacies', pharmacyId);
    const [last] = call.list('medicationOrders', { $sort: { orderNumber: -1 }, $limit: 1 });
    const orderNumber = (last?.orderNumber ?? 0) + 1;
    const created = call.create('medicationOrders', { pharmacyId, orderNumber, status: 'pending', createdAt });
    for (const medication of ordered) {
      const { id: medicationId, batchId: medicationBatchId, residentId } = medication;
      const of = { medicationOrderId: created.id, medicationId, medicationBatchId, residentId, pharmacyId };
      const prescription = prescriptionOf(call, medication);
      call.create('medicationOrderItems', { ...of, prescription, status: 'pending', createdAt });
    }
    const bytes = paper(call, created, pharmacy, ordered);
    const fileId = keepFile(call, bytes, `order-${orderNumber}.pdf`, 'application/pdf', seesOrders).id;
    return deliver(call, call.patch('medicationOrders', created.id, { fileId }), pharmacy);
  });
}

/** Leaves out what a colleague has ordered or stopped in the meantime: the answer says what was ordered. */
function placeOrders(call: Call, items: { medicationBatchId: string; medicationId: string }[]) {
  const chosen = new Map(
    list('$medicationOrderItems', items).map((item) => [item.medicationBatchId as string, item.medicationId as string]),
  );
  const medications = [...chosen].flatMap(([batchId, id]) => versionToOrder(call, batchId, id) ?? []);
  return order(
    call.asServer(),
    medications.filter(({ needsOrdering, pharmacyId }) => needsOrdering && pharmacyId),
  );
}

const isOrderedAgain = (call: Call, { id, medicationBatchId, createdAt }: MedicationOrderItem) =>
  call.count('medicationOrderItems', { medicationBatchId, id: { $ne: id }, createdAt: { $gt: createdAt } }) > 0;

/** Whether an item is settled: it came, or it failed or was canceled and nobody needs it any more. */
const isSettled = (call: Call, { status, medicationBatchId }: MedicationOrderItem) =>
  !OPEN.includes(status) &&
  (status === 'received' || !call.count('medications', { batchId: medicationBatchId, needsOrdering: true }));

/** The pharmacy gets the same paper again, so everything on it has to be wanted still, and unchanged. */
function resend(caller: Call, _: true, { id }: { id: string | null }) {
  const call = caller.asServer();
  const sent = call.get('medicationOrders', id);
  if (!sent.fileId) throw new BadRequest('This order has not been sent yet.');
  const items = call.list('medicationOrderItems', { medicationOrderId: sent.id });
  if (items.some((item) => isSettled(call, item) || isOrderedAgain(call, item)))
    throw new Conflict(
      'A part of this order was received, ordered again or is not needed. Order the rest from the list.',
    );
  if (items.some(({ prescription }) => !prescription))
    throw new Conflict('This order is too old to be resent. Cancel it and order again.');
  const wanted = items.map((item) => versionToOrder(call, item.medicationBatchId, item.medicationId));
  if (wanted.some((medication, at) => !medication || prescriptionOf(call, medication) !== items[at]!.prescription))
    throw new Conflict('A prescription has changed since this order. Cancel it and order again.');
  const moved = wanted.find((medication) => medication!.pharmacyId !== sent.pharmacyId);
  if (moved)
    throw new Conflict(`${medicationName(moved)} now comes from another pharmacy. Cancel this order and order again.`);
  return deliver(call, sent, call.get('pharmacies', sent.pharmacyId));
}

/** Whether an item is for a planned change. It doesn't bring what the resident takes until then. */
export function isOrderedAhead(
  call: Call,
  { medicationBatchId, medicationId }: Pick<MedicationOrderItem, 'medicationBatchId' | 'medicationId'>,
) {
  const prescribed = prescribedNow(call, medicationBatchId);
  return !!prescribed?.planned.some(({ version: { id } }) => id === medicationId && id !== prescribed.version.id);
}

/** An ordered item, or a package. */
type Needed = Pick<MedicationOrderItem, 'id' | 'medicationId' | 'medicationBatchId' | 'createdAt'>;

/** Whether another order brings the medication, or has brought it since this item was ordered. */
function isProvided(call: Call, item: Needed) {
  const { id, medicationBatchId, createdAt } = item;
  const comes = { $or: [{ status: { $in: OPEN } }, { receivedAt: { $gt: createdAt } }] };
  const others = call.list('medicationOrderItems', { medicationBatchId, id: { $ne: id }, ...comes });
  return others.some((other) => isOrderedAhead(call, other) === isOrderedAhead(call, item));
}

/** What was not received has to be ordered again, unless the resident gets it anyway. */
function giveBack(call: Call, item: MedicationOrderItem) {
  if (OPEN.includes(item.status) && !isProvided(call, item)) flag(call, item, true);
}

/** Whoever sees a nearly empty package doesn't know that the next one is on its way. */
export function askIfOrdered(call: Call, medication: Medication) {
  const { batchId: medicationBatchId } = medication;
  const open = { medicationBatchId, status: { $in: OPEN }, $sort: { createdAt: -1 } } as const;
  const ordered = call.list('medicationOrderItems', open).find((item) => !isOrderedAhead(call, item));
  if (!ordered) return;
  const day = formatDateTime(call.inZone(ordered.createdAt), 'MMMM d');
  const name = medicationName(medication);
  askFirst(
    call,
    `${name} was ordered on ${day} and has not arrived yet. Order it again?`,
    'If it should have arrived by now, call the pharmacy.',
  );
}

/** A package that was received by mistake is deleted: what was ordered is still to come, or has to be ordered. */
export function takeBackReceipt(caller: Call, item: Records['medicationInventoryItems']) {
  const call = caller.asServer();
  if (item.endedNeed && !isProvided(call, item)) flag(call, item, true);
  const received = { id: item.medicationOrderItemId, status: 'received', $eager: { medicationOrder: true } } as const;
  for (const { id, medicationOrder } of call.list('medicationOrderItems', received)) {
    call.patch('medicationOrderItems', id, { status: 'pending', receivedAt: null });
    if (medicationOrder?.status === 'cancelled') call.patch('medicationOrderItems', id, { status: 'cancelled' });
  }
}

/** An order is done with its last item, and open again if that was received by mistake. */
const settle = (call: Call, id: string) =>
  call.atEnd(`settle order ${id}`, () => {
    const statuses = call.list('medicationOrderItems', { medicationOrderId: id }).map(({ status }) => status);
    if (!statuses.length) return;
    if (statuses.some((status) => status !== 'received' && status !== 'cancelled'))
      return call.asServer().patchAll('medicationOrders', { id, status: 'received' }, { status: 'ordered' });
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
