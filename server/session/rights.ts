import { Forbidden } from '@feathersjs/errors';
import { getPermissionGroups, type PermissionId } from '../../src/core/permissions/permissions.ts';
import { pathOf, wordsOf } from '../records/names.ts';
import type { Key } from '../records/record-types.ts';
import { ownWrites, type Write } from './own-writes.ts';
import type { Session } from './session.ts';

const permissions = getPermissionGroups()
  .flatMap(({ subGroups }) => subGroups)
  .flatMap((subGroup) => subGroup.permissions);
export const allRights: readonly PermissionId[] = permissions.map(({ id }) => id);

/** Permissions by call, such as `medication-tasks update`. One of them is enough. */
const enough = new Map<string, Set<string>>();
for (const { id, services } of permissions)
  for (const [path, methods] of Object.entries(services))
    for (const method of methods) {
      const call = `${path} ${method}`;
      enough.set(call, (enough.get(call) ?? new Set()).add(id));
    }

/**
 * Calls without a permission: they only return the user's own records or what every page shows. A file opens with its id,
 * which comes with the record that it belongs to: nobody can list files, or hear of new ones.
 */
const free = ['files get', 'organizations find', 'organizations get', 'acknowledgements patch'];
for (const path of ['users', 'notifications']) free.push(`${path} find`, `${path} get`, `${path} patch`);
/**
 * Permissions of all staff. Roles can't grant them in the app, but every page needs names, rooms, lists and settings.
 */
const everyones = ['facilityUsers', 'groups'].map((name) => `facilityUser.${name}.view`);
everyones.push(...['facilities', 'settings', 'lists', 'roles'].map((name) => `facility.${name}.view`));

/** All permissions within a facility. Those of the operator open every other one: only the operator grants them. */
export const ownersRights = allRights.filter((right) => !right.startsWith('verimo.'));

/** Permissions of a member in a facility. */
export const rightsOf = (granted: string[], isOwner: boolean): ReadonlySet<string> =>
  new Set([...(isOwner ? ownersRights : everyones), ...granted]);

/** Methods with another name in permissions. */
const named: Record<string, string> = { get: 'find', patch: 'update', remove: 'delete' };

/** Whether a session may see records of this type that are nested in others. Single files open for everyone. */
export const mayView = (session: Session, key: Key) => session.isServer || isAllowed(session, 'get', key);

/** Whether a session may follow all records of this type. */
export const mayFollow = (session: Session, key: Key) => session.isServer || isAllowed(session, 'find', key);

function isAllowed(session: Session, method: string, key: Key) {
  const path = pathOf(key);
  const action = named[method] ?? method;
  return free.includes(`${path} ${method}`) || !!enough.get(`${path} ${action}`)?.intersection(session.rights).size;
}

export function checkRight(session: Session, method: string, key: Key) {
  const action = named[method] ?? method;
  if (!session.isServer && action !== 'find' && ownWrites(key)?.includes(action as Write) === false)
    throw new Forbidden(`You can't ${action} ${wordsOf(key)} by themselves`);
  if (isAllowed(session, method, key)) return;
  throw new Forbidden(`You don't have permission to ${action === 'find' ? 'view' : action} ${wordsOf(key)}`);
}
