import { createHash } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { Conflict } from '@feathersjs/errors';
import type { Call } from './call.ts';
import { timeOf } from './outdated.ts';
import type { Key } from './record-types.ts';
import { only, without, type Entry, type Fields } from './relations.ts';

/** A request to write, as its client sent it. */
interface Asked {
  method: string;
  path: string;
  id: string | null;
  data: unknown;
  query: Fields;
  actions: [name: string, payload: any][];
}

/** What the user had seen or confirmed may be newer at the next attempt. They still want the same. */
const knowledge = ['$seen', '$was', '$confirmed', '$openedAt'];

/** When a record was last written. */
const writtenAt = ({ createdAt, updatedAt }: Fields) => updatedAt ?? createdAt;

/**
 * Carries out a write once, however often a client sends it. It sends it again if the response was lost, with the same id
 * of the request, and gets the first result. Its records, of type `key`, are read again, because they may have changed
 * since. If all that a request created are gone, the user wants them anew.
 *
 * With other content, a new record or an action is refused, because the user would believe that their latest changes were
 * saved. A plain change is just the next one.
 */
export function once(
  call: Call,
  { method, path, id, data, query, actions }: Asked,
  carryOut: () => any,
  key?: Key,
  response: Fields = {},
) {
  const requestId: string | undefined = call.options.$requestId;
  if (!requestId) return carryOut();
  const read = (ids: readonly string[], more = {}): Entry[] =>
    key && ids.length ? call.shown.list(key, { ...more, id: { $in: ids } } as object) : [];
  const kind = [method, path, ...actions.map(([name]) => name)].join(' ');
  const content = createHash('sha256')
    .update(JSON.stringify([kind, id, data, without(query, knowledge)]))
    .digest('base64');
  const [saved] = call.list('savedRequests', { requestId, createdBy: call.author });
  if (saved) {
    const records = new Map(read(saved.recordIds, response).map((record) => [record.id, record]));
    const isGone = method === 'create' && saved.recordIds.length > 0 && !records.size;
    const renewed = (one: any) => (records.has(one?.id) ? { ...one, ...records.get(one.id) } : one);
    if (!isGone && saved.content === content)
      return Array.isArray(saved.answer) ? saved.answer.map(renewed) : renewed(saved.answer);
    if (!isGone && saved.kind === kind && (method === 'create' || actions.length)) {
      // a visitor with a link belongs to no facility, and has no time zone
      const time = call.session.facilityId ? ` at ${timeOf(call, saved.createdAt)}` : '';
      const outdated = [...records.values()];
      throw new Conflict(`This was already saved${time}, without your latest changes.`, { outdated });
    }
    // the user knows their own first attempt, even if their form has heard nothing of it
    for (const record of records.values())
      if (writtenAt(record) <= writtenAt(saved)) delete call.options.$seen?.[record.id];
    const known = Object.entries<unknown>(call.options.$was ?? {}).map(([name, was]) => [
      name,
      name in saved.sent && isDeepStrictEqual(was, saved.was[name]) ? saved.sent[name] : was,
    ]);
    call.options.$was &&= Object.fromEntries(known);
  }
  const answer = carryOut();
  const recordIds = read([answer].flat().flatMap((one) => one?.id ?? [])).map(({ id }) => id);
  const was: Fields = query['$was'] ?? {};
  const sent = only(data ?? {}, Object.keys(was));
  const request = { requestId, kind, content, answer, recordIds, was, sent };
  if (saved) call.patch('savedRequests', saved.id, request);
  else call.create('savedRequests', request);
  return answer;
}
