import { BadRequest, Forbidden } from '@feathersjs/errors';
import { yearError } from '../../src/core/time/clock.ts';
import { checkRight } from '../session/rights.ts';
import type { Session } from '../session/session.ts';
import { hidden } from './access.ts';
import { specials, type OwnPermission, type Request } from './areas.ts';
import type { Call } from './call.ts';
import { wordsOf } from './names.ts';
import { listsOf } from './parts.ts';
import { utc } from './query.ts';
import type { Key } from './record-types.ts';
import { isChanged, unstamped, without, type Entry, type Fields } from './relations.ts';

/** An id is a text. As a condition, such as `{ $ne: null }`, it would find the records of others. */
export function checkIds(value: unknown, name = '') {
  if (!value || typeof value !== 'object') return;
  if (/(^id|Id)$/.test(name)) throw new BadRequest(`Invalid ${name}`, { key: name });
  const isIds = /(^ids|Ids)$/.test(name);
  if (isIds && !Array.isArray(value)) throw new BadRequest(`${name} needs a list`, { key: name });
  for (const [inner, one] of Object.entries(value)) checkIds(one, isIds ? 'id' : Array.isArray(value) ? '' : inner);
}

const isTimeOfAnyYear = /^([+-]\d{6}|\d{4})-\d\d-\d\dT/;
const timesIn = (value: unknown): string[] =>
  typeof value === 'string'
    ? isTimeOfAnyYear.test(value)
      ? [value]
      : []
    : Object.values(value && typeof value === 'object' ? value : {}).flatMap(timesIn);

/**
 * Refuses a year such as 27, wherever a time stands in what a client sends: after that day, everything would be deleted or
 * due. Forms send lists as a whole, so what is `stored` already may come along.
 */
export function checkYears(sent: unknown, stored: () => unknown) {
  const wrong = timesIn(sent).filter(yearError);
  if (!wrong.length) return;
  const known = new Set(timesIn(stored()));
  const time = wrong.find((one) => !known.has(String(utc(one))));
  if (time) throw new BadRequest(yearError(time));
}

/** The records that a call changes, with the lists that come in the same body. */
export const storedFor = (call: Call, key: Key, { id, data }: Pick<Request, 'id' | 'data'>) => {
  const $eager = Object.fromEntries(Object.values(listsOf(key)).map((name) => [name, true]));
  const ids = [id, ...[data].flat().map((one) => one?.id)].filter((one) => typeof one === 'string');
  return call.list(key, { id: { $in: ids }, $eager } as object);
};

/** Records that can turn out to be about somebody else. All others stay with their resident or member of staff. */
const reassigned: readonly Key[] = ['prns', 'medicationDestructionItems', 'pharmacyApiMessages'];
const owners = ['residentId', 'facilityUserId'];

/** What a client may write. */
export function writable(call: Call, key: Key, body: Fields, before?: Entry) {
  const fields = without(unstamped(body), hidden(key, call.session));
  const fixed = ['editedBy', 'editedAt', ...specials(key).flatMap((one) => (one.fixed ?? []) as string[])];
  if (!reassigned.includes(key)) fixed.push(...owners);
  const changed =
    before && fixed.find((name) => name in fields && isChanged<Fields>(before, { [name]: utc(fields[name]) }, name));
  if (changed) throw new Forbidden(`The ${changed} of ${wordsOf(key)} can't be changed`, { key: changed });
  const special = permissionsOf(key);
  for (const [name, value] of Object.entries(fields))
    if (isChanged<Fields>(before ?? {}, { [name]: value }, name)) checkOwn(call.session, special[name], name);
  return fields;
}

const permissionsOf = (key: Key): Record<string, OwnPermission> =>
  Object.assign({}, ...specials(key).map(({ permissions }) => permissions));

const hasOne = ({ rights }: Session, permission: OwnPermission) => [permission].flat().some((id) => rights.has(id));

function checkOwn(session: Session, permission: OwnPermission | undefined, name: string) {
  if (permission && !hasOne(session, permission))
    throw new Forbidden("You don't have permission to do this", { key: name });
}

/** Some changes take a permission of their own in place of the one to update. */
export function checkCall(session: Session, method: string, key: Key, data: unknown, actions: [string, any][]) {
  const special = permissionsOf(key);
  for (const [name] of actions) checkOwn(session, special[name], name);
  const names = [...Object.keys(data ?? {}), ...actions.map(([name]) => name)];
  const isSpecial =
    method === 'patch' && names.length > 0 && names.every((name) => special[name] && hasOne(session, special[name]));
  if (!isSpecial) checkRight(session, method, key);
}
