import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { BadRequest } from '@feathersjs/errors';
import type { Call } from './call.ts';
import type { Reader } from './reader.ts';
import type { Entry, Fields } from './relations.ts';
import type { Key } from './table.ts';

/** What one type of record does beyond being kept. */
export interface Special {
  /**
   * Runs before a record is written: completes `after` or refuses. No `before`: it is new; no `after`: it goes.
   * `changes` are what the caller asked for.
   */
  rule?: (call: Call, before: Entry | null, after: Entry | null, changes: Fields) => void;
  /** Fields that no two records share: creating the second answers the first. */
  unique?: readonly string[];
  /** Fields that a client sends along with the record, but that are kept elsewhere. */
  body?: Record<string, (call: Call, entry: Entry, value: any) => void>;
  /** `$actions` that follow the create, patch or get. What one of them answers takes the place of the record. */
  actions?: Record<string, (call: Call, entry: Entry, payload: any) => Entry | void>;
  /** `$actions` that do all the work: no plain find, create or patch goes before. */
  instead?: Record<string, (call: Call, payload: any, request: Request) => unknown>;
  modifiers?: Record<string, Modifier>;
  /** Relations that the answer to a write holds, asked for or not. */
  nests?: readonly string[];
  /** What the news of a record hold beside its own fields. */
  news?: Partial<Record<'created' | 'patched', (reader: Reader, entry: Entry) => Fields>>;
  /** Follows a patch that was for many records at once. */
  patchedAll?: (call: Call, entries: Entry[], changes: Fields) => void;
}

export interface Modifier {
  /** Narrows what is found. */
  where?: (...args: any[]) => Fields;
  /** Adds to each record found. */
  add?: (reader: Reader, entry: Entry, ...args: any[]) => Fields;
  /** Answers in place of the find. */
  answer?: (reader: Reader, query: Fields, ...args: any[]) => unknown;
}

/** One call of a client, without what `$actions` ask for. */
export interface Request {
  id: string | null;
  data: any;
  query: Fields;
}

/** A path that keeps no records of its own: it computes its answers. */
export interface Service {
  /** Answers without a session; `call` then reaches everything, so the service itself has to say who may see what. */
  open?: true;
  find?: Answer;
  get?: Answer;
  create?: Answer;
  patch?: Answer;
}
type Answer = (call: Call, request: Request, actions: [name: string, payload: any][]) => unknown;

/** What a file in `actions/` exports as its default. */
export interface Area {
  records?: Partial<Record<Key, Special>>;
  services?: Record<string, Service>;
  /** What time alone brings about, in each facility by itself. `call.now()` is the time there. */
  everyMinute?: (call: Call) => void;
}

const folder = join(import.meta.dirname, '..', 'actions');
/** Filled before the first call: the areas use the records, so the records can't import them. */
export const areas: Area[] = [];

export async function loadAreas() {
  if (areas.length) return;
  const files = readdirSync(folder).filter((name) => name.endsWith('.ts') && !name.endsWith('.test.ts'));
  const modules = await Promise.all(files.sort().map((name) => import(join(folder, name))));
  areas.push(...modules.map((module) => module.default));
}

const byKey = new Map<Key, Special[]>();
/** Asked several times for each record that is written: gathered once. */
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
    if (!modifier) throw new BadRequest(`${key} have no modifier "${name}"`, { key: name });
    return [modifier, [args].flat()];
  });
}
