import { isEqual } from '../../core/helpers/is-equal';

type Answers = Readonly<Record<string, unknown>>;
/** Symbols are copied along with the values of a form, and never saved. */
const EARLIER = Symbol('earlier answers');
interface Remembering {
  [EARLIER]?: Readonly<Record<string, Answers>>;
}

/**
 * For `onChange`: another choice empties what doesn't fit it. What was there comes back with the choice that it belonged to:
 * a wrong tap, taken back, costs nothing.
 *
 *     onChange: (now, before) => emptied(before, [before.type, now.type], { activities: [] })
 */
export function emptied<R extends object, Empty extends Partial<R>>(
  before: R,
  choices: readonly [left: unknown, chosen: unknown],
  empty: Empty,
): Empty {
  const keys = Object.keys(empty) as (keyof R & string)[];
  const [left, chosen] = choices.map((choice) => `${keys}: ${choice}`) as [string, string];
  const known = Object.fromEntries(keys.map((key) => [key, before[key]]));
  const earlier = { ...(before as Remembering)[EARLIER], [left]: known };
  return { ...empty, ...earlier[chosen], [EARLIER]: earlier };
}

/**
 * Call it when a colleague has changed the record from `was` to `now`: what they have corrected meanwhile comes back as they
 * have left it.
 */
export function caughtUp(values: Answers & Remembering, was: Answers, now: Answers): Answers {
  const changed = Object.keys(now).filter((key) => !isEqual(was[key], now[key]));
  const earlier = Object.entries(values[EARLIER] ?? {}).flatMap(([choice, known]) => {
    const corrected = changed.filter((key) => key in known && isEqual(known[key], was[key]));
    if (!corrected.length) return [[choice, known]];
    // they may have made another choice, to which the new answers belong
    if (changed.length > corrected.length) return [];
    return [[choice, { ...known, ...Object.fromEntries(corrected.map((key) => [key, now[key]])) }]];
  });
  return { ...values, [EARLIER]: Object.fromEntries(earlier) };
}
