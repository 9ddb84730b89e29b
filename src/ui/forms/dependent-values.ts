import { isField, Items, KeyedField } from './fields';
import { emptyOf, Values } from './values';

/** What a field holds whatever the user says, if anything. */
export function fixedValueOf(field: KeyedField, record: Values) {
  if (field.clearWhenHidden && field.visibleWhen && !field.visibleWhen(record)) return emptyOf(field);
  return field.fixedValue?.(record);
}

/**
 * What follows from a change. It happens together with the change, so that no screen and no request ever sees an
 * amount of 50 % beside a refused meal. Copies keep what Angular notes down in a row to know it again.
 */
export function withDependentValues(items: Items<any>, next: Values, before: Values): Values {
  let now = next;
  const set = (key: string, value: unknown) => {
    if (!Object.is(now[key], value)) now = { ...now, [key]: value };
  };
  const all = items.filter(isField);
  for (const { key, row, onChange } of all) {
    if (row && now[key] !== before[key]) set(key, rowsWithConsequences(row, now[key], before[key]));
    if (onChange && next[key] !== before[key]) now = { ...now, ...onChange(now, before) };
  }
  for (const field of all) {
    if (!field.fixedValue && !field.clearWhenHidden) continue;
    const held = fixedValueOf(field, now);
    if (held !== undefined) set(field.key, held);
    else if (fixedValueOf(field, before) !== undefined) set(field.key, emptyOf(field));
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
