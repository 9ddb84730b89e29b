import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { BadRequest } from '@feathersjs/errors';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import '../app-files.ts';
import type { Call } from './call.ts';
import type { Reader } from './reader.ts';
import type { Body, Conditions, Fields } from './query-types.ts';
import type { BodyFields, Key, Records } from './record-types.ts';

/** One of several is enough. */
export type OwnPermission = PermissionId | readonly PermissionId[];

/** Rules and actions of one type of record. */
export interface Special<Type extends Key = any, Entry = Records[Type]> {
  /** Fills empty fields before a record is written. */
  defaults?: Partial<Entry>;
  /**
   * Runs before a record is written: completes `after` or refuses the call. A new record has no `before`. `changes` is
   * the body that was sent.
   */
  rule?: (call: Call, before: Entry | null, after: Entry, changes: Body<Type>) => void;
  /** Runs before a record is removed: removes what depends on it or refuses the call. */
  removal?: (call: Call, entry: Entry) => void;
  /** Fields that together no two records share: creating the second answers the first. */
  unique?: readonly (keyof Entry)[];
  /** Fields that clients can't change once the record exists, besides whose it is. */
  fixed?: readonly (keyof Entry)[];
  /**
   * Fields and `$actions` that take a permission of their own, such as flagging a medication for ordering, or one of
   * several. Who has it needs no other one.
   */
  permissions?: Readonly<Record<string, OwnPermission>>;
  /** Times of what has happened: they can't be in the future. Clients send them only if their user chose one. */
  past?: readonly (keyof Entry)[];
  /**
   * Says who changed a record last and what they did, to a user who wanted to change an older state of it. By default
   * "Dana Ortiz changed this at 8:05 PM."
   */
  lastChange?: (call: Call, entry: Entry) => string;
  /** Two people have changed the same value, such as a dose: refuses the later one, instead of replacing the first. */
  refusesRivals?: true;
  /** Lists that say something only as a whole, such as the amounts of one dose: two people's are never mixed. */
  wholeLists?: readonly string[];
  /** Fields of the body that are stored elsewhere, as `BodyFields` types them. */
  body?: Type extends keyof BodyFields
    ? { [Name in keyof BodyFields[Type]]: (call: Call, entry: Entry, value: BodyFields[Type][Name]) => void }
    : never;
  /** `$actions` that follow a create, patch or get. A record that one of them returns becomes the answer. */
  actions?: Record<string, (call: Call, entry: Entry, payload: any) => { id: string } | void>;
  /** `$actions` that replace the create, patch or find. */
  instead?: Record<string, (call: Call, payload: any, request: Request<Body<Type>>) => unknown>;
  modifiers?: Record<string, Modifier<Type>>;
  /** Relations that every answer to a write nests. */
  nests?: readonly string[];
  /** Adds to the events of a record. */
  news?: Partial<Record<'created' | 'patched', (reader: Reader, entry: Entry) => Fields>>;
  /** Staff to whom a record is addressed: they hear of it without the permission to view all others. */
  addressees?: (reader: Reader, entry: Entry) => readonly string[];
  /** Follows a patch of many records at once. */
  patchedAll?: (call: Call, entries: Entry[], changes: Body<Type>) => void;
}

export interface Modifier<Type extends Key = any> {
  /** Narrows what is found. */
  where?: (...args: any[]) => Conditions<Type>;
  /** Adds to each record found. */
  add?: (reader: Reader, entry: Records[Type], ...args: any[]) => Fields;
  /** Answers in place of the find. */
  answer?: (reader: Reader, query: Fields, ...args: any[]) => unknown;
}

/** One call of a client, without what `$actions` ask for. */
export interface Request<Data = any> {
  id: string | null;
  data: Data;
  query: Fields;
}

/** A path without records of its own. */
export interface Service {
  /**
   * Opens the service to whoever has not signed in. `call` can then access everything, so this function first refuses who
   * may not use it, also if they only send an earlier request again.
   */
  open?: (call: Call, query: Fields) => unknown;
  find?: Answer;
  get?: Answer;
  create?: Answer;
  patch?: Answer;
}
/** Work that takes long, such as drawing a PDF, is returned as a function. It runs after the transaction, and only reads. */
type Answer = (call: Call, request: Request, actions: [name: string, payload: any][]) => unknown;

/** What a file in `actions/` exports by default, or a list of these: its own and those of its folder. */
export interface Area {
  records?: { [Type in Key]?: Special<Type> };
  services?: Record<string, Service>;
  /** Runs in each facility by itself. `call.now()` is the time there. */
  everyMinute?: (call: Call) => void;
  /** Runs in each facility when the server starts and when a new day begins there. */
  everyDay?: (call: Call) => void;
}

/** The last day that `everyDay` ran on, by area and facility, for each running server. */
const days = new WeakMap<Call['database'], Map<string, string>>();

/** Runs the timed work of an area in one facility. */
export function runOnTime(call: Call, area: Area) {
  area.everyMinute?.(call);
  const today = call.now().toISODate()!;
  const done = days.get(call.database) ?? new Map<string, string>();
  const name = `${areas.indexOf(area)} ${call.session.facilityId}`;
  if (done.get(name) === today) return;
  area.everyDay?.(call);
  days.set(call.database, done.set(name, today));
}

const folder = join(import.meta.dirname, '..', 'actions');
/** Filled before the first call. Importing the files here would be circular. */
export const areas: Area[] = [];

export async function loadAreas() {
  if (areas.length) return;
  // an invalid date throws from the start, and not only once a file of the app is in use
  await import('../../src/core/time/luxon.ts');
  const files = readdirSync(folder).filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'));
  const modules = await Promise.all(files.sort().map((name) => import(join(folder, name))));
  areas.push(...modules.flatMap((module) => module.default));
}

const byKey = new Map<Key, Special[]>();
/** Cached, because every write needs it several times. */
export function specials(key: Key): Special[] {
  const found = byKey.get(key) ?? areas.flatMap(({ records }) => records?.[key] ?? []);
  byKey.set(key, found);
  return found;
}

type Named = 'body' | 'actions' | 'instead' | 'modifiers';
export const special = <Kind extends Named>(key: Key, kind: Kind, name: string) =>
  specials(key).find((one) => one[kind] && Object.hasOwn(one[kind], name))?.[kind]?.[name] as
    NonNullable<Special[Kind]>[string] | undefined;

/** `"active"`, `["active"]`, `{ metrics: [start, end] }` → each modifier with its arguments */
export function modifiers(key: Key, $modify: any = []): [Modifier, any[]][] {
  const named = [$modify].flat().flatMap((one) => Object.entries(typeof one === 'string' ? { [one]: [] } : one));
  return named.map(([name, args]) => {
    const modifier = special(key, 'modifiers', name);
    if (!modifier) throw new BadRequest(`Unknown modifier "${name}" in ${key}`, { key: name });
    return [modifier, [args].flat()];
  });
}
