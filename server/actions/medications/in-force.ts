import { BadRequest, Conflict } from '@feathersjs/errors';
import { isGivenNow } from '../../../src/core/doses/as-needed-limits.ts';
import type { Obstacle } from '../../../src/core/doses/may-be-given.ts';
import { wasEmpty } from '../../../src/core/doses/packages-at.ts';
import { stopOf } from '../../../src/core/doses/pauses.ts';
import { prescribedAt } from '../../../src/core/doses/prescribed.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { asNeededAt } from '../../../src/core/doses/versions-in-force.ts';
import { howLeft, wasHere } from '../../../src/core/helpers/has-left.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import type { Medication } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { timeOf } from '../../records/outdated.ts';

/** All versions of a prescription: which one applies depends on the moment. */
export const versionsOf = (call: Call, batchId: string) =>
  call.list('medications', { batchId, $eager: { schedules: true } });

/** What a prescription says today, and what is planned. */
export const prescribedNow = (call: Call, batchId: string) => prescribedAt(versionsOf(call, batchId), +call.now());

const stops: Record<Exclude<Obstacle['reason'], 'changed'>, string> = { hold: 'On hold', ended: 'Discontinued' };

/** Refuses a dose of a medication that is on hold or has ended. */
export function refuseStopped(medication: Medication, reason: Obstacle['reason'] | undefined) {
  if (reason && reason !== 'changed') throw new Conflict(`${stops[reason]}: ${medicationName(medication)}.`);
}

/** For doses from before: whoever was refused a moment ago may have entered another time only to give one all the same. */
export const ONLY_IF_TAKEN = "Record it only if it was already taken. Otherwise, don't give it now.";

/** What was given by mistake while its medication was on hold is a fact, and has to be on record. */
export function askIfHeld(call: Call, medication: Medication, givenAt: string) {
  const question = `Was it given all the same, at ${timeOf(call, givenAt)}?`;
  askFirst(call, `${stops.hold}: ${medicationName(medication)}. ${question}`, ONLY_IF_TAKEN);
}

/**
 * Nobody who has left gets another dose or log: it would stay in a record that is closed, also if they only moved to
 * another facility. One from before can still be recorded, with its time.
 */
export function checkPresence(call: Call, residentId: string, moment: string) {
  const resident = call.get('residents', residentId);
  if (!wasHere(resident, moment))
    throw new Conflict(
      `${fullName(resident)} has ${howLeft(resident)}. This can only be recorded for a time before that.`,
    );
}

/** An as-needed dose has no task that would follow its prescription: a form may still show what was changed since. */
export function checkAsNeeded(call: Call, medication: Medication, givenAt: string) {
  checkPresence(call, medication.residentId, givenAt);
  const reason = stopOf(medication, givenAt, { now: givenAt, givenAt });
  if (reason === 'hold' && !isGivenNow(givenAt, Date.now())) askIfHeld(call, medication, givenAt);
  else refuseStopped(medication, reason);
  const inForce = asNeededAt(versionsOf(call, medication.batchId), givenAt);
  if (medication.isPrn && inForce?.id !== medication.id)
    throw new Conflict(`${medicationName(medication)} has changed in the meantime. Choose it again.`);
}

type Taken = readonly { medicationInventoryItemId?: string | null }[];

/**
 * A dose comes from packages of its own medication, and so from nobody else's, and from none that was empty or destroyed
 * by then. What it was taken from before may be empty now.
 */
export function checkPackages(
  call: Call,
  medicationBatchId: string | null,
  amounts: Taken = [],
  { at, before }: { at: string; before: Taken },
) {
  const taken = new Set(before.map((one) => one.medicationInventoryItemId));
  const ids = amounts.flatMap(({ medicationInventoryItemId: id }) => id ?? []);
  for (const item of ids.length ? call.list('medicationInventoryItems', { id: { $in: ids } }) : []) {
    if (item.medicationBatchId !== medicationBatchId)
      throw new BadRequest('This package belongs to another medication.');
    if (wasEmpty(item, at, call.now().zoneName!) && !taken.has(item.id))
      throw new Conflict(`Package #${item.itemNumber} is empty or was destroyed. Choose another one.`);
  }
}
