import { Forbidden } from '@feathersjs/errors';
import type { Fields } from './relations.ts';
import type { Key } from './table.ts';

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
  /** The server's own work: no right and no facility holds it back. */
  unbound?: true;
}

export const everywhere: Session = {
  userId: null,
  orgId: null,
  facilityId: null,
  facilityUserId: null,
  facilityIds: [],
  rights: new Set(),
  unbound: true,
};

/** The records that a session can reach at all, as a query. */
export function scope(key: Key, session: Session): Fields {
  if (session.unbound) return {};
  if (key === 'organizations') return { id: session.orgId };
  if (key === 'facilities') return { id: { $in: session.facilityIds } };
  if (key === 'users') return { id: session.userId };
  if (key === 'notifications') return { facilityUserId: session.facilityUserId };
  if (key.startsWith('library')) return { $or: [{ orgId: null }, { orgId: session.orgId }] };
  return { facilityId: session.facilityId };
}

/** Whether news of a record are for this session: the same borders as above, for one record that is at hand. */
export function hears(key: Key, record: Fields, session: Session | undefined) {
  if (!session || key === 'organizations' || key === 'users') return false;
  if (key === 'facilities') return session.facilityIds.includes(record['id']);
  if (key === 'notifications') return record['facilityUserId'] === session.facilityUserId;
  return record['facilityId'] === session.facilityId;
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
  return !secret || session.unbound || (secret.right && session.rights.has(secret.right)) ? [] : secret.fields;
}

const signatures = ['recordedBy', 'performedBy', 'givenBy', 'responseBy', 'completedBy'];

/** Who did something signs for it. To sign for another takes a right of its own, unless the name was there before. */
export function checkSignature({ facilityUserId, rights, unbound }: Session, before: Fields | null, after: Fields) {
  if (unbound || rights.has('facilityUser.general.overrideRecordedBy')) return;
  const changed = signatures.filter((name) => after[name] && after[name] !== before?.[name]);
  if (changed.some((name) => after[name] !== facilityUserId))
    throw new Forbidden('None of your roles lets you record this in the name of another');
}
