import { PermissionId } from '../../core/permissions/permissions';
import { Mask, amountMask } from '../controls/masks';
import { Option } from '../controls/option';
import { emailAddress, ownStrengthAboveZero, Rule, strengthAboveZero, tenDigits } from './rules';

/**
 * The vocabulary for forms. A form lists its fields; drawing, validation and saving are the same for all. Every field
 * is typed against its record: `fields<Allergy>({ name: text('Name', { required: true }) })`.
 */

/** A value, or a function of the record as it stands in the form. */
export type Dynamic<V, R> = V | ((record: R) => V);
/** Options of every field. */
interface Common<V, R> {
  hint?: Dynamic<string, R>;
  /**
   * The value if the record has none. A text field with the default `null` is `null` again when cleared, otherwise it
   * is ''.
   */
  defaultValue?: V | null;
  /** Requires a value: always, or while the function returns true. */
  required?: boolean | ((record: R) => unknown);
  /** Error message for a missing value: "One or more days required". */
  requiredMessage?: string;
  /** Shows the field only while this returns true. A hidden field keeps its value and isn't validated. */
  visibleWhen?(record: R): unknown;
  /** Saves a hidden field as empty. Until then, the form keeps its value: hiding it may be a slip. */
  clearWhenHidden?: true;
  /** Locks the field while this returns true. It keeps its value. */
  disabledWhen?(record: R): unknown;
  /** While this returns a value, the field has that value and is locked. Afterwards it is empty. */
  fixedValue?(record: R): V | null | undefined;
  /** Additional rules, beyond those of the field's kind. The first error is shown. */
  rule?: Rule<V, R> | readonly Rule<V, R>[];
  /** A stored value stays valid: older records were saved without these rules, and must not block other changes. */
  keepsStored?: true;
  /**
   * Changes other fields when this one changes: `onChange: ({ unit, height }) => ({ height: convert(height, unit) })`.
   */
  onChange?(record: R, before: R): Partial<R> | undefined;
  /** Takes half of the width if there is room, so that two fields are side by side. */
  half?: true;
}

/** Options that only some kinds of fields have. */
interface Special<V = any, R = any> {
  /** Shown while the field is empty. */
  placeholder?: Dynamic<string, R>;
  /** Limits for the characters of a text, or the rows of a list. */
  minLength?: number;
  maxLength?: number;
  /** Shows how many of the `maxLength` characters are used. */
  showCount?: true;
  /** Lines of an empty text area. With 1, the text is a single line that wraps instead of being cut off. */
  lines?: number;
  mask?: Mask;
  suggestions?: Dynamic<readonly string[], R>;
  unit?: Dynamic<string, R>;
  min?: Dynamic<number | undefined, R>;
  max?: Dynamic<number | undefined, R>;
  integer?: true;
  /**
   * Shows the current time until the user chooses another. Only a chosen one is sent: otherwise a rule on the server has to
   * set the time. With `opening`, it is the time at which the form was opened, for what happened before. With `entry`, it is
   * the time of the user's first entry, for readings.
   */
  now?: boolean | 'opening' | 'entry';
  /** The first and the last valid day or time. */
  earliest?: Dynamic<string | null | undefined, R>;
  latest?: Dynamic<string | null | undefined, R>;
  /** The value is the end of the day: for the last day on which something is valid. `latest` must be one, too. */
  endOfDay?: true;
  /** The time to use if only a day is chosen: `08:00`, or one of these. */
  autoSetTime?: Dynamic<'startOfDay' | 'endOfDay' | 'currentTime' | (string & {}), R>;
  /** Labels for "Yes" and "No". */
  labels?: readonly [yes: string, no: string];
  /** Shows short options side by side. */
  inline?: true;
  /** Shows the icons and descriptions of the options. */
  detailed?: true;
  /** Label for no value: "None", "Unassigned". */
  noneLabel?: string;
  /** Shown if the list has no options. */
  noOptionsText?: string;
  /** A button after the last option. If what it opens returns an id, that option is selected. */
  addOption?: {
    label: string;
    permission?: PermissionId;
    open(): Promise<(V extends readonly (infer One)[] ? One : V) | undefined>;
  };
  /** A field of the rows whose value must be unique in the list. Options chosen in one row are hidden in the others. */
  uniqueBy?: string;
  /** Initial values of a new row, in addition to the defaults of its fields. */
  newRow?(): object;
  /** The user can change the order of the rows. */
  movable?: true;
  /** Rows can't be added or removed. */
  fixedRows?: true;
  /** The rows say something only together, such as the amounts of one dose. They are never mixed with a colleague's. */
  isWhole?: true;
  /** Called before a row is removed. `false` keeps the row. */
  confirmRemove?(row: any): boolean | Promise<boolean>;
  /** An Angular schema, for a value whose parts have their own controls. `recordIn` returns the whole record. */
  schema?(path: any, recordIn: (context: any) => any): void;
  /** Says the value in words, where it can't be edited or is compared. */
  format?(value: V, record: R): string | null | undefined;
}

export type Kind =
  | 'text'
  | 'textarea'
  | 'email'
  | 'phone'
  | 'number'
  | 'calendarDate'
  | 'facilityDate'
  | 'time'
  | 'dateTime'
  | 'checkbox'
  | 'yesNo'
  | 'choice'
  | 'checkboxes'
  | 'select'
  | 'multiSelect'
  | 'staffMember'
  | 'rows'
  | 'readOnly'
  | 'hidden'
  | 'custom';

type Options<Id, R> = Dynamic<readonly Option<Id>[], R>;

export interface Field<V = any, R = any> extends Common<V, R>, Special<V, R> {
  kind: Kind;
  label: Dynamic<string, R>;
  options?: Options<any, R>;
  row?: Items<any>;
}

/** An item between the fields: a heading, a text, or a slot that the form fills. */
export interface LayoutItem<R = any> {
  kind: 'section' | 'note' | 'slot';
  text: Dynamic<string, R>;
  /** Shows the item only while this returns true. For a section, this includes all fields up to the next one. */
  visibleWhen?(record: R): unknown;
  /** Highlights a note. */
  tone?: 'info' | 'warning';
  /** The function of a note returns HTML, in which `html` has escaped what it quotes. */
  formatted?: true;
}

export type KeyedField = Field & { key: string };
export type Item = LayoutItem | KeyedField;
/** The fields and layout items of a record, in the order on screen. */
export interface Items<T> extends ReadonlyArray<Item> {
  /** Used by the compiler only: it keeps the fields of different record types apart. */
  readonly of?: (record: T) => T;
}
export const isField = (item: Item): item is KeyedField => 'key' in item;

type Plain<V, More extends keyof Special = never> = <R>(
  label: Dynamic<string, R>,
  more?: Common<V, R> & Pick<Special<V, R>, More>,
) => Field<V, R>;
const plain =
  (kind: Kind, more?: object) =>
  (label: Dynamic<string, any>, special?: object): Field => ({ kind, label, ...more, ...special });

export const text: Plain<
  string,
  'placeholder' | 'minLength' | 'maxLength' | 'showCount' | 'mask' | 'suggestions' | 'unit'
> = plain('text');
/** The strength of a medication, without its unit: 5, 5/325 or 1,000. */
export const strength: Plain<string, 'placeholder' | 'unit'> = plain('text', {
  mask: amountMask,
  rule: strengthAboveZero,
  keepsStored: true,
});
/** The same for a package or an amount, which keep their own unit: 50 mcg. */
export const ownStrength: typeof strength = plain('text', {
  mask: amountMask,
  rule: ownStrengthAboveZero,
  keepsStored: true,
});
/** A text of several lines. */
export const textarea: Plain<string, 'placeholder' | 'minLength' | 'maxLength' | 'showCount' | 'lines'> =
  plain('textarea');
export const email: Plain<string> = plain('email', { rule: emailAddress, keepsStored: true });
/** Formatted for people, stored as ten digits. */
export const phone: Plain<string> = plain('phone', { rule: tenDigits, keepsStored: true });
export const number: Plain<number, 'placeholder' | 'min' | 'max' | 'integer' | 'unit'> = plain('number');

/** A day that is the same in every time zone, such as a birthday. */
export const calendarDate: Plain<string, 'earliest' | 'latest'> = plain('calendarDate');
/** A day in the facility's time zone, such as the fill date of a prescription. */
export const facilityDate: Plain<string, 'earliest' | 'latest' | 'endOfDay'> = plain('facilityDate');
/** A time of day, `14:30`. */
export const time: Plain<string, 'earliest' | 'latest'> = plain('time');
/** Date and time in the facility's time zone. The label "Discharge" becomes "Discharge Date" and "Discharge Time". */
export const dateTime: Plain<string, 'now' | 'earliest' | 'latest' | 'autoSetTime'> = plain('dateTime');

/** A checkbox. An empty value counts as "No". */
export const checkbox: Plain<boolean> = plain('checkbox', { defaultValue: false });
/** A question that stays unanswered until the user chooses "Yes" or "No". */
export const yesNo: Plain<boolean, 'labels'> = plain('yesNo');
/** A staff member. */
export const staffMember: Plain<string> = plain('staffMember');
/** A value that can't be edited, but is saved with the record. */
export const readOnly: Plain<any, 'format'> = plain('readOnly');
/** The form draws this field itself: `<ng-template vrmFormTemplate="key" let-control>`. */
export const custom: Plain<any, 'schema' | 'format'> = plain('custom');
/** A value that is saved but not shown, such as a unit that never changes. */
export const hidden = <V, R>(defaultValue: V | null = null): Field<V, R> => ({
  kind: 'hidden',
  label: '',
  defaultValue,
});

type Picked<Many extends boolean, More extends keyof Special = never> = <Id, R>(
  label: Dynamic<string, R>,
  options: Options<Id, R>,
  more?: Common<Many extends true ? NoInfer<Id>[] : NoInfer<Id>, R> & Pick<Special<NoInfer<Id>, R>, More>,
) => Field<Many extends true ? Id[] : Id, R>;
const picked = (kind: Kind) => (label: Dynamic<string, any>, options: any, more?: object) => ({
  kind,
  label,
  options,
  ...more,
});

/** One of a few options, all visible at once. */
export const choice: Picked<false> = picked('choice');
/** Any number of a few options. */
export const checkboxes: Picked<true, 'inline'> = picked('checkboxes');
/** One of many options. Long lists have a search box. */
export const select: Picked<false, 'placeholder' | 'detailed' | 'noneLabel' | 'noOptionsText' | 'addOption'> =
  picked('select');
/** Any number of many options. */
export const multiSelect: Picked<true, 'detailed' | 'noOptionsText' | 'addOption'> = picked('multiSelect');

/**
 * A list whose rows have their own fields. `label` names a row: "Phone" becomes "Phone 1" and "Add Phone". Rows with a
 * single field take a single line.
 */
export const rows = <Row, R>(
  label: string,
  row: FieldsOf<NoInfer<Row>> | Items<NoInfer<Row>>,
  more?: Common<Row[], R> &
    Pick<Special, 'minLength' | 'maxLength' | 'movable' | 'fixedRows' | 'isWhole'> & {
      format?(rows: Row[]): string;
      uniqueBy?: keyof Row & string;
      newRow?(): Partial<Row>;
      confirmRemove?(row: Row): boolean | Promise<boolean>;
    },
): Field<Row[], R> => ({ kind: 'rows', label, row: isItems(row) ? row : fields<Row>(row), defaultValue: [], ...more });

type LayoutOptions<R> = Omit<LayoutItem<R>, 'kind' | 'text'>;
/**
 * A heading. To draw it yourself, use `<ng-template vrmFormTemplate="its text">`. Without a text it only ends the
 * previous section.
 */
export const section = <R>(text: Dynamic<string, R>, more?: LayoutOptions<R>): LayoutItem<R> => ({
  kind: 'section',
  text,
  ...more,
});
/**
 * A text may contain HTML. What a function returns is shown as plain text, because it may quote the record, unless the
 * note is `formatted`.
 */
export const note = <R>(text: Dynamic<string, R>, more?: LayoutOptions<R>): LayoutItem<R> => ({
  kind: 'note',
  text,
  ...more,
});
/**
 * A place for `<ng-template vrmFormTemplate="name">`, for anything that isn't a field: a review, a picture, a button.
 */
export const slot = <R>(name: string, more?: LayoutOptions<R>): LayoutItem<R> => ({
  kind: 'slot',
  text: name,
  ...more,
});

export type FieldsOf<T> = { [K in keyof T]?: Field<NonNullable<T[K]>, T> };

export function fields<T>(...parts: (FieldsOf<T> | LayoutItem<T>)[]): Items<T> {
  let section: LayoutItem | undefined;
  return parts.flatMap((part): Item[] => {
    if (isLayoutItem(part)) {
      if (part.kind === 'section') section = part;
      return [inSection(part, part === section ? undefined : section)];
    }
    return Object.entries<Field>(part as never).map(([key, field]) => inSection({ key, ...field }, section));
  });
}

/** Fields in a hidden section are hidden, and so aren't validated. */
function inSection<I extends Item>(item: I, { visibleWhen: isShown }: Partial<LayoutItem> = {}): I {
  const { visibleWhen } = item;
  return isShown
    ? { ...item, visibleWhen: (record: any) => isShown(record) && (!visibleWhen || visibleWhen(record)) }
    : item;
}

const isItems = <T>(row: FieldsOf<T> | Items<T>): row is Items<T> => Array.isArray(row);
const isLayoutItem = (part: object): part is LayoutItem => typeof (part as LayoutItem).kind === 'string';
