import { BadRequest, NotFound } from '@feathersjs/errors';
import { hidden } from './access.ts';
import { modifiers } from './areas.ts';
import type { Database } from './database.ts';
import { mayView } from '../session/rights.ts';
import type { Session } from '../session/session.ts';
import { singular, wordsOf } from './names.ts';
import { Search } from './query.ts';
import type { Checked, Found } from './query-types.ts';
import type { Key } from './record-types.ts';
import { fieldsOf, narrowed, only, relation, without, type Entry, type Fields } from './relations.ts';

/** Relations to nest, by name. `$where` has the conditions of `$modifyEager`. */
type Tree = { [relation: string]: Tree } & { $modify?: any; $where?: Fields };

/** Query keys that shape the response and are no conditions. */
export const forAnswer = '$eager $modifyEager $select $sort $limit $skip $paginate $modify'.split(' ');
/** Page size without `$limit`. The app relies on at least this many. */
const usualPage = 100;

/** Reads records as the user of one session may see them. */
export class Reader {
  readonly database: Database;
  readonly session: Session;

  constructor(database: Database, session: Session) {
    this.database = database;
    this.session = session;
  }

  /** Whether nested records and conditions may be of this type. */
  sees(key: Key) {
    return mayView(this.session, key);
  }

  /** Of two relations in one step, both have to be visible: an empty list would say that there is none. */
  private seesRelation(key: Key, name: string): boolean {
    const found = relation(key, name);
    if (typeof found !== 'string') return this.sees(found.to);
    const [link, target] = found.split(':') as [string, string];
    const through = relation(key, link);
    return typeof through !== 'string' && this.sees(through.to) && this.seesRelation(through.to, target);
  }

  page(key: Key, query: Fields) {
    const limit = Number(query.$limit ?? usualPage);
    const skip = Number(query.$skip ?? 0);
    const data: Entry[] = limit ? this.list(key, { ...query, $limit: limit }) : [];
    return { total: this.count(key, query), limit, skip, data };
  }

  count<Type extends Key, const Query extends object>(key: Type, query?: Query & Checked<Type, Query>): number;
  count(key: Key, query: Fields = {}): number {
    const search = this.search(key, query);
    return this.database.read(search.count(), search.values)[0]!.total;
  }

  /** Refuses the call if there is no such record for this session. */
  get<Type extends Key, const Query extends object>(
    key: Type,
    id: string | null,
    query?: Query & Checked<Type, Query>,
  ): Found<Type, Query>;
  get(key: Key, id: string | null, query: Fields = {}): Entry {
    if (id !== null && typeof id !== 'string') missing(key); // a condition would find any record
    const [entry] = this.list(key, narrowed(query, { id }));
    return (entry as Entry | undefined) ?? missing(key);
  }

  /** Value of a facility setting. Its form depends on the code. */
  setting(code: string) {
    return this.list('facilitySettings', { code })[0]?.jsonValue;
  }

  list<Type extends Key, const Query extends object>(
    key: Type,
    query?: Query & Checked<Type, Query>,
  ): Found<Type, Query>[];
  list(key: Key, query: Fields = {}): Entry[] {
    const secret = hidden(key, this.session);
    const entries = this.stored(key, query).map((entry) => without(entry, secret));
    const tree = nesting(query);
    checkCircles(key, tree);
    this.nest(key, entries, tree);
    for (const [{ add }, args] of modifiers(key, query.$modify))
      if (add) for (const entry of entries) Object.assign(entry, add(this, entry, ...args));
    return query.$select ? this.select(key, entries, query.$select, tree) : entries;
  }

  /** Records with all fields, also those hidden from the session, to write them back. */
  protected stored(key: Key, query: Fields): Entry[] {
    const search = this.search(key, query);
    const sql = search.select(query.$sort, query.$limit, query.$skip);
    return this.database.read(sql, search.values).map(({ json }) => JSON.parse(json));
  }

  private search(key: Key, query: Fields) {
    const narrower = modifiers(key, query.$modify).map(([{ where }, args]) => where?.(...args) ?? {});
    return new Search(key, narrowed(without(query, forAnswer), ...narrower), this.session, (to) => this.sees(to));
  }

  /** One search for each relation, however many records it is for. What the user may not view is left out. */
  private nest(key: Key, entries: Entry[], tree: Tree) {
    for (const [name, inner] of Object.entries(tree)) {
      if (name.startsWith('$') || !this.seesRelation(key, name)) continue;
      const found = relation(key, name);
      if (typeof found === 'string') {
        const [link, target] = found.split(':') as [string, string];
        const linked = entries.map(({ id }): Entry => ({ id }));
        this.nest(key, linked, { [link]: { [target]: inner } });
        linked.forEach((entry, index) => {
          const others = (entry[link] ?? []).map((through: Fields) => through[target]).filter(Boolean);
          entries[index]![name] = [...new Set(others)];
        });
        continue;
      }
      const ids = [...new Set(entries.map((entry) => entry[found.key] ?? null))];
      const others: Entry[] = this.list(found.to, {
        $and: [{ [found.foreign]: { $in: ids } }, inner.$where ?? {}],
        $modify: inner.$modify,
        $eager: inner,
      });
      const groups = Map.groupBy(others, (other) => other[found.foreign]);
      for (const entry of entries) {
        const own = groups.get(entry[found.key]) ?? [];
        entry[name] = found.many ? own : (own.at(-1) ?? null);
      }
    }
  }

  /** Keeps the id, nested records and their keys as well. */
  private select(key: Key, entries: Entry[], names: string[], tree: Tree) {
    const chosen = names.map((name) => name.replace(`${key}.`, ''));
    const unknown = chosen.find((name) => !fieldsOf(key).has(name));
    if (unknown) throw new BadRequest(`Unknown field "${unknown}" in ${key}`, { key: unknown });
    const nested = Object.keys(tree).filter((name) => !name.startsWith('$'));
    const links = nested
      .map((name) => relation(key, name))
      .flatMap((found) => (typeof found === 'string' ? [] : found.key));
    const kept = ['id', ...chosen, ...nested, ...links];
    return entries.map((entry) => only(entry, kept) as Entry);
  }
}

export function missing(key: Key): never {
  const name = key.endsWith('Phones') ? 'phone number' : wordsOf(singular(key));
  throw new NotFound(`This ${name} was deleted in the meantime, or it belongs to another facility.`);
}

/**
 * A resident's tasks, each with its resident and all their tasks: such lists multiply until the server has no memory left.
 * `lists` are the types of the lists around these records.
 */
function checkCircles(key: Key, tree: Tree, lists: readonly Key[] = []) {
  for (const [name, inner] of Object.entries(tree)) {
    if (name.startsWith('$')) continue;
    const found = relation(key, name);
    if (typeof found === 'string') {
      const [link, target] = found.split(':') as [string, string];
      checkCircles(key, { [link]: { [target]: inner } }, lists);
      continue;
    }
    if (found.many && lists.includes(found.to))
      throw new BadRequest(`${wordsOf(name)} can't be nested in themselves`, { key: name });
    checkCircles(found.to, inner, found.many ? [...lists, found.to] : lists);
  }
}

/** Relations to nest, from the three query keys that can name them. */
function nesting({ $eager, $joinEager, $modifyEager = {} }: Fields): Tree {
  const tree: Tree = { ...branch($joinEager), ...branch($eager) };
  for (const [path, conditions] of Object.entries<any>($modifyEager)) {
    // "items:counts" has conditions for the counts, "items:counts.quantity" the value of one of their fields
    const [relations = '', field] = path.split('.');
    const into = (at: Tree | undefined, name: string) => (at && Object.hasOwn(at, name) ? at[name] : undefined);
    const node = relations.split(':').reduce(into, tree);
    if (node) node.$where = { ...node.$where, ...(field ? { [field]: conditions } : conditions) };
  }
  return tree;
}

/** `"file"`, `{ file: true }` or the JSON text of that → a tree */
function branch(tree: any): Tree {
  if (typeof tree === 'string') return branch(tree.startsWith('{') ? JSON.parse(tree) : { [tree]: true });
  if (!tree || typeof tree !== 'object') return {};
  return Object.fromEntries(
    Object.entries(tree).map(([name, inner]) => [name, name.startsWith('$') ? inner : branch(inner)]),
  ) as Tree;
}
