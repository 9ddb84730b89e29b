import { isSame } from '../helpers/merged';
import { lookups } from '../lookups/lookups';
import { logDetails } from '../logs/log-types';
import { type Limits, readings } from '../logs/readings';
import type { LogDependencyDose } from '../schemas/dose.schema';
import { holds } from './log-dependency';

type Rule = LogDependencyDose['rules'][number];
type Reading = Readonly<Record<string, unknown>>;

/** What the rules of a dose do that nobody may have meant. Rules are told by their index. */
export interface RuleProblems {
  /** Rules that never apply. Those that no reading can meet have no example. */
  never: readonly number[];
  neverExample?: Overruled;
  /** A "Hold" with conditions, where a rule above it gives. */
  notHeld?: Overruled;
  /** A reading without a rule. */
  uncovered?: Reading;
}
interface Overruled {
  reading: Reading;
  applied: number;
  rule: number;
}

/** Readings that rules can't tell apart: the rules whose conditions they meet, as bits, and one of them. */
interface Alike {
  rules: bigint;
  reading: Reading;
}

/** These are measured in tenths, all others in whole numbers. */
const inTenths: readonly string[] = ['temperature', 'weight'];
/** Rounds examples: 320 is easier to read than 321. */
const ROUND = [10, 1, 0.1];

const bitOf = (index: number) => 1n << BigInt(index);
const lowest = (bits: bigint) => bits & -bits;
const indexOf = (bit: bigint) => bit.toString(2).length - 1;
const indexesIn = (bits: bigint): number[] => (bits ? [indexOf(lowest(bits)), ...indexesIn(bits & (bits - 1n))] : []);
const bitsOf = (rules: readonly Rule[], has: (rule: Rule) => boolean) =>
  rules.reduce((bits, rule, index) => (has(rule) ? bits | bitOf(index) : bits), 0n);

/** One that people know: in the middle, and near the limit where there is only one. */
function exampleIn(from: number, to: number, { min, max }: Limits) {
  const near = (max - min) / 75;
  const low = from === min && to < max ? Math.max(from, to - near) : from;
  const high = to === max && from > min ? Math.min(to, from + near) : to;
  const rounded = ROUND.map((step) => Number((Math.round((low + high) / 2 / step) * step).toFixed(1)));
  return rounded.find((value) => value >= low && value <= high) ?? from;
}

/** Only where a condition begins or ends to hold can another rule apply. */
function numbersToTry(rules: readonly Rule[], field: string, limits: Limits) {
  const scale = inTenths.includes(field) ? 10 : 1;
  const compared = rules.flatMap(({ conditions }) =>
    conditions.flatMap((condition) => (condition.field === field ? Math.floor(Number(condition.value) * scale) : [])),
  );
  const around = [...new Set(compared)].flatMap((value) => [value - 1, value, value + 1, value + 2]);
  const [min, max] = [limits.min * scale, limits.max * scale];
  const accepted = around.filter((value) => value > min && value < max);
  return [...new Set([min, ...accepted, max])].sort((a, b) => a - b).map((value) => value / scale);
}

/** The values of one field that a log accepts, by the rules that they meet. */
function valuesOf({ type, rules }: LogDependencyDose, field: string): Alike[] {
  const { comparisonFields = [], table } = logDetails[type];
  const described = comparisonFields.find((one) => one.field === field);
  const metBy = (value: unknown) =>
    bitsOf(rules, ({ conditions }) =>
      conditions.every((condition) => condition.field !== field || holds(condition, { [field]: value })),
    );
  if (described?.valueType === 'select')
    return lookups[described.options].map(({ id }) => ({ rules: metBy(id), reading: { [field]: id } }));
  const limits = (readings as Record<string, Record<string, Limits>>)[table]![field]!;
  const spans: { rules: bigint; from: number; to: number }[] = [];
  for (const value of numbersToTry(rules, field, limits)) {
    const [met, last] = [metBy(value), spans.at(-1)];
    if (last?.rules === met) last.to = value;
    else spans.push({ rules: met, from: value, to: value });
  }
  return spans.map(({ rules: met, from, to }) => ({ rules: met, reading: { [field]: exampleIn(from, to, limits) } }));
}

/** An example for every set of rules that one reading can meet. Long lists have few of them. */
function allReadings(dose: LogDependencyDose): Alike[] {
  const fields = new Set(dose.rules.flatMap(({ conditions }) => conditions.map(({ field }) => field)));
  let found: Alike[] = [{ rules: bitsOf(dose.rules, () => true), reading: {} }];
  for (const field of fields) {
    const values = valuesOf(dose, field);
    const next = new Map<bigint, Alike>();
    for (const one of found)
      for (const value of values) {
        const rules = one.rules & value.rules;
        if (!next.has(rules)) next.set(rules, { rules, reading: { ...one.reading, ...value.reading } });
      }
    found = [...next.values()];
  }
  return found;
}

/** Checks the rules of a dose that depends on a log, as they apply: the first one that matches counts. */
export function ruleProblems(dose: LogDependencyDose): RuleProblems {
  const { rules } = dose;
  const found = allReadings(dose);
  const applied = found.reduce((bits, one) => bits | lowest(one.rules), 0n);
  const possible = found.reduce((bits, one) => bits | one.rules, 0n);

  /** Where one of these rules would do something else than the one that applies. */
  const overruled = (some: bigint) => {
    const examples = new Map<number, Overruled>();
    let open = some;
    for (const { rules: met, reading } of found) {
      const first = lowest(met);
      for (const rule of indexesIn(met & open & ~first)) {
        if (isSame(rules[rule]!.action, rules[indexOf(first)]!.action)) continue;
        examples.set(rule, { reading, rule, applied: indexOf(first) });
        open &= ~bitOf(rule);
      }
      if (!open) break;
    }
    return [...examples.values()].sort((a, b) => a.rule - b.rule);
  };

  const all = bitsOf(rules, () => true);
  const unused = overruled(all & ~applied);
  const partlyHeld = overruled(
    applied & bitsOf(rules, ({ action, conditions }) => action.type === 'hold' && conditions.length > 0),
  );
  return {
    never: [...indexesIn(all & ~possible), ...unused.map(({ rule }) => rule)].sort((a, b) => a - b),
    neverExample: unused.at(-1),
    notHeld: partlyHeld[0],
    uncovered: found.find((one) => !one.rules)?.reading,
  };
}
