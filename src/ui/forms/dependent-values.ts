import { isField, Items } from './fields';
import { emptyOf, Values } from './values';

/**
 * Applies the consequences of a change together with the change, so that no screen and no request ever has an amount of
 * 50 % for a refused meal. Rows are copied with Angular's tracking keys, by which it recognizes them.
 */
export function withDependentValues(items: Items<any>, next: Values, before: Values): Values {
  let now = next;
  const set = (key: string, value: unknown) => {
    if (!Object.is(now[key], value)) now = { ...now, [key]: value };
  };
  const all = items.filter(isField);
  /** What another field has decided. */
  const told = new Set<string>();
  for (const { key, row, onChange } of all) {
    if (row && now[key] !== before[key]) set(key, rowsWithConsequences(row, now[key], before[key]));
    if (!onChange || next[key] === before[key]) continue;
    const more: Values = onChange(now, before) ?? {};
    for (const name of Object.keys(more)) told.add(name);
    now = { ...now, ...more };
  }
  for (const field of all) {
    // without a value, the field would be gone from the form
    if (now[field.key] === undefined) set(field.key, emptyOf(field));
    const fixed = field.fixedValue?.(now);
    if (fixed !== undefined) set(field.key, fixed);
    else if (!told.has(field.key) && field.fixedValue?.(before) !== undefined) set(field.key, emptyOf(field));
  }
  return now;
}

function rowsWithConsequences(row: Items<any>, next: readonly Values[], before: readonly Values[]) {
  return next.map((one, at) => {
    if (before.includes(one)) return one;
    const earlier = next.length === before.length ? before[at]! : one;
    return withDependentValues(row, one, earlier);
  });
}
