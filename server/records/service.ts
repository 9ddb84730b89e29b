import { BadRequest, Conflict } from '@feathersjs/errors';
import { checkRight, mayView } from '../session/rights.ts';
import type { Session } from '../session/session.ts';
import { everywhere, hidden } from './access.ts';
import { modifiers, special, specials, type Request, type Service } from './areas.ts';
import type { Call } from './call.ts';
import { checkCall, checkIds, checkYears, storedFor, writable } from './client-checks.ts';
import { withOthers } from './merging.ts';
import { checkSeen } from './outdated.ts';
import { list } from './query.ts';
import { forAnswer } from './reader.ts';
import { narrowed, only, without, type Entry, type Fields } from './relations.ts';
import type { Key } from './record-types.ts';
import { once } from './repeated.ts';

/** Request parameters from the transport. */
export interface Params {
  query: Fields;
  /** The client's details about itself and the request. */
  extras?: Fields;
  connection: { session?: Session; headers: Fields };
}
/** Runs a call in one transaction, then sends its events. */
export type Work = <T>(session: Session, options: Fields, work: (call: Call) => T) => T;

/** Query keys that also apply to the response to a write. */
const shape = ['$eager', '$modifyEager', '$select'];
const noConditions = [...forAnswer, '$joinRelation', '$joinEager', '$allowRefs'];
const forRules = [
  ...['$seen', '$was', '$confirmed', '$openedAt'],
  ...['$force', '$relations', '$activateAt', '$scheduleChanges', '$medicationOrderItems'],
];
/** Records of one user each: a patch without an id changes all records of the signed-in user. */
const personal: readonly Key[] = ['notifications', 'acknowledgements'];

/** `[{ updateRoles: {…}, createPhones: {…} }, {}]` → the actions in the order sent */
export const actionsOf = ({ $actions = [] }: Fields): [string, any][] => {
  const actions = list('$actions', $actions).flatMap((one) => Object.entries(one));
  checkIds(actions);
  return actions;
};

const patchOne = (call: Call, key: Key, entry: Entry, changes: Fields) =>
  call.patch(key, entry.id, writable(call, key, withOthers(call, key, entry, changes), entry));

const plain: Record<string, (call: Call, key: Key, request: Request) => any> = {
  find(call, key, { query }) {
    for (const [{ answer }, args] of modifiers(key, query.$modify))
      if (answer) return answer(call.shown, without(query, ['$modify']), ...args);
    return query.$paginate === false ? call.shown.list(key, query) : call.shown.page(key, query);
  },
  get: (call, key, { id, query }) => call.shown.get(key, id, query),
  create(call, key, { data }) {
    const create = (body: Fields, id?: string) => call.create(key, writable(call, key, body), id);
    // by its id, a client recognizes a row that was saved without a response
    return Array.isArray(data) ? data.map((row) => create(row, row.id)) : create(data);
  },
  patch(call, key, { id, data, query }) {
    if (Array.isArray(data)) return data.map((one) => patchOne(call, key, call.get(key, one.id), one));
    const patch = (entry: Entry) => patchOne(call, key, entry, data);
    if (id !== null) return patch(call.shown.get(key, id, query));
    const patched = chosen(call, key, query, data).map(patch);
    for (const { patchedAll } of specials(key)) patchedAll?.(call, patched, data);
    return patched;
  },
  remove(call, key, { id, query }) {
    const remove = (entry: Entry) => without(call.remove(key, entry.id), hidden(key, call.session));
    if (id === null) checkLink(key, query);
    return id === null ? chosen(call, key, query).map(remove) : remove(call.shown.get(key, id, query));
  },
};

/** Without an id, a link between two records is removed only by naming both: with one missing, all its links would go. */
function checkLink(key: Key, query: Fields) {
  for (const { unique = [] } of personal.includes(key) ? [] : specials(key))
    for (const name of unique as string[])
      if (typeof query[name] !== 'string') throw new BadRequest(`Give an id or a ${name}`, { key: name });
}

/** `{ $and: [] }` and `{ $or: [{ … }, {}] }` look like conditions, but every record meets them. */
const selects = (query: Fields): boolean =>
  Object.entries(query).some(([name, value]) =>
    name === '$and' ? list(name, value).some(selects) : name === '$or' ? list(name, value).every(selects) : true,
  );

/** The records that a call without an id affects. Without any condition it is refused, as it would affect all. */
function chosen(call: Call, key: Key, query: Fields, changes?: Fields): Entry[] {
  if (!personal.includes(key)) {
    if (selects(without(query, noConditions))) return call.shown.list(key, query);
    throw new BadRequest(`Give an id or a condition for ${key}`);
  }
  const own = call.shown.list(key, narrowed(query, { facilityUserId: call.session.facilityUserId }));
  // skips unchanged records: most notifications were read long ago
  const isNew = (entry: Entry) => !changes || Object.keys(changes).some((name) => entry[name] !== changes[name]);
  return own.filter(isNew);
}

/**
 * A change that depends on what is in a record tells it, whether by conditions or by what its user claims to have seen or
 * started from. So all of them take the permission to view these records.
 */
function checkConditions(call: Call, key: Key, query: Fields) {
  if (mayView(call.session, key) || personal.includes(key)) return;
  const { $seen = {}, $was = {} } = call.options;
  const conditions = without(query, ['id', '$eager', '$modifyEager', '$select']);
  if ([conditions, $was, ...Object.values<Fields>($seen)].some((fields) => Object.keys(fields).length))
    checkRight(call.session, 'find', key);
}

/** Query for the records in the response to a write. */
function responseTo(key: Key, { query }: Request) {
  const response = only(query, shape);
  for (const { nests = [] } of specials(key))
    for (const name of nests) response.$eager = { [name]: true, ...response['$eager'] };
  return response;
}

function carryOut(call: Call, key: Key, method: string, request: Request, actions: [string, any][]) {
  const isInstead = ([name]: [string, any]) => !!special(key, 'instead', name);
  const following = actions.filter((action) => !isInstead(action));
  const unknown = following.find(([name]) => !special(key, 'actions', name));
  if (unknown) throw new BadRequest(`Unknown action "${unknown[0]}" in ${key}`, { key: unknown[0] });

  let done: any;
  const instead = actions.filter(isInstead);
  for (const [name, payload] of instead) done = special(key, 'instead', name)!(call, payload, request) ?? done;
  if (!instead.length) done = plain[method]!(call, key, request);

  const response = responseTo(key, request);
  const finish = (entry: Entry) => {
    const answers = following.map(([name, payload]) => special(key, 'actions', name)!(call, entry, payload));
    const own = answers.findLast(Boolean);
    // the response has the state after all actions
    return own ?? (method === 'get' ? entry : call.shown.get(key, entry.id, response));
  };
  const isRecord = (one: any): one is Entry => !!one?.id && method !== 'find' && method !== 'remove';
  if (Array.isArray(done)) return done.every(isRecord) ? done.map(finish) : done;
  return isRecord(done) ? finish(done) : done;
}

type Method = 'find' | 'get' | 'create' | 'patch' | 'remove';
type Handler = (method: Method, request: Omit<Request, 'query'>, params: Params) => unknown;

/** The arguments of each method, as the transport hands them over. */
const handlers = (handle: Handler) => {
  const checked: Handler = (method, request, params) => {
    checkIds(request.id, 'id');
    return handle(method, request, params);
  };
  return {
    find: async (params: Params) => checked('find', { id: null, data: null }, params),
    get: async (id: string | null, params: Params) => checked('get', { id, data: null }, params),
    create: async (data: unknown, params: Params) => checked('create', { id: null, data }, params),
    patch: async (id: string | null, data: unknown, params: Params) => checked('patch', { id, data }, params),
    remove: async (id: string | null, params: Params) => checked('remove', { id, data: null }, params),
  };
};

const identified = (answer: any): any =>
  Array.isArray(answer) ? answer.map(identified) : answer?.id ? { id: answer.id } : answer;

/** The service of one type of record. */
export const recordService = (key: Key, work: Work) =>
  handlers((method, request, { query: sent, extras, connection }) => {
    const query = without(sent, [...forRules, '$actions']);
    const sentOptions = only(sent, forRules);
    const $isReading = method === 'find' || method === 'get';
    const options = { ...sentOptions, $deviceId: extras?.deviceId, $requestId: extras?.requestId, $isReading };
    // an option can have work of its own, like an action
    const more = Object.entries(sentOptions).filter(([name]) => special(key, 'instead', name));
    const whole = { ...request, query };
    const actions = [...more, ...actionsOf(sent)];
    checkCall(connection.session!, method, key, request.data, actions);
    // a change tells nothing to who may change records, but not view them: neither its result nor why it is refused
    const isTold = $isReading || method === 'create' || personal.includes(key) || mayView(connection.session!, key);
    const shown = (answer: unknown) => (isTold ? answer : identified(answer));
    const carriedOutOnce = (call: Call) => {
      checkConditions(call, key, query);
      checkYears([request.data, actions, sentOptions['$activateAt']], () => storedFor(call, key, request));
      const carriedOut = () => {
        checkSeen(call, key);
        return shown(carryOut(call, key, method, whole, actions));
      };
      const asked = { ...request, method, path: key, query: sent, actions };
      return $isReading ? carriedOut() : shown(once(call, asked, carriedOut, key, responseTo(key, whole)));
    };
    try {
      return work(connection.session!, options, carriedOutOnce);
    } catch (error) {
      if (isTold || !(error instanceof Conflict)) throw error;
      throw new Conflict("This can't be changed now, and you don't have permission to view why");
    }
  });

/** URL of the server as this client knows it. */
export const serverUrlOf = ({ headers }: Params['connection']) => `http://${headers['host']}`;

/** The service of a path without records. */
export const otherService = (path: string, service: Service, work: Work) =>
  handlers((method, request, { query: sent, extras, connection }) => {
    const answer = method === 'remove' ? undefined : service[method];
    if (!answer) throw new BadRequest(`Unknown method "${method}"`);
    const query = without(sent, ['$actions']);
    const session = service.open ? { ...everywhere, serverUrl: serverUrlOf(connection) } : connection.session!;
    const actions = actionsOf(sent);
    const options = { ...only(sent, ['$seen']), $requestId: extras?.requestId };
    const done = work(session, options, (call) => {
      service.open?.(call, query);
      const carriedOut = () => answer(call, { ...request, query }, actions);
      const isReading = method === 'find' || method === 'get';
      return isReading ? carriedOut() : once(call, { ...request, method, path, query: sent, actions }, carriedOut);
    });
    return typeof done === 'function' ? done() : done;
  });
