import { Forbidden } from '@feathersjs/errors';
import type { Fields } from './relations.ts';
import type { Key } from './record-types.ts';

/** Who is at the other end of a connection, and where. Only signing in makes one. */
export interface Session {
  userId: string | null;
  orgId: string | null;
  facilityId: string | null;
  /** The user as a member of this facility: what `createdBy`, `recordedBy` and the like hold. */
  facilityUserId: string | null;
  /** All facilities that the user may switch to. */
  facilityIds: readonly string[];
  rights: ReadonlySet<string>;
  isOwner?: boolean;
  /** Where the user has to be: some roles hold only on the premises. */
  fence?: { point: { latitude: number; longitude: number }; radius: number };
  /** The server as this client knows it, for the addresses of files. */
  address?: string;
  /** The server's own work: no right holds it back, and without a facility it reaches all of them. */
  isServer?: true;
}

export const everywhere: Session = {
  userId: null,
  orgId: null,
  facilityId: null,
  facilityUserId: null,
  facilityIds: [],
  rights: new Set(),
  isServer: true,
};

/** The server at work in one facility; what it makes is signed by `facilityUserId`, if by anyone. */
export const serverIn = (orgId: string, facilityId: string, facilityUserId: string | null = null): Session => ({
  ...everywhere,
  orgId,
  facilityId,
  facilityUserId,
  facilityIds: [facilityId],
});

/** The records that a session can reach at all, as a query. */
export function scope(key: Key, session: Session): Fields {
  if (session.isServer && (!session.facilityId || key === 'users')) return {};
  if (key === 'organizations') return { id: session.orgId };
  if (key === 'facilities') return { id: { $in: session.facilityIds } };
  if (key === 'users') return { id: session.userId };
  if (key === 'notifications' && !session.isServer) return { facilityUserId: session.facilityUserId };
  const { orgId, facilityId } = session;
  const forAll = { $or: [{ orgId: null }, { orgId }] };
  if (key.startsWith('library')) return forAll;
  return wide.test(key) ? { $or: [{ facilityId }, { facilityId: null, ...forAll }] } : { facilityId };
}

/** Some of these belong to the organisation or to the library, and so to every facility. */
const wide = /^(files|document|installedLibrary)/;

/** Whether news of a record are for this session: the same borders as above, for one record that is at hand. */
export function hears(key: Key, record: Fields, session: Session | undefined) {
  if (!session || key === 'organizations' || key === 'users') return false;
  if (key === 'facilities') return session.facilityIds.includes(record.id);
  if (key === 'notifications') return record.facilityUserId === session.facilityUserId;
  const where = record.facilityId ?? record.orgId;
  return where === session.facilityId || where === session.orgId;
}

const secrets: Partial<Record<Key, { fields: readonly string[]; right?: string }>> = {
  residents: { fields: ['ssn'], right: 'resident.residents.viewPrivate' },
  facilityUsers: {
    fields: ['ssn', 'birthDate', 'hireDate', 'licensingId'],
    right: 'facilityUser.facilityUsers.viewPrivate',
  },
  users: { fields: ['password', 'lastFacilityId'] },
};

/** Fields that a session neither sees, nor searches by, nor writes. */
export function hidden(key: Key, session: Session): readonly string[] {
  const secret = secrets[key];
  return !secret || session.isServer || (secret.right && session.rights.has(secret.right)) ? [] : secret.fields;
}

const signatures = `recordedBy performedBy givenBy responseBy completedBy countedBy witnessedBy resolvedBy`.split(' ');

/** Who did something signs for it. To sign for another takes a right of its own, unless the name was there before. */
export function checkSignature({ facilityUserId, rights, isServer }: Session, before: Fields | null, after: Fields) {
  if (isServer || rights.has('facilityUser.general.overrideRecordedBy')) return;
  const changed = signatures.filter((name) => after[name] && after[name] !== before?.[name]);
  if (changed.some((name) => after[name] !== facilityUserId))
    throw new Forbidden('None of your roles lets you record this in the name of another');
}
