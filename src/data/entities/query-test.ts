import { Query } from '../server/service';
import { EntityKey } from './entities';
import { ENTITY_SCHEMAS } from './normaliser';
import type { TableEntity } from './records';

export type AnyRecord = TableEntity & Record<string, unknown>;
/** The slices of all types of records. */
export type Slices = Readonly<Record<EntityKey, { entities: Readonly<Partial<Record<string, AnyRecord>>> }>>;

/** `undefined` if only the server knows. */
type Verdict = boolean | undefined;
type Test = (record: AnyRecord) => Verdict;

/** Query keys that are not conditions. */
const shape = ['$eager', '$modifyEager', '$sort', '$select', '$limit', '$skip', '$paginate'];
/** Modifiers that only add fields. */
const additions = ['metrics', 'acknowledgementCount', 'forMarList'];

const isTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d/;
/** Queries can contain the facility's offset, records contain UTC. */
const utc = (value: unknown): any =>
  typeof value === 'string' && isTime.test(value) ? new Date(value).toISOString() : value;

/** As in SQL, a missing value is neither equal nor unequal to another. */
const comparisons: Readonly<Record<string, (value: any, to: any) => boolean>> = {
  $eq: (value, to) => value === to,
  $ne: (value, to) => value !== to && (value !== null || to === null),
  $in: (value, to: readonly unknown[]) => value !== null && to.includes(value),
  $nin: (value, to: readonly unknown[]) => value !== null && !to.includes(value),
  $lt: (value, to) => value !== null && value < to,
  $lte: (value, to) => value !== null && value <= to,
  $gt: (value, to) => value !== null && value > to,
  $gte: (value, to) => value !== null && value >= to,
  $between: (value, [from, until]) => value !== null && value >= from && value <= until,
  $null: (value, to) => (value === null) === to,
};

const every = (tests: readonly Test[]): Test => {
  return (record) => {
    let verdict: Verdict = true;
    for (const test of tests) {
      const one = test(record);
      if (one === false) return false;
      if (one === undefined) verdict = undefined;
    }
    return verdict;
  };
};

/**
 * Tests whether the server would have returned a stored record for this query. The result is only `true` if that is
 * certain. Relations are looked up in the store. To filter a list, use `matchesQuery`, which throws if it doesn't know
 * a part of the query.
 */
export function queryTest(key: EntityKey, query: Query, slices: Slices): Test {
  const valueOf = (path: string) => {
    const steps = path.split(/[.:]/);
    const field = steps.pop()!;
    if (steps[0] === key) steps.shift();
    return (record: AnyRecord | undefined) => {
      let type: EntityKey | null | undefined = key;
      for (const step of steps) {
        const id: unknown = record?.[`${step}Id`];
        type = type && ENTITY_SCHEMAS[type].get(step);
        record = type ? slices[type].entities[String(id)] : undefined;
      }
      return record?.[field];
    };
  };

  const condition = (name: string, to: any): Test => {
    if (shape.includes(name)) return () => true;
    if (name === '$modify') return () => Object.keys(to).every((modifier) => additions.includes(modifier)) || undefined;
    if (name === '$and') return every(to.map(conditions));
    if (name === '$or') {
      const tests: Test[] = to.map(conditions);
      return (record) => tests.some((test) => test(record)) || undefined;
    }
    if (name.startsWith('$')) return () => undefined;
    const value = valueOf(name);
    const operators = to !== null && typeof to === 'object' ? Object.entries(to) : [['$eq', to] as const];
    return every(
      operators.map(([operator, operand]): Test => {
        const holds = comparisons[operator];
        const wanted = Array.isArray(operand) ? operand.map(utc) : utc(operand);
        return (record) => {
          const own = value(record);
          return holds && own !== undefined ? holds(own, wanted) : undefined;
        };
      }),
    );
  };
  const conditions = (all: object): Test => every(Object.entries(all).map(([name, to]) => condition(name, to)));
  return conditions(query);
}
