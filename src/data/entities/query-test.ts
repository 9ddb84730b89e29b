import { Query } from '../server/service';
import { EntityKey } from './entities';
import { singular } from './names';
import { ENTITY_SCHEMAS } from './normaliser';
import type { TableEntity } from './records';

export type AnyRecord = TableEntity & Record<string, unknown>;
/** The slices of all types of records. */
export type Slices = Readonly<Record<EntityKey, { entities: Readonly<Partial<Record<string, AnyRecord>>> }>>;

/** `undefined` if only the server knows. */
type Verdict = boolean | undefined;
type Test = (record: AnyRecord) => Verdict;

/** Query keys that are not conditions. Those on joined records already need these to exist. */
const shape = [
  '$eager',
  '$modifyEager',
  '$joinRelation',
  '$allowRefs',
  '$sort',
  '$select',
  '$limit',
  '$skip',
  '$paginate',
];
/** A field of the same record in place of a value: "ref(scheduledFor)". */
const reference = /^ref\((\w+)\)$/;
/** What modifiers select. Those without a condition only add fields. */
const modifiers: Readonly<Partial<Record<string, Query>>> = {
  metrics: {},
  acknowledgementCount: {},
  forMarList: {},
  active: { isActive: true },
  notEmpty: { emptyOn: null },
  notEmptyOrCurrent: { $or: [{ emptyOn: null }, { isCurrent: true }] },
};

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
  /** The related records of a record, as far as they are in the store. */
  const related = (owner: EntityKey, name: string, type: EntityKey) => {
    const { entities } = slices[type];
    const partsOf = new Map<unknown, AnyRecord[]>();
    const groupParts = () => {
      for (const part of Object.values(entities)) {
        const ownerId = part![`${singular(owner)}Id`];
        const others = partsOf.get(ownerId);
        if (others) others.push(part!);
        else partsOf.set(ownerId, [part!]);
      }
    };
    return (record: AnyRecord): readonly AnyRecord[] => {
      const id = record[`${name}Id`];
      if (id !== undefined) return entities[String(id)] ? [entities[String(id)]!] : [];
      if (!partsOf.size) groupParts();
      return partsOf.get(record.id) ?? [];
    };
  };

  /** Follows relations as in `medication:resident.statusId`. */
  const follow = (steps: readonly string[]) => {
    let type: EntityKey | null | undefined = key;
    const ways = steps.map((step) => {
      const owner = type;
      type = owner && ENTITY_SCHEMAS[owner].get(step);
      return owner && type ? related(owner, step, type) : () => [];
    });
    return (record: AnyRecord) => ways.reduce<readonly AnyRecord[]>((records, way) => records.flatMap(way), [record]);
  };

  const condition = (name: string, to: any): Test => {
    if (shape.includes(name)) return () => true;
    if (name === '$modify') {
      const names: readonly string[] = typeof to === 'string' ? [to] : Array.isArray(to) ? to : Object.keys(to);
      return every(names.map((modifier) => (modifiers[modifier] ? conditions(modifiers[modifier]) : () => undefined)));
    }
    if (name === '$and') return every(to.map(conditions));
    if (name === '$or') {
      const tests: Test[] = to.map(conditions);
      return (record) => tests.some((test) => test(record)) || undefined;
    }
    if (name.startsWith('$')) return () => undefined;
    const steps = name.split(/[.:]/);
    const field = steps.pop()!;
    if (steps[0] === key) steps.shift();
    const recordsOf = follow(steps);
    const operators = to !== null && typeof to === 'object' ? Object.entries(to) : [['$eq', to] as const];
    return every(
      operators.map(([operator, operand]): Test => {
        const holds = comparisons[operator];
        const wanted = Array.isArray(operand) ? operand.map(utc) : utc(operand);
        const [, other] = reference.exec(String(operand)) ?? [];
        return (record) => {
          const value = other ? record[other] : wanted;
          const isMet: Test = ({ [field]: own }) =>
            holds && own !== undefined && value !== undefined ? holds(own, value) : undefined;
          return steps.length ? recordsOf(record).some(isMet) || undefined : isMet(record);
        };
      }),
    );
  };
  const conditions = (all: object): Test => every(Object.entries(all).map(([name, to]) => condition(name, to)));
  return conditions(query);
}
