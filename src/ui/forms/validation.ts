import {
  apply,
  applyEach,
  disabled,
  FieldContext,
  hidden,
  metadata,
  REQUIRED,
  SchemaPath,
  validate,
} from '@angular/forms/signals';
import { isEqual } from '../../core/helpers/is-equal';
import { fieldBefore, orderError } from '../../core/helpers/ordered-fields';
import { momentError } from '../../core/time/clock';
import { Field, isField, Items } from './fields';
import { isEmpty, evaluate, Values } from './values';

const isNeeded = ({ required }: Field, record: Values) => !!evaluate(required, record);

/** The kind of error of a field that needs a value and has none. */
export const MISSING = 'missing';

/** The first error of a value, as a message for the user. */
export function complaint(field: Field, typed: any, record: Values): string | undefined {
  // phones add a space after a word, which is not saved
  const value = typeof typed === 'string' ? typed.trim() : typed;
  const { kind, minLength, maxLength, integer, requiredMessage = 'Required', rule = [] } = field;
  if (isEmpty(value)) return isNeeded(field, record) ? requiredMessage : undefined;
  if (minLength !== undefined && value.length < minLength) return `Minimum length is ${minLength}`;
  if (maxLength !== undefined && value.length > maxLength) return `Maximum length is ${maxLength}`;

  if (kind === 'number') {
    const min = evaluate(field.min, record);
    const max = evaluate(field.max, record);
    if (integer && !Number.isInteger(value)) return 'Must be a whole number';
    if (min !== undefined && value < min) return `Minimum is ${min}`;
    if (max !== undefined && value > max) return `Maximum is ${max}`;
  }
  const earliest = evaluate(field.earliest, record);
  const latest = evaluate(field.latest, record);
  if (kind === 'time') {
    if (earliest && value < earliest) return 'Earlier than minimum time';
    if (latest && value > latest) return 'Later than maximum time';
  } else {
    const message = momentError(value, earliest, latest);
    if (message) return message;
  }
  for (const check of [rule].flat()) {
    const message = check(value, record);
    if (message) return message;
  }
  return undefined;
}

type Path = SchemaPath<any>;
/** The part of a form's schema for one of its fields. */
export const below = (parent: Path, key: string) => (parent as unknown as Record<string, Path>)[key]!;

interface Surroundings {
  /** What the form started with. Values that are newly refused stay valid there, or they would block all other changes. */
  stored?: () => Values | readonly Values[];
  /** The facility's time zone. */
  zone?: () => string;
}

/** Applies the fields' own rules to Angular's form, and those for fields that follow from each other. */
export function applyValidation(items: Items<any>, path: Path, { stored, zone = () => 'utc' }: Surroundings = {}) {
  const recordIn = ({ valueOf }: FieldContext<any>): Values => valueOf(path);
  const storedRecords = () => [stored?.() ?? []].flat();
  const isStored = (record: Values, ...keys: string[]) =>
    storedRecords().some((before) => keys.every((key) => isEqual(before[key], record[key])));

  for (const field of items.filter(isField)) {
    const at = below(path, field.key);
    const { visibleWhen, disabledWhen, fixedValue, schema, row, uniqueBy } = field;
    if (visibleWhen) hidden(at, { when: (context) => !visibleWhen(recordIn(context)) });
    if (disabledWhen) disabled(at, { when: (context) => !!disabledWhen(recordIn(context)) });
    if (fixedValue) disabled(at, { when: (context) => fixedValue(recordIn(context)) !== undefined });
    // Fields that read the record are validated again at every keystroke; the others are spared that.
    const asks = Object.values(field)
      .flat()
      .some((told) => typeof told === 'function');
    const asked = (context: FieldContext<any>) => (asks ? recordIn(context) : {});
    const before = fieldBefore(field.key);
    const disorder = (record: Values) =>
      isStored(record, field.key, before!) ? undefined : orderError(field.key, record, zone());
    metadata(at, REQUIRED, (context) => isNeeded(field, asked(context)));
    validate(at, (context) => {
      const value = context.value();
      const isKept = field.keepsStored && !isEmpty(value) && isStored({ [field.key]: value }, field.key);
      // first the order, which names both fields, and then a limit that follows from the same field
      const message =
        (before && disorder(recordIn(context))) ?? (isKept ? undefined : complaint(field, value, asked(context)));
      return message ? { kind: isEmpty(value) ? MISSING : 'complaint', message } : null;
    });
    if (schema) apply(at, (inner) => schema(inner, recordIn));
    if (!row) continue;
    const rows = at as SchemaPath<Values[]>;
    applyEach(rows, (each) => {
      applyValidation(row, each, { stored: () => storedRecords().flatMap((record) => record[field.key] ?? []), zone });
      if (!uniqueBy) return;
      validate(below(each, uniqueBy), ({ value, valueOf }) => {
        const same = valueOf(rows).filter((other) => other[uniqueBy] === value());
        return !isEmpty(value()) && same.length > 1 ? { kind: 'once', message: 'Already chosen in another row' } : null;
      });
    });
  }
}
