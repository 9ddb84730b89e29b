/*
 * Decides what may happen to messages from a pharmacy, to the changes they propose, and to the
 * packages they bring. The rules run when a record is saved: they derive links, settle pending
 * proposals and refuse decisions that come too late. Packages go through the action on messages,
 * which needs the message to be accepted and linked to a medication first. Checks that depend on
 * both the message and its package are put off with call.atEnd, because the two are saved one
 * after the other.
 */
import { BadRequest, Conflict } from '@feathersjs/errors';
import { isEndedAt } from '../../src/core/doses/pauses.ts';
import { isStrength, strengthToPackage } from '../../src/core/doses/package-strength.ts';
import { isFinished, prescribedAt } from '../../src/core/doses/prescribed.ts';
import type { Measurement } from '../../src/core/doses/reading.ts';
import { medicationName } from '../../src/core/doses/texts.ts';
import { isSameStrength, sentStrengthUnit, strengthWithUnit } from '../../src/core/doses/with-units.ts';
import { deliveryOf, isFileOnly } from '../../src/core/helpers/deliveries.ts';
import { howLeft } from '../../src/core/helpers/has-left.ts';
import { fullName } from '../../src/core/helpers/person-names.ts';
import type { PharmacyApiMessage } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { askFirst } from '../records/confirmations.ts';
import { refuseOutdated } from '../records/outdated.ts';
import { fieldsOf, isChanged, only, unstamped, type Fields } from '../records/relations.ts';
import { prescribedNow, versionsOf } from './medications/in-force.ts';
import { checkPayload } from './medications/pharmacy-payload.ts';
import {
  createdBefore,
  decisionAbout,
  decisionAboutMessage,
  LINKS,
  updateProposedChange,
} from './pharmacy-messages/proposals.ts';
import { askAboutSameFill, checkEntered } from './pharmacy-messages/same-fill.ts';
import { askAboutStrength, askIfUnlike } from './pharmacy-messages/unlike-prescription.ts';

interface Accepted {
  acceptedItems: { proposedChangeId: string; medicationInventoryItem: Fields }[];
}

/**
 * Only touches proposals that are still pending, so whatever must survive has to be accepted
 * before this runs. Without `more`, it takes new records and updates alike.
 */
const reject = (call: Call, pharmacyApiMessageId: string, recordType: string, more: { action?: 'update' } = {}) =>
  call.patchAll(
    'proposedChanges',
    { pharmacyApiMessageId, recordType, status: 'pending', ...more },
    { status: 'rejected', rejectionReason: 'Kept original values' },
  );

/** Whoever links a message to a record has decided about what the pharmacy proposed for it. */
function settleProposals(call: Call, before: PharmacyApiMessage, after: PharmacyApiMessage) {
  // Unlinking settles nothing, as the new link must have a value. With medicationId going from
  // null to m1, the pending medication proposals of the message are rejected. updateProposedChange
  // marks its own proposal as accepted before it links the message, so that one is spared.
  for (const [recordType, link] of Object.entries(LINKS))
    if (after[link] && before[link] !== after[link]) reject(call, after.id, recordType);
  // changes of a medication that is not this resident's
  if (before.residentId !== after.residentId) reject(call, after.id, 'medications', { action: 'update' });
}

/** The prescription that a colleague has created for the same proposal, once the message has the same resident. */
function findCreated(call: Call, message: PharmacyApiMessage) {
  const { id: pharmacyApiMessageId } = message;
  const proposals = call.list('proposedChanges', {
    pharmacyApiMessageId,
    recordType: 'medications',
    status: 'pending',
  });
  // The first proposal with a match wins. Null instead of undefined clears the link of the message
  // when there is none.
  return proposals.map((one) => createdBefore(call, one, message)).find(Boolean) ?? null;
}

/** The unit of the package's strength: the prescription may have another one. */
function writtenIn(call: Call, { id: pharmacyApiMessageId, medicationId }: PharmacyApiMessage, item: Fields) {
  const proposed = call.list('proposedChanges', { pharmacyApiMessageId, recordType: 'medications' });
  // Proposals of any status count here: linking the message to a medication settles the pending
  // ones, but their unit still says how the strength was written.
  const written = proposed.findLast(({ changes }) => changes['measurementId'])?.changes['measurementId'];
  const prescribed = call.get('medications', medicationId).measurementId;
  return (written as Measurement) ?? sentStrengthUnit(item['amountMeasurementId'], prescribed);
}

/**
 * A package that doesn't say its strength keeps that of today's prescription, whatever is prescribed later. It only follows when
 * a mistake is corrected there.
 */
function strengthOf(call: Call, message: PharmacyApiMessage, item: Fields, sent: Fields) {
  const versions = versionsOf(call, message.medicationBatchId!);
  const prescribed = strengthToPackage(versions, item['fillDate'], +call.now());
  const own = isStrength(item['strength']) && strengthWithUnit(item['strength'], writtenIn(call, message, item));
  // Only undefined is refused. A null from strengthToPackage passes, and the entered value is then
  // stored as it is, even when it is empty.
  if (!own && prescribed === undefined)
    throw new BadRequest('The strength of this medication changes. Enter the one on the package.');
  const strength = own || (prescribed ?? item['strength']);
  // A strength counts as the package's own if the pharmacy sent one, or if the entered one differs
  // from the prescription. Say the message has none and 75 mg is prescribed: entering 75 mg still
  // follows the prescription, while entering 50 mg makes it the package's own.
  const isOwn = !prescribed || isStrength(sent['strength']) || !isSameStrength(strength, prescribed, null);
  // the message may be linked to an earlier version
  return isOwn
    ? { strength }
    : { strength, hasPrescribedStrength: true, medicationId: prescribedAt(versions, +call.now())!.version.id };
}

const refuse = (reason: string): never => {
  throw new Conflict(reason);
};

/** A package goes to somebody who lives here and still takes it, and only once, however often the pharmacy reports it. */
function checkDelivery(call: Call, { id, residentId, medicationBatchId, payload }: PharmacyApiMessage, sent: Fields) {
  // The first check that fails ends the request, so refusals come before any question that
  // somebody would have to confirm.
  if (isFileOnly(payload)) refuse('Nothing was delivered: the pharmacy only has this prescription on file.');
  const resident = call.get('residents', residentId);
  if (resident.statusId !== 'active') refuse(`${fullName(resident)} has ${howLeft(resident)}. Nothing was added.`);
  // Needs a message that is linked to a medication. The action makes sure of that before it calls
  // this.
  const prescribed = prescribedNow(call, medicationBatchId!)!;
  const medication = prescribed.version;
  const name = medicationName(medication, 'This medication');
  if (isEndedAt(medication, +call.now())) refuse(`${name} is discontinued. Nothing was added.`);
  // Unlike a discontinued medication, a prescription that has run out can still get a package,
  // once somebody has confirmed it.
  if (isFinished(prescribed))
    askFirst(call, `The prescription of ${name} has ended. No dose will be due from this package.`);
  const delivery = deliveryOf(sent, payload);
  const accepted = {
    residentId,
    status: 'accepted',
    id: { $ne: id },
    $eager: { proposedChanges: true },
  } as const;
  // Looks through all accepted messages of the resident, whatever medication they are linked to. A
  // proposal counts only if it has a package: earlier versions of a proposal are accepted along
  // with the newest one, but brought none.
  const twin = call
    .list('pharmacyApiMessages', accepted)
    .flatMap(({ proposedChanges, payload }) => proposedChanges.map((change) => ({ change, payload })))
    .find(
      ({ change, payload }) => change.medicationInventoryItemId && deliveryOf(change.changes, payload) === delivery,
    );
  if (twin) refuse(`The pharmacy has sent this twice. ${decisionAbout(call, twin.change)} Reject this one.`);
  checkEntered(call, medicationBatchId!, sent, name);
}

/** A message that is accepted without its package would be gone from the list, and the package missing. */
function checkPackage(call: Call, { id: pharmacyApiMessageId }: PharmacyApiMessage) {
  const added = { pharmacyApiMessageId, medicationInventoryItemId: { $ne: null } };
  if (!call.count('proposedChanges', added)) throw new BadRequest('Accept the package along with its message.');
}

export default {
  records: {
    pharmacyApiMessages: {
      defaults: { status: 'pending' },
      fixed: ['type', 'payload'],
      lastChange: decisionAboutMessage,
      // The order matters: the medication is settled first, its batch is derived from it, and the
      // checks then see the final links.
      rule(call, before, after, changes) {
        if (!before) checkPayload(after.payload);
        const isMoved = !!before && before.residentId !== after.residentId;
        // A medication chosen in the same save is kept. Otherwise the old one belongs to the
        // previous resident, so it is replaced by one already created for the new resident, or by
        // null.
        if (isMoved && before.medicationId === after.medicationId)
          after.medicationId = after.residentId && findCreated(call, after);
        // A list, since the message may have no medication: the result is then undefined and the
        // batch becomes null.
        const [medication] = call.list('medications', { id: after.medicationId });
        after.medicationBatchId = medication?.batchId ?? null;
        if (!before) return;
        // Sending a status counts as a decision even if it is the same as before.
        const isDecided = 'status' in changes || isChanged(before, after, 'residentId', 'medicationId');
        if (before.status !== 'pending' && isDecided) refuseOutdated(call, 'pharmacyApiMessages', [before]);
        settleProposals(call, before, after);
        // This also stops a message without a medication, because undefined equals neither a
        // resident's id nor null.
        if (after.status === 'accepted' && medication?.residentId !== after.residentId)
          throw new BadRequest('This medication belongs to another resident.');
        // The package can only be accepted after its message, so looking for it right now would
        // always fail.
        if (after.status === 'accepted' && before.status !== 'accepted')
          call.atEnd(`package of message ${after.id}`, () => checkPackage(call, after));
      },
      actions: {
        acceptProposedInventoryItems(call, message, { acceptedItems }: Accepted) {
          const { id, medicationId, medicationBatchId } = message;
          for (const { proposedChangeId, medicationInventoryItem } of acceptedItems) {
            const change = call.get('proposedChanges', proposedChangeId, { recordType: 'medicationInventoryItems' });
            if (change.pharmacyApiMessageId !== id) continue; // of another message, accepted at the same time
            if (message.status !== 'accepted' || !medicationId || !medicationBatchId)
              throw new BadRequest('Accept the message along with its items.');
            if (change.status !== 'pending') throw new Conflict(decisionAbout(call, change));
            // The batch that the form was showing. If it had b1 and the message is now linked to
            // b2, the package would go to the wrong medication. A form that sends no batch skips
            // this comparison.
            const seen = medicationInventoryItem.medicationBatchId ?? medicationBatchId;
            if (seen !== medicationBatchId)
              throw new Conflict('The medication of this message has changed in the meantime. Check it again.');
            // Written as a negation so that text which isn't a number fails too: NaN > 0 is false,
            // but so is NaN <= 0.
            if (!(Number(medicationInventoryItem.amount) > 0)) throw new BadRequest('Enter an amount above 0.');
            if (!medicationInventoryItem.amountTypeId) throw new BadRequest('Choose an amount type.');
            // Gets what the pharmacy sent, not what was entered, so that editing the form doesn't
            // make a repeated delivery look new.
            checkDelivery(call, message, change.changes);
            // the body also has fields of the medication
            const fields = only(unstamped(medicationInventoryItem), [...fieldsOf('medicationInventoryItems')]);
            const strength = strengthOf(call, message, fields, change.changes);
            askIfUnlike(call, message, strength);
            // The strength comes last because it may bring its own medicationId, that of the
            // version prescribed today. All of these override what the body says.
            const of = { medicationId, medicationBatchId, isCurrent: false, ...strength };
            const item = call.create('medicationInventoryItems', { ...fields, ...of });
            call.patch('proposedChanges', proposedChangeId, {
              status: 'accepted',
              medicationInventoryItemId: item.id,
            });
            // Has to follow the patch above, or the proposal just accepted would still be pending
            // and be rejected as well.
            reject(call, id, 'medicationInventoryItems'); // a message brings one package
          }
        },
      },
    },
    proposedChanges: {
      defaults: { status: 'pending' },
      fixed: ['pharmacyApiMessageId', 'recordType', 'action', 'changes'],
      lastChange: decisionAbout,
      rule(call, before, after) {
        const { pharmacyApiMessageId, recordType, createdAt, status, rejectionReason } = after;
        if (before) {
          if (before.status !== 'pending' && isChanged(before, after, 'status', 'modifiedChanges'))
            refuseOutdated(call, 'proposedChanges', [before]);
          // the newest one of its kind replaces those before it
          const earlier = {
            pharmacyApiMessageId,
            recordType,
            status: 'pending',
            createdAt: { $lt: createdAt },
          } as const;
          // Earlier proposals get the same decision, later ones stay open. With proposals from
          // 8:00, 9:00 and 10:00, accepting the second also accepts the first and leaves the third
          // pending.
          if (before.status !== status) call.patchAll('proposedChanges', earlier, { status, rejectionReason });
          return;
        }
        const message = call.get('pharmacyApiMessages', pharmacyApiMessageId);
        const link = LINKS[recordType as keyof typeof LINKS];
        // Packages have no entry in LINKS, but createdBefore finds nothing for them either, so an
        // undefined link is never used below.
        const known = message.status === 'pending' && status === 'pending' && createdBefore(call, after, message);
        if (known) {
          after.status = 'accepted';
          // Copies the patched message back, so that the loop below also gives this proposal the
          // new link.
          Object.assign(message, call.patch('pharmacyApiMessages', message.id, { [link]: known }));
        }
        for (const name of Object.values(LINKS)) after[name] ??= message[name];
      },
    },
    medicationInventoryItems: {
      rule(call, before, after) {
        // by then, a message that has brought it is linked to it
        if (before) return;
        // Applies to every new package. It waits because the action creates the package first and
        // links the proposal to it afterwards.
        call.atEnd(`same fill as package ${after.id}`, () => askAboutSameFill(call, after));
        call.atEnd(`strength of package ${after.id}`, () => askAboutStrength(call, after));
      },
    },
    medicalProfessionals: { actions: { updateProposedChange: updateProposedChange('medicalProfessionals') } },
    residents: { actions: { updateProposedChange: updateProposedChange('residents') } },
    medications: { actions: { updateProposedChange: updateProposedChange('medications') } },
  },
} satisfies Area;
