import { BadRequest, Forbidden } from '@feathersjs/errors';
import type { Session } from '../session/session.ts';
import { hidden, scope } from './access.ts';
import { sqlOf, type Values } from './database.ts';
import { wordsOf } from './names.ts';
import { fieldsOf, relation, without, type Fields } from './relations.ts';
import type { Key } from './record-types.ts';

const comparisons: Record<string, string> = {
  $eq: '=',
  $ne: '<>',
  $lt: '<',
  $lte: '<=',
  $gt: '>',
  $gte: '>=',
  $regex: 'regexp',
};
export const isTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)$/;

/** Times are kept and compared as texts in UTC; clients send them with the offset of their facility. */
export function utc(value: unknown) {
  if (typeof value !== 'string' || !isTime.test(value)) return value;
  const time = new Date(value);
  if (isNaN(time.getTime())) throw new BadRequest(`Invalid time: ${value}`);
  return time.toISOString();
}

/** A table in the SQL: that of the records asked for, or of a relation joined to them. */
interface Place {
  key: Key;
  alias: string;
}

/** `must` leaves out records without a related one, as `$joinRelation` asks. With `many`, each record has several rows. */
interface Join {
  to: Place;
  on: string;
  must: boolean;
  many: boolean;
}

/**
 * Turns a client's conditions into SQL. Names must be in the table of records, and values are bound, so that clients
 * can't inject SQL.
 */
export class Search {
  readonly values: Values = {};
  private bound = 0;
  private readonly joins = new Map<string, Join>();
  private readonly where: string;
  private readonly root: Place;
  private readonly session: Session;
  private readonly refs: boolean;
  /** Conditions on records that the user may not view would tell what is in them. */
  private readonly sees: (key: Key) => boolean;

  constructor(key: Key, query: Fields, session: Session, sees: (key: Key) => boolean) {
    const { $joinRelation, $joinEager, $allowRefs, ...conditions } = query;
    this.root = { key, alias: key };
    this.session = session;
    this.sees = sees;
    this.refs = !!$allowRefs;
    for (const path of [...paths($joinRelation), ...paths($joinEager)]) this.join(path, this.root, true);
    this.where = `${this.all(scope(key, session), this.root)} and ${this.all(conditions, this.root)}`;
  }

  count() {
    return `select count(${this.joins.size ? `distinct "${this.root.alias}".id` : '*'}) as total ${this.from()}`;
  }

  /** Sorted by age last, so that pages neither repeat nor miss a record. */
  select(sort: Fields = {}, limit?: unknown, skip?: unknown) {
    const order = Object.entries(sort).map(
      ([name, way]) => `(${this.column(name, this.root)}) collate nocase ${Number(way) < 0 ? 'desc' : 'asc'}`,
    );
    order.push(this.column('createdAt', this.root), `"${this.root.alias}".rowid`);
    const once = this.joins.size ? `group by "${this.root.alias}".id ` : '';
    const page = `limit ${whole('$limit', limit, -1)} offset ${whole('$skip', skip, 0)}`;
    return `select "${this.root.alias}".json ${this.from()} ${once}order by ${order.join(', ')} ${page}`;
  }

  private from() {
    const joins = [...this.joins.values()].map(
      ({ to, on, must }) => `${must ? 'join' : 'left join'} "${to.key}" as "${to.alias}" on ${on}`,
    );
    return `from "${this.root.key}" ${joins.join(' ')} where ${this.where}`;
  }

  private all(query: Fields, place: Place): string {
    if (!query || typeof query !== 'object') throw new BadRequest(`Invalid condition: ${query}`);
    const parts = Object.entries(query).map(([name, value]) => this.one(name, value, place));
    return `(${parts.join(' and ') || 'true'})`;
  }

  private one(name: string, value: any, place: Place): string {
    if (name === '$and' || name === '$or') {
      const parts = list(name, value).map((query) => this.all(query, place));
      return name === '$or' ? `(${parts.join(' or ') || 'false'})` : `(${parts.join(' and ') || 'true'})`;
    }
    if (name === '$not') return `not ${this.all(value, place)}`;
    const column = this.column(name, place);
    if (value === null || typeof value !== 'object') return this.compare(column, '$eq', value, place);
    const operators = without(value, ['$options']); // $regex always ignores case
    const parts = Object.entries(operators).map(([operator, to]) => this.compare(column, operator, to, place));
    // without an operator, every record would match
    if (!parts.length) throw new BadRequest(`Missing value for "${name}"`, { key: name });
    return `(${parts.join(' and ')})`;
  }

  private compare(column: string, operator: string, to: any, place: Place): string {
    if (operator === '$null') return `${column} is ${to ? '' : 'not '}null`;
    if (to === null && operator === '$eq') return `${column} is null`;
    if (to === null && operator === '$ne') return `${column} is not null`;
    if (operator === '$between') {
      const [from, until] = list(operator, to);
      return `${column} between ${this.bind(from)} and ${this.bind(until)}`;
    }
    if (operator === '$in' || operator === '$nin') {
      const values = this.bind(JSON.stringify(list(operator, to).map(utc)));
      return `${column} ${operator === '$in' ? 'in' : 'not in'} (select value from json_each(${values}))`;
    }
    if (operator === '$ilike') {
      const pattern = String(to).replace(/[\\_]/g, '\\$&'); // only % stands for anything
      return `${column} like ${this.bind(pattern)} escape '\\'`;
    }
    if (!Object.hasOwn(comparisons, operator))
      throw new BadRequest(`Unknown operator "${operator}"`, { key: operator });
    const other = this.refs && typeof to === 'string' && /^ref\((.+)\)$/.exec(to)?.[1];
    return `${column} ${comparisons[operator]} ${other ? this.column(other, place) : this.bind(to)}`;
  }

  /** Column of `roomId`, `resident.roomId` or `medication:resident.roomId`. `residents.roomId` also works on residents. */
  private column(name: string, place: Place): string {
    const steps = name.split(/[.:]/);
    const field = steps.pop()!;
    if (steps[0] === place.key) steps.shift();
    const { key, alias } = this.join(steps, place, false);
    if (!fieldsOf(key).has(field) || hidden(key, this.session).includes(field))
      throw new BadRequest(`Unknown field "${name}" in ${key}`, { key: name });
    return sqlOf(alias, field);
  }

  /** Joins the relations along a path, each of them once. */
  private join([step, ...rest]: string[], from: Place, must: boolean): Place {
    if (!step) return from;
    const found = relation(from.key, step);
    if (typeof found === 'string') return this.join([...found.split(':'), ...rest], from, must);
    if (!this.sees(found.to)) throw new Forbidden(`You don't have permission to view ${wordsOf(found.to)}`);
    const to = { key: found.to, alias: `${from.alias}:${step}` };
    let join = this.joins.get(to.alias);
    if (!join) {
      // rows of two lists multiply: a search through three of them would stop the server for minutes
      if (found.many && [...this.joins.values()].some(({ many }) => many))
        throw new BadRequest(`Search through one list at a time, without ${wordsOf(step)}`, { key: step });
      this.joins.set(to.alias, (join = { to, on: '', must, many: found.many })); // first, because its conditions may join further tables
      const on = `${this.column(found.foreign, to)} = ${this.column(found.key, from)}`;
      join.on = `${on} and ${this.all(scope(to.key, this.session), to)}`;
    }
    return this.join(rest, to, must);
  }

  private bind(value: any): string {
    if (value !== null && typeof value === 'object') throw new BadRequest(`Invalid value: ${JSON.stringify(value)}`);
    const name = `v${this.bound++}`;
    this.values[name] = typeof value === 'boolean' ? Number(value) : (utc(value) as string);
    return `$${name}`;
  }
}

/** `"resident"`, `{ resident: true }`, `{ medication: { resident: true } }` → the paths to join */
function paths(tree: any): string[][] {
  if (typeof tree === 'string') return [tree.split(/[.:]/)];
  if (!tree || typeof tree !== 'object') return [];
  return Object.entries(tree).flatMap(([name, inner]) => [[name], ...paths(inner).map((path) => [name, ...path])]);
}

export const list = (name: string, value: unknown): any[] => {
  if (!Array.isArray(value)) throw new BadRequest(`${name} needs a list`, { key: name });
  return value;
};

const whole = (name: string, value: unknown, otherwise: number) => {
  if (value === undefined) return otherwise;
  const number = Number(value);
  if (!Number.isInteger(number) || number < 0) throw new BadRequest(`${name} needs a whole number`, { key: name });
  return number;
};
