import { Forbidden } from '@feathersjs/errors';
import { isOnPremises } from '../session/geofence.ts';
import { mayFollow, mayView } from '../session/rights.ts';
import type { Session } from '../session/session.ts';
import { isKey, pluralOf, type Fields } from './relations.ts';
import type { Key } from './record-types.ts';
import { table, type Row } from './table.ts';

export const everywhere: Session = {
  userId: null,
  orgId: null,
  facilityId: null,
  facilityUserId: null,
  facilityIds: [],
  rights: new Set(),
  isServer: true,
};

/** The server's own work in one facility. `facilityUserId` becomes the author of new records. */
export const serverIn = (orgId: string, facilityId: string, facilityUserId: string | null = null): Session => ({
  ...everywhere,
  orgId,
  facilityId,
  facilityUserId,
  facilityIds: [facilityId],
});

/** Conditions for the records that a session can access. */
export function scope(key: Key, session: Session): Fields {
  if (session.isServer && (!session.facilityId || key === 'users')) return {};
  if (key === 'organizations') return { id: session.orgId };
  if (key === 'facilities') return { id: { $in: session.facilityIds } };
  if (key === 'users') return { id: session.userId };
  if (key === 'notifications' && !session.isServer) return { facilityUserId: session.facilityUserId };
  const { orgId, facilityId } = session;
  const forAll = { $or: [{ orgId: null }, { orgId }] };
  if (key.startsWith('library')) return forAll;
  if (!wide.test(key)) return { facilityId };
  const here = { $or: [{ facilityId }, { facilityId: null, ...forAll }] };
  const unseen = guarding.filter((right) => !sees(session, right));
  if (key === 'files') return { $and: [here, { $or: [{ neededRight: null }, { neededRight: { $nin: unseen } }] }] };
  if (key !== 'documents' || sees(session, seesIncidents)) return here;
  return { $and: [here, { $or: [{ code: null }, { code: { $ne: INCIDENT_FORM } }] }] };
}

const seesIncidents = 'document.incidentReports.view';
const sees = ({ isServer, rights }: Session, right: string) => isServer || rights.has(right);

/** The state's form for incident reports. Its documents and files need the permission to view these, too. */
export const INCIDENT_FORM = 'LIC 624';
/** The permission that a document's file needs besides. */
export const rightFor = ({ code }: { code: string | null }) => (code === INCIDENT_FORM ? seesIncidents : null);
export const seesOrders = 'medication.orders.view';
const guarding = [seesIncidents, seesOrders];

/** Whether the permissions of a session keep a document or file from it. */
function isUnseen(key: Key, { code, neededRight }: Fields, session: Session) {
  if (key === 'files') return !!neededRight && !sees(session, neededRight);
  return key === 'documents' && code === INCIDENT_FORM && !sees(session, seesIncidents);
}

/** Types whose records can belong to an organization or to the library, and so to several facilities. */
const wide = /^(files|document|installedLibrary)/;

/** A connection: who uses it, and the position that came with its last call. */
interface Listener {
  session?: Session;
  geolocation?: Fields;
}

/** Whether a connection receives the events of a record: its permissions and the rules of `scope`, for one record. */
export function hears(
  key: Key,
  record: Fields,
  { session, geolocation }: Listener,
  addressees: readonly (string | null)[] = [],
) {
  if (!session || key === 'organizations' || key === 'users') return false;
  if (!mayFollow(session, key) && !addressees.includes(session.facilityUserId)) return false;
  if (session.fence && !isOnPremises(session.fence, geolocation)) return false;
  if (isUnseen(key, record, session)) return false;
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
  users: {
    fields: [
      'password',
      'passwordChangedAt',
      'keptSession',
      'endedSessions',
      'wrongPasswords',
      'wrongCurrentPasswords',
      'knownDevices',
      'lastFacilityId',
    ],
  },
  carePlanItemSchedules: { fields: ['seriesId', 'ownUntil'] },
  medications: { fields: ['movedFrom'] },
  medicationInventoryItems: { fields: ['endedNeed', 'hasPrescribedStrength'] },
  medicationOrderItems: { fields: ['prescription'] },
  documents: { fields: ['formFacts', 'formSsn', 'printedFileId', 'reportedAt'] },
  documentParticipants: { fields: ['signatureImage', 'endedWith'] },
};

/** Fields that a session can't read, search or write. */
export function hidden(key: Key, session: Session): readonly string[] {
  const secret = secrets[key];
  return !secret || session.isServer || (secret.right && session.rights.has(secret.right)) ? [] : secret.fields;
}

/** Nobody signs for these: the server sets who wrote and who edited a record, and a supervisor is who leads somebody. */
const unsigned = ['createdBy', 'editedBy', 'changedBy', 'heldBy', 'supervisorId'];
/** Fields that say who did something: every other one that is a `person(…)` in the table of records. */
const signatures = Object.values<Row>(table)
  .flatMap(({ relations }) => Object.values(relations))
  .flatMap((own) => (typeof own !== 'string' && own.to === 'facilityUsers' && !own.many ? [own.key] : []))
  .filter((name, index, all) => !unsigned.includes(name) && all.indexOf(name) === index);

/** What an event may not tell a session: fields that are hidden from it, and nested records that it may not view. */
export function withheld(key: Key, payload: Fields, session: Session) {
  const nested = Object.keys(payload).filter((name) => {
    const to = isKey(name) ? name : pluralOf(name);
    return to && !mayView(session, to);
  });
  return [...hidden(key, session), ...nested];
}

/** Only users with a special permission can record something for someone else, or take over what others recorded. */
export function checkSignature({ facilityUserId, rights, isServer }: Session, before: Fields | null, after: Fields) {
  if (isServer || rights.has('facilityUser.general.overrideRecordedBy')) return;
  const changed = signatures.filter((name) => after[name] && after[name] !== before?.[name]);
  if (changed.some((name) => after[name] !== facilityUserId))
    throw new Forbidden("You don't have permission to record this for someone else");
  // a task that is completed again has a new name
  if (changed.some((name) => before?.[name] && name !== 'completedBy'))
    throw new Forbidden("You don't have permission to change who recorded this");
}
