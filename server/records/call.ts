import { randomUUID } from 'node:crypto';
import { BadRequest, Conflict } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import { Tokens } from '../session/tokens.ts';
import { mayKeepAll, type Session } from '../session/session.ts';
import { checkSignature, everywhere } from './access.ts';
import { special, specials } from './areas.ts';
import type { Database } from './database.ts';
import { nameEditor } from './editors.ts';
import { labelOf, singular } from './names.ts';
import { followers, listsOf } from './parts.ts';
import { isTime, list, utc } from './query.ts';
import { missing, Reader } from './reader.ts';
import type { Checked, CheckedBody } from './query-types.ts';
import type { Key, Records } from './record-types.ts';
import {
  fieldsOf,
  isChanged,
  references,
  relation,
  unstamped,
  without,
  type Entry,
  type Fields,
  type Found,
} from './relations.ts';
import { composed, isTimeField } from './table.ts';

/** An event for clients: a change of one record, or what an area announces. */
export interface Event {
  key: Key;
  name: string;
  payload: Fields;
  /** Decides who receives the event: a record or session with `facilityId` and `orgId`. */
  about: Fields;
  /** Staff who receive it without the permission to view such records. */
  addressees?: readonly string[];
}

/** Work for the end of a call. `since` is the moment that it begins with, if there is one. */
type Late = (() => void) & { since?: DateTime | null };

/**
 * One call of a client: reads and writes records with the access of its session. Everything that rules and actions write
 * through it is saved in one transaction and sent to other clients as events.
 */
export class Call extends Reader {
  /**
   * Query options for rules, such as `$force`, and the id of the client's device: `$deviceId`. With `$isReading`, whatever
   * would change a record is refused.
   */
  readonly options: Fields;
  readonly tokens: Tokens;
  private readonly news: Map<string, Event>;
  private readonly last: Map<string, Late>;
  /** Records that are being written. Their parts are written before them, and refer to them already. */
  private readonly begun: Map<string, Entry>;

  constructor(
    database: Database,
    session: Session,
    options: Fields = {},
    news = new Map<string, Event>(),
    last = new Map<string, Late>(),
    begun = new Map<string, Entry>(),
  ) {
    super(database, session);
    this.options = options;
    this.tokens = new Tokens(database);
    this.news = news;
    this.last = last;
    this.begun = begun;
  }

  /** Reads as the user may see it, for responses. Rules can read more than that. */
  get shown() {
    return new Reader(this.database, this.session);
  }

  override sees() {
    return true;
  }

  /** The same call with another session: the server's own, or one in another facility. */
  as(session: Session, news = this.news) {
    return new Call(this.database, session, this.options, news, this.last, this.begun);
  }

  /** The same call with access to what clients can't write. Its user stays the author. */
  asServer() {
    return this.as({ ...this.session, isServer: true });
  }

  /** The same call for what a request to read may write: a report is printed when somebody opens it. */
  evenReading() {
    const options = without(this.options, ['$isReading']);
    return new Call(this.database, this.session, options, this.news, this.last, this.begun);
  }

  /** The same call without events for single records, for changes that are announced together. */
  quietly() {
    return this.as(this.session, new Map());
  }

  /** Runs at the end of the call, when everything else is written. Another one with the same name replaces it. */
  atEnd(name: string, work: Late) {
    this.last.set(name, work);
  }

  /** Plans tasks at the end of the call, from the earliest moment that was asked for. `null` cancels what was asked. */
  planAtEnd(name: string, since: DateTime | null, plan: (since: DateTime) => void) {
    const earlier = since && this.last.get(name)?.since;
    const first = earlier && earlier < since ? earlier : since;
    this.atEnd(
      name,
      Object.assign(() => first && plan(first), { since: first }),
    );
  }

  finish() {
    for (const [name, work] of this.last) {
      this.last.delete(name);
      work();
    }
    for (const event of this.news.values())
      for (const { news, addressees } of specials(event.key)) {
        if (addressees && event.payload['id'])
          event.addressees = addressees(this.as(everywhere), event.payload as Entry);
        const more = news?.[event.name as keyof typeof news]?.(this.as(everywhere), event.payload as Entry);
        if (more) event.payload = { ...event.payload, ...more };
      }
  }

  /** Now, in the facility's time zone. */
  now() {
    return DateTime.now().setZone(this.setting('general.location.timezone').value);
  }

  /** A stored time in the facility's time zone. */
  inZone(time: string) {
    return DateTime.fromISO(time, { zone: this.now().zone });
  }

  /** The signed-in member of staff, as records name their author. The server's own work has none. */
  get author() {
    return this.session.facilityUserId!;
  }

  /** Whether a role of the user allows this. The server's own work needs no permission. */
  may(permission: PermissionId) {
    return !!this.session.isServer || this.session.rights.has(permission);
  }

  get events(): Event[] {
    return [...this.news.values()];
  }

  /** A part of a record can bring the id that its client has given it. */
  create<Type extends Key, const Body extends object>(
    key: Type,
    body: Body & CheckedBody<Type, Body>,
    id?: string,
  ): Records[Type];
  create(key: Key, body: Fields, given?: string): Entry {
    const id = given ? this.free(key, given) : randomUUID();
    const [twin] = specials(key).flatMap(({ unique }) =>
      unique ? this.stored(key, Object.fromEntries(unique.map((name) => [name, body[name as string] ?? null]))) : [],
    );
    if (twin) return twin;
    const { orgId, facilityId, facilityUserId } = this.session;
    const empty = Object.fromEntries([...fieldsOf(key)].map((field) => [field, null]));
    const stamp = { createdAt: new Date().toISOString(), createdBy: facilityUserId };
    return this.write(key, null, { ...empty, id, orgId, facilityId, ...stamp }, body);
  }

  patch<Type extends Key, const Body extends object>(
    key: Type,
    id: string,
    changes: Body & CheckedBody<Type, Body>,
  ): Records[Type];
  patch(key: Key, id: string, changes: Fields): Entry {
    const before = this.own(key, id);
    const stamp = { updatedAt: this.timeAfter(before), updatedBy: this.session.facilityUserId };
    return this.write(key, before, { ...before, ...stamp }, changes);
  }

  /** What a part belongs to, as it will be when both are written. */
  ownerOf<Type extends Key>(key: Type, id: string): Records[Type] | undefined;
  ownerOf(key: Key, id: string): Entry | undefined {
    return this.begun.get(id) ?? this.stored(key, { id })[0];
  }

  /** Changes all records that a query finds. */
  patchAll<Type extends Key, const Query extends object, const Body extends object>(
    key: Type,
    query: Query & Checked<Type, Query>,
    changes: Body & CheckedBody<Type, Body>,
  ): void;
  patchAll(key: Key, query: Fields, changes: Fields) {
    for (const { id } of this.list(key, query)) this.patch(key, id, changes);
  }

  remove<Type extends Key>(key: Type, id: string): Records[Type];
  remove(key: Key, id: string): Entry {
    this.checkChanging();
    const entry = this.own(key, id);
    for (const { removal } of specials(key)) removal?.(this, entry);
    for (const name of [...Object.values(listsOf(key)), ...(followers[key] ?? [])]) this.match(key, entry, name, []);
    this.database.remove(key, id);
    this.note('removed', key, entry);
    return entry;
  }

  /** Removes all records that a query finds. */
  removeAll<Type extends Key, const Query extends object>(key: Type, query: Query & Checked<Type, Query>): void;
  removeAll(key: Key, query: Fields) {
    for (const { id } of this.list(key, query)) this.remove(key, id);
  }

  /** Sends an event that is not about one record, such as `batchUpdate`. A repeated one is sent once, at the end. */
  announce(key: Key, name: string, payload: Fields) {
    const id = `${key} ${name} ${this.session.facilityId}`;
    this.news.delete(id);
    this.news.set(id, { key, name, payload, about: this.session });
  }

  /**
   * Now, but later than any state of the record that clients may have heard of, whatever the clock says: they ignore events
   * that are older than what they have.
   */
  private timeAfter({ id, createdAt, updatedAt }: Entry) {
    const last = Date.parse(updatedAt ?? createdAt);
    return new Date(Math.max(Date.now(), this.news.has(id) ? last : last + 1)).toISOString();
  }

  private own(key: Key, id: string) {
    return (typeof id === 'string' && this.stored(key, { id })[0]) || missing(key);
  }

  /** Whatever a record newly refers to has to exist in its facility, wherever a client has named it. */
  private checkReferences(key: Key, fields: Fields, before: Entry | null) {
    if (this.session.isServer) return;
    for (const [name, to] of references(key)) {
      const id = fields[name];
      if (id !== undefined && id !== null && id !== before?.[name] && !this.begun.has(id)) this.get(to, id);
    }
  }

  /** An action that changes something needs the permission to change, and so can't come with a request to read. */
  private checkChanging() {
    if (this.options.$isReading) throw new BadRequest("A request to read can't change anything");
  }

  private write(key: Key, before: Entry | null, entry: Fields, body: Fields): Entry {
    this.checkChanging();
    this.checkReferences(key, body, before);
    const after = entry as Entry;
    this.begun.set(after.id, after);
    const elsewhere: (() => void)[] = [];
    for (const [name, value] of Object.entries(body)) {
      const extra = special(key, 'body', name);
      const held = listsOf(key)[name];
      if (extra) elsewhere.push(() => extra(this, after, value));
      else if (held) elsewhere.push(() => this.match(key, after, held, list(name, value ?? [])));
      else if (!fieldsOf(key).has(name)) throw new BadRequest(`Unknown field "${name}" in ${key}`, { key: name });
      else if (value && typeof value === 'object' && !composed[name])
        throw new BadRequest(`${labelOf(name)} can't be a list`, { key: name });
      else {
        if (value !== before?.[name] && !mayKeepAll(this.session)) checkTime(name, value);
        after[name] = utc(value);
      }
    }
    for (const { defaults } of specials(key))
      for (const [name, value] of Object.entries(defaults ?? {})) after[name] ??= value;
    for (const { rule } of specials(key)) rule?.(this, before, after, body);
    for (const { past } of specials(key)) checkPast(this, before, after, past);
    checkSignature(this.session, before, after);
    nameEditor(this, key, before, after, body);
    // clients expect the parts of a record to arrive before the record
    for (const write of elsewhere) write();
    this.database.write(key, after);
    this.begun.delete(after.id);
    this.note(before ? 'patched' : 'created', key, after);
    return after;
  }

  /** Saves a list as the records of a relation: creates those without an id, changes others, removes missing ones. */
  private match(key: Key, owner: Entry, name: string, wanted: (Fields | string)[]) {
    const { to, foreign } = relation(key, name) as Found;
    const stored = new Map(this.stored(to, { [foreign]: owner.id }).map((entry) => [entry.id, entry]));
    const link = `${singular(name)}Id`;
    for (const item of wanted) {
      // an id instead of a record means a link to it, which may exist already
      const linked = typeof item === 'string' && [...stored.values()].find((entry) => entry[link] === item);
      const { id, ...rest } = linked || (typeof item === 'string' ? { id: null, [link]: item } : item);
      const changes: Fields = linked ? {} : unstamped(rest);
      const before = stored.get(id);
      stored.delete(id);
      if (!before) this.create(to, { ...changes, [foreign]: owner.id }, id ?? undefined);
      else if (Object.keys(changes).some((name) => isChanged<Fields>(before, { [name]: utc(changes[name]) }, name)))
        this.patch(to, id, changes);
    }
    for (const id of stored.keys()) this.remove(to, id);
  }

  /** Clients give new rows their ids, so that a repeated request creates none twice. They can't take over another's. */
  private free(key: Key, id: unknown) {
    if (typeof id !== 'string' || !isUuid.test(id)) throw new BadRequest('Invalid id', { key: 'id' });
    if (this.database.has(key, id)) throw new Conflict('This id belongs to another record', { key: 'id' });
    return id;
  }

  /** A record that is written twice in one call causes one event, with its final state. */
  private note(name: string, key: Key, entry: Entry) {
    const isNew = this.news.get(entry.id)?.name === 'created';
    this.news.delete(entry.id);
    if (isNew && name === 'removed') return;
    this.news.set(entry.id, { key, name: isNew ? 'created' : name, payload: entry, about: entry });
  }
}

const isUuid = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** "0027-01-01" or "tomorrow" would be compared as a text, and be before or after everything. */
function checkTime(name: string, value: unknown) {
  if (isTimeField(name) && value !== null && value !== undefined && !isTime.test(String(value)))
    throw new BadRequest(`${labelOf(name)} has to be a date and time`, { key: name });
}

/** The clock on the wall may be a little ahead of the server's. */
const TOLERANCE = 60_000;

function checkPast(call: Call, before: Entry | null, after: Entry, past: readonly PropertyKey[] = []) {
  const latest = new Date(Date.now() + TOLERANCE).toISOString();
  const isAhead = (past as string[]).some((name) => after[name] > latest && isChanged(before, after, name));
  if (isAhead && !mayKeepAll(call.session)) throw new BadRequest("Time can't be in the future");
}
