import { Forbidden } from '@feathersjs/errors';
import { getPermissionGroups, type PermissionId } from '../../src/core/permissions/permissions.ts';
import type { Session } from '../records/access.ts';
import { pathOf, wordsOf } from '../records/names.ts';
import type { Key } from '../records/record-types.ts';

const permissions = getPermissionGroups()
  .flatMap(({ subGroups }) => subGroups)
  .flatMap((subGroup) => subGroup.permissions);
export const allRights: readonly PermissionId[] = permissions.map(({ id }) => id);

/** Any one of these rights is enough for a call: `medication-tasks update`. */
const enough = new Map<string, Set<string>>();
for (const { id, services } of permissions)
  for (const [path, methods] of Object.entries(services))
    for (const method of methods) {
      const call = `${path} ${method}`;
      enough.set(call, (enough.get(call) ?? new Set()).add(id));
    }
// a file is opened by the id that some record has for it; to look through all of them is another matter
enough.set('files find', new Set(['document.documents.view']));

/** No right is needed for these: who asks only reaches what is theirs, or what every page shows. */
const free = ['files get', 'organizations find', 'organizations get', 'acknowledgements patch'];
for (const path of ['users', 'notifications']) free.push(`${path} find`, `${path} get`, `${path} patch`);
/**
 * The app has no switch for these, so no new role would ever hold them. But every page needs names, rooms, lists and
 * settings: whoever works in a facility has them.
 */
const everyones = ['facilityUsers', 'groups'].map((name) => `facilityUser.${name}.view`);
everyones.push(...['facilities', 'settings', 'lists', 'roles'].map((name) => `facility.${name}.view`));

/** What a member of a facility may do there. */
export const rightsOf = (granted: string[], isOwner: boolean): ReadonlySet<string> =>
  new Set(isOwner ? allRights : [...everyones, ...granted]);

/** The methods of a service as permissions name them. */
const named: Record<string, string> = { get: 'find', patch: 'update', remove: 'delete' };

export function checkRight(session: Session, method: string, key: Key) {
  const action = named[method] ?? method;
  const path = pathOf(key);
  if (!free.includes(`${path} ${method}`) && !enough.get(`${path} ${action}`)?.intersection(session.rights).size)
    throw new Forbidden(`None of your roles lets you ${action === 'find' ? 'view' : action} ${wordsOf(key)}`);
}
