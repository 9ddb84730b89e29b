import { Conflict } from '@feathersjs/errors';
import { isFinished } from '../../../src/core/doses/prescribed.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { isSameStrength, strengthWithUnit } from '../../../src/core/doses/with-units.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import type { PharmacyApiMessage, ProposedChange } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { sentence } from '../../records/outdated.ts';
import { prescribedNow } from '../medications/in-force.ts';

/** The link of a message to each type of record that it can propose. */
export const LINKS = {
  residents: 'residentId',
  medicalProfessionals: 'medicalProfessionalId',
  medications: 'medicationId',
  pharmacies: 'pharmacyId',
} as const;
type Proposable = keyof typeof LINKS;
type Proposal = Pick<ProposedChange, 'recordType' | 'action' | 'changes'>;
type Origin = Pick<PharmacyApiMessage, (typeof LINKS)[Proposable] | 'payload'>;

/** Fields that identify a new record in different messages. Strengths are compared as amounts. */
const IDENTITY: Partial<Record<string, readonly string[]>> = {
  residents: ['firstName', 'lastName', 'birthDate'],
  medicalProfessionals: ['firstName', 'lastName', 'npi'],
  medications: ['genericName', 'brandName', 'displayName', 'rxNormName', 'formId', 'routeId', 'instructions'],
};

/** The same text can come with other spaces and capitals. */
const plain = (value: unknown) => `${value ?? ''}`.trim().replace(/\s+/g, ' ').toLowerCase();
const strengthOf = ({ changes }: Proposal) => strengthWithUnit(changes['strength'], changes['measurementId']);
/** The next course of a medication comes in the same words as the last one, but with another number. */
const isSamePrescription = ({ payload: its }: Origin, { payload: others }: Origin) =>
  !!plain(its['RxNumber']) && plain(its['RxNumber']) === plain(others['RxNumber']);

/** Whether two messages propose the same: a new record, or the same changes of one. */
function isSame([one, its]: [Proposal, Origin], [other, others]: [Proposal, Origin]) {
  const { recordType, action } = one;
  // a prescription belongs to its resident, and a change to its record
  const owner = action === 'update' ? LINKS[recordType as Proposable] : recordType === 'medications' && 'residentId';
  if (owner && (!its[owner] || its[owner] !== others[owner])) return false;
  if (recordType === 'medications' && action === 'create' && !isSamePrescription(its, others)) return false;
  const compared = (action === 'create' && IDENTITY[recordType]) || Object.keys({ ...one.changes, ...other.changes });
  const names = compared.filter((name) => name !== 'strength' && name !== 'measurementId');
  const isSaid = (name: string) => !!plain(one.changes[name]);
  return (
    // two residents can have the same name
    (action === 'update' || (recordType === 'residents' ? names.every(isSaid) : names.some(isSaid))) &&
    names.every((name) => plain(one.changes[name]) === plain(other.changes[name])) &&
    isSameStrength(strengthOf(one), strengthOf(other), null)
  );
}

const nameOf = ({ recordType, changes }: Proposal) =>
  recordType === 'medications' ? medicationName(changes, 'this medication') : fullName(changes) || 'this record';

/** A record that is still pending was only corrected, or linked to something else. */
const done = (status: PharmacyApiMessage['status']) => (status === 'pending' ? 'changed' : status);

/** "Dana Ortiz created Clopidogrel at 8:05 PM." */
export function decisionAbout(call: Call, { updatedBy, updatedAt, status, ...proposal }: ProposedChange) {
  const isAccepted = status === 'accepted';
  const aboutNew = isAccepted ? `created ${nameOf(proposal)}` : `decided not to create ${nameOf(proposal)}`;
  const aboutOthers = `${done(status)} ${proposal.action === 'create' ? 'this package' : 'these changes'}`;
  const isNew = status !== 'pending' && proposal.action === 'create' && proposal.recordType in LINKS;
  return sentence(call, updatedBy, isNew ? aboutNew : aboutOthers, updatedAt);
}

/** "Dana Ortiz rejected CLOPIDOGREL 75 MG TABLET at 8:05 PM." */
export const decisionAboutMessage = (call: Call, { status, payload, updatedBy, updatedAt }: PharmacyApiMessage) =>
  sentence(call, updatedBy, `${done(status)} ${payload['DrugName'] || 'this message'}`, updatedAt);

/**
 * Links the record that a form has saved for a proposal to its message, and to others that propose the same. Somebody may
 * have decided about it while the form was open: then nothing is saved, because it would exist twice.
 */
export const updateProposedChange =
  (recordType: Proposable) =>
  (call: Call, record: { id: string; residentId?: string }, { proposedChangeId }: { proposedChangeId: string }) => {
    const change = call.get('proposedChanges', proposedChangeId, { recordType });
    const { action } = change;
    const message = call.get('pharmacyApiMessages', change.pharmacyApiMessageId);
    if (change.status !== 'pending' || message.status !== 'pending') {
      const decision = change.status !== 'pending' ? decisionAbout(call, change) : decisionAboutMessage(call, message);
      throw new Conflict(`${decision} Your form was not saved. You can close it.`);
    }
    if (recordType === 'medications' && message.residentId !== record.residentId)
      throw new Conflict(
        'This message now belongs to another resident. Your form was not saved. Close it, and check again.',
      );
    const waiting = { recordType, action, status: 'pending', $eager: { pharmacyApiMessage: true } } as const;
    const same = call
      .list('proposedChanges', waiting)
      .filter((one) => one.id !== change.id && isSame([change, message], [one, one.pharmacyApiMessage!]));
    const links = { [LINKS[recordType]]: record.id };
    for (const { id, pharmacyApiMessageId } of [change, ...same]) {
      call.patchAll('proposedChanges', { id, status: 'pending' }, { status: 'accepted', ...links });
      // a message that was accepted or rejected stays as it is
      call.patchAll('pharmacyApiMessages', { id: pharmacyApiMessageId, status: 'pending' }, links);
    }
  };

/** The record as a message can be linked to it today: nobody wants one that has left or ended back by mistake. */
function inUse(call: Call, recordType: string, id: string) {
  if (recordType === 'residents') return call.list('residents', { id, statusId: 'active' })[0];
  if (recordType === 'medicalProfessionals') return call.list('medicalProfessionals', { id, archivedAt: null })[0];
  const [medication] = call.list('medications', { id });
  const prescribed = medication && prescribedNow(call, medication.batchId);
  return prescribed && !isFinished(prescribed) ? prescribed.version : undefined;
}

/** The record that somebody has created before for the same proposal: a pharmacy's system may send a message again. */
export function createdBefore(call: Call, proposal: Proposal, message: Origin): string | undefined {
  const { recordType, action } = proposal;
  if (action !== 'create' || !IDENTITY[recordType]) return undefined;
  const link = LINKS[recordType as Proposable];
  const accepted = { recordType, action, status: 'accepted', $eager: { pharmacyApiMessage: true } } as const;
  return call
    .list('proposedChanges', accepted)
    .filter((one) => isSame([proposal, message], [one, one.pharmacyApiMessage!]))
    .flatMap((one) => (one[link] && inUse(call, recordType, one[link])?.id) || [])[0];
}
