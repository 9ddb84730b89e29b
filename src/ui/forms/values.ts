import { isEqual } from '../../core/helpers/is-equal';
import { isField, Items, KeyedField, Kind, Dynamic } from './fields';

/** The values of a form by field. Rows of a list have the same keys in the form. */
export type Values = Record<string, any>;

export const evaluate = <V, R>(told: Dynamic<V, R>, record: R): V =>
  typeof told === 'function' ? (told as (record: R) => V)(record) : told;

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

function rowsOf({ row, minLength = 0 }: KeyedField, list: readonly Values[]) {
  const missing = Array.from({ length: Math.max(minLength - list.length, 0) }, () => ({}));
  return [...list, ...missing].map((one) => valuesOf(row!, one));
}

/** The values to save, with texts trimmed. If the default of a number or a choice is '', so is its empty value. */
export function cleaned(items: Items<any>, values: Values): Values {
  return Object.fromEntries(
    items.filter(isField).map((field) => {
      const value = values[field.key];
      if (field.row) return [field.key, value.map((one: Values) => cleaned(field.row!, one))];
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
