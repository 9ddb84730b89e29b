import { isDeepStrictEqual } from 'node:util';
import { Conflict } from '@feathersjs/errors';
import { fullName } from '../../src/core/helpers/person-names.ts';
import { mayView } from '../session/rights.ts';
import { specials } from './areas.ts';
import type { Call } from './call.ts';
import type { Key } from './record-types.ts';
import { type Entry, type Fields } from './relations.ts';

/** "8:05 PM", or "8:05 PM on Mar 4, 2027" if that is not today: a phone may have slept for days. */
export function timeOf(call: Call, moment: string) {
  const time = call.inZone(moment);
  return time.toFormat(time.hasSame(call.now(), 'day') ? 'h:mm a' : "h:mm a 'on' MMM d, y");
}

/** "Dana Ortiz gave Lisinopril at 8:05 PM." */
export function sentence(call: Call, who: string | null, did: string, at: string | null) {
  const [member] = call.list('facilityUsers', { id: who });
  const name = fullName(member) || 'Someone';
  return `${name} ${did}${at ? ` at ${timeOf(call, at)}` : ''}.`;
}

/**
 * Refuses a change of records that differ from what its user saw, and says who was faster. `$seen` has the fields that
 * matter, by the id of the record.
 */
export function checkSeen(call: Call, key: Key) {
  const seen: Record<string, Fields> = call.options.$seen ?? {};
  const isSame = (entry: Entry, fields: Fields) =>
    Object.entries(fields).every(([name, value]) => isDeepStrictEqual(entry[name], value));
  const outdated = (call.list(key, { id: { $in: Object.keys(seen) } }) as Entry[]).filter(
    (entry) => !isSame(entry, seen[entry.id]!),
  );
  if (outdated.length) refuseOutdated(call, key, outdated);
}

/** Says who was faster, and returns the records as they are now. */
export function refuseOutdated(call: Call, key: Key, outdated: readonly Entry[]): never {
  const own = specials(key).find(({ lastChange }) => lastChange)?.lastChange;
  const told = outdated.map(
    (entry) => own?.(call, entry) ?? sentence(call, entry.updatedBy, 'changed this', entry.updatedAt),
  );
  throw new Conflict([...new Set(told)].join(' '), mayView(call.session, key) ? { outdated } : {});
}
