import { isSameName } from '../../../src/core/helpers/person-names.ts';
import type { Call } from '../../records/call.ts';
import { isChanged } from '../../records/relations.ts';

export interface Identity {
  firstName: string;
  lastName: string;
  email: string;
}
interface Contact {
  firstName: string;
  lastName: string | null;
  email: string | null;
}

const addressIn = ({ email }: Pick<Contact, 'email'>) => (email ?? '').trim().toLowerCase();

const peopleWith = (call: Call, identity: Contact) =>
  call.list('facilityUsers', { email: addressIn(identity) }).filter((one) => isSameName(one, identity));

/** Couples, and doctors of one practice, share an email address. */
export const personWith = (call: Call, identity: Identity) => peopleWith(call, identity)[0];

/** A contact who signs has a record of their own, with the same name and address. It gets the corrected ones. */
export function correctSigner(call: Call, before: Contact, contact: Contact) {
  if (!addressIn(before)) return;
  const signer = peopleWith(call, before).find(({ userTypeId }) => userTypeId === 'documentParticipant');
  if (!signer) return;
  const { firstName } = contact;
  const identity = { firstName, lastName: contact.lastName || signer.lastName, email: addressIn(contact) };
  const known = identity.email ? peopleWith(call, identity).find(({ id }) => id !== signer.id) : undefined;
  const server = call.asServer();
  for (const { id, documentId, role } of call.list('documentParticipants', {
    facilityUserId: signer.id,
    signedAt: null,
  })) {
    const facilityUserId = known?.id ?? signer.id;
    // invited again with the right address
    if (known && call.count('documentParticipants', { documentId, role, facilityUserId }))
      server.remove('documentParticipants', id);
    else
      server.patch('documentParticipants', id, { facilityUserId, signerIdentity: { ...identity, schemaVersion: 1 } });
  }
  call.patch('facilityUsers', signer.id, known ? { email: null } : { ...identity, email: identity.email || null });
}

/** Somebody with another first name and another address is another person, who isn't asked to sign in their place. */
export function followContact(call: Call, before: Contact | null, after: Contact) {
  if (!before || !isChanged(before, after, 'firstName', 'lastName', 'email')) return;
  const isOther = before.firstName !== after.firstName && addressIn(before) !== addressIn(after);
  correctSigner(call, before, isOther ? { ...before, email: null } : after);
}

/** A deleted contact opens no documents any more, unless the same person is also a contact of somebody else. */
export function forgetContact(call: Call, contact: Contact & { id: string }) {
  const server = call.asServer();
  const others = (['residentContacts', 'medicalProfessionals'] as const).flatMap((key) =>
    server.list(key, { id: { $ne: contact.id } }),
  );
  const isSame = (other: Contact) => addressIn(other) === addressIn(contact) && isSameName(other, contact);
  if (!others.some(isSame)) correctSigner(server, contact, { ...contact, email: null });
}
