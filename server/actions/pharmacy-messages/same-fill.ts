import { Conflict } from '@feathersjs/errors';
import { fillOf as contentOf } from '../../../src/core/helpers/deliveries.ts';
import type { MedicationInventoryItem } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { sentence } from '../../records/outdated.ts';
import type { Fields } from '../../records/relations.ts';

const dayOf = (call: Call, moment: unknown) => (moment ? call.inZone(String(moment)).toISODate() : null);

/** The number of a prescription with the day when it was filled. `undefined` without one of them. */
const fillOf = (call: Call, { rxNumber, fillDate }: Fields) => contentOf({ rxNumber, fillDate: dayOf(call, fillDate) });

const isFromMessage = (call: Call, medicationInventoryItemId: string) =>
  call.count('proposedChanges', { medicationInventoryItemId }) > 0;

/** Whoever unpacks a bag doesn't see that the office has accepted the same package. But there may be two of them. */
export function askAboutSameFill(call: Call, { id, medicationBatchId, ...added }: MedicationInventoryItem) {
  const fill = fillOf(call, added);
  if (!fill || isFromMessage(call, id)) return;
  const others = call.list('medicationInventoryItems', { medicationBatchId, id: { $ne: id } });
  const same = others.find((one) => fillOf(call, one) === fill);
  if (!same) return;
  const told = sentence(call, same.createdBy, `added package #${same.itemNumber}`, same.createdAt);
  askFirst(call, `${told} It has the same Rx number and fill date.`);
}

/**
 * Refuses a package that a colleague has entered from its label since the pharmacy has filled it, for an order or without one.
 * Of the same fill, the colleague may already have taken off a refill, or entered what was really in it.
 */
export function checkEntered(call: Call, medicationBatchId: string, sent: Fields, name: string) {
  const fill = fillOf(call, sent);
  if (!fill) return;
  const fillDate: string = sent['fillDate'];
  const entered = call
    .list('medicationInventoryItems', { medicationBatchId, createdAt: { $gte: fillDate } })
    .filter(({ id }) => !isFromMessage(call, id));
  const isSameFill = (one: Fields) => fillOf(call, one) === fill;
  const sameDay = ({ rxNumber, refills, amount }: Fields) => contentOf({ rxNumber, refills, amount, fillDate });
  const isSame = (one: MedicationInventoryItem) =>
    isSameFill(one)
      ? sameDay({ ...one, refills: null }) === sameDay({ ...sent, refills: null })
      : !!one.medicationOrderItemId && sameDay(one) === sameDay(sent);
  const received = entered.find(isSame);
  const told = ({ createdBy, createdAt }: MedicationInventoryItem) =>
    sentence(call, createdBy, `already received ${name}`, createdAt);
  if (received) throw new Conflict(`${told(received)} Reject this message.`);
  const other = entered.find(isSameFill);
  if (other) askFirst(call, `${told(other)} It had the same Rx number and fill date, but another amount.`);
}
