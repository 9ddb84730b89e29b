import { isEqual } from '../../core/helpers/is-equal';
import { identified } from '../../core/helpers/merged';
import { isField, Items, KeyedField, Kind, Dynamic, LayoutItem } from './fields';

/** The values of a form by field. Rows of a list have the same keys in the form. */
export type Values = Record<string, any>;

export const evaluate = <V, R>(told: Dynamic<V, R>, record: R): V =>
  typeof told === 'function' ? (told as (record: R) => V)(record) : told;

export const isVisible = ({ visibleWhen }: KeyedField | LayoutItem, record: Values) =>
  !visibleWhen || !!visibleWhen(record);

const isText: Partial<Record<Kind, true>> = { text: true, textarea: true, email: true, phone: true };
/** Controls of all other kinds hold null instead of an empty text. */
const isKept: Partial<Record<Kind, true>> = { ...isText, readOnly: true, hidden: true };
const holdsMany: Partial<Record<Kind, true>> = { checkboxes: true, multiSelect: true, rows: true };

/** `false` is a value, not an empty one. */
export const isEmpty = (value: unknown) =>
  value == null || (typeof value === 'string' && !value.trim()) || (Array.isArray(value) && !value.length);

export function emptyOf({ kind, defaultValue }: KeyedField) {
  if (holdsMany[kind]) return [];
  if (kind === 'checkbox') return false;
  return isText[kind] && defaultValue !== null ? '' : null;
}

/** The values that the form shows for a record. Defaults fill in what is missing. */
export function valuesOf(items: Items<any>, record: Values): Values {
  return Object.fromEntries(
    items.filter(isField).map((field) => {
      const known = record[field.key] ?? field.defaultValue ?? emptyOf(field);
      const value = known === '' && !isKept[field.kind] ? null : known;
      return [field.key, field.row ? rowsOf(field, value) : value];
    }),
  );
}

/** Rows keep their ids, by which the changes of several people are merged. Single values count by themselves. */
const withId = ({ id }: Values, values: Values): Values => (id ? { ...values, id } : values);
const hasIds = ({ row }: KeyedField) => row!.filter(isField).length > 1;

function rowsOf({ row, fixedRows, minLength = 0 }: KeyedField, list: readonly Values[]) {
  const missing = Array.from({ length: Math.max(minLength - list.length, 0) }, () => ({}));
  // fixed rows are told apart by their places
  return [...(fixedRows ? identified(list) : list), ...missing].map((one) => withId(one, valuesOf(row!, one)));
}

/** Gives ids to new rows, which they keep however often they are sent. */
export const withNewIds = (items: Items<any>, values: Values, newId: () => string): Values =>
  items.filter(isField).reduce((all, field) => {
    const list: readonly Values[] | undefined = field.row && values[field.key];
    const empty = list?.length ? JSON.stringify(valuesOf(field.row!, {})) : '';
    const isNew = (one: Values) => !one['id'] && JSON.stringify(one) !== empty;
    if (!list?.some(isNew) || field.fixedRows || !hasIds(field)) return all;
    return { ...all, [field.key]: list.map((one) => (isNew(one) ? { ...one, id: newId() } : one)) };
  }, values);

/** The stored values of a form's fields, in lists those of their rows. */
export const storedIn = (items: Items<any>, record: Values, keys: readonly string[]): Values =>
  Object.fromEntries(
    items
      .filter(isField)
      .filter(({ key }) => keys.includes(key))
      .map(({ key, row }) => [
        key,
        row && record[key] ? record[key].map((one: Values) => partsIn(row, one)) : record[key],
      ]),
  );
const partsIn = (row: Items<any>, one: Values) =>
  withId(
    one,
    storedIn(
      row,
      one,
      row.filter(isField).map(({ key }) => key),
    ),
  );

/**
 * Whoever enters the stored time again has changed nothing. Fields show neither its seconds nor which of the two hours it was
 * when the clocks were set back. `shown` is the text in the field.
 */
export function withStoredTimes(items: Items<any>, values: Values, stored: Values, shown: (time: string) => string) {
  const same = items
    .filter(isField)
    .filter(({ key, kind }) => kind === 'dateTime' && values[key] && stored[key] && values[key] !== stored[key])
    .filter(({ key }) => shown(values[key]) === shown(stored[key]));
  return same.length ? { ...values, ...Object.fromEntries(same.map(({ key }) => [key, stored[key]])) } : values;
}

/**
 * Empties hidden fields that say so. The form itself keeps their values: whoever has hidden them by a slip, or types the
 * value on which they depend anew, finds them again.
 */
export function withoutHidden(items: Items<any>, values: Values): Values {
  const hidden = items.filter(isField).filter((field) => field.clearWhenHidden && !isVisible(field, values));
  return hidden.length
    ? { ...values, ...Object.fromEntries(hidden.map((field) => [field.key, emptyOf(field)])) }
    : values;
}

/** The values to save, with texts trimmed. If the default of a number or a choice is '', so is its empty value. */
export function cleaned(items: Items<any>, values: Values): Values {
  return Object.fromEntries(
    items.filter(isField).map((field) => {
      const value = values[field.key];
      if (field.row) {
        const clean = (one: Values) => cleaned(field.row!, one);
        return [field.key, value.map((one: Values) => (field.fixedRows ? clean(one) : withId(one, clean(one))))];
      }
      if (value === null && field.defaultValue === '') return [field.key, ''];
      return [field.key, isText[field.kind] && value != null ? value.trim() || emptyOf(field) : value];
    }),
  );
}

/** The fields that differ from the record. An empty field equals `null`. */
export function differences(items: Items<any>, values: Values, record: Values): Values {
  const differs = (field: KeyedField) => {
    const { key, row, kind } = field;
    const stored = row && record[key] ? cleaned([field], valuesOf([field], record))[key] : record[key];
    const isNothing = (value: unknown) => isEmpty(value) || (kind === 'checkbox' && !value);
    return !(isNothing(values[key]) && isNothing(stored)) && !isEqual(values[key], stored);
  };
  return Object.fromEntries(
    items
      .filter(isField)
      .filter(differs)
      .map(({ key }) => [key, values[key]]),
  );
}
