/** Symbols are copied along with the values of a form, and never saved. */
const EARLIER = Symbol('earlier answers');
interface Remembering {
  [EARLIER]?: Readonly<Record<string, object>>;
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
