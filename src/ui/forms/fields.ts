import { PermissionId } from '../../core/permissions/permissions';
import { Mask } from '../controls/masks';
import { Option } from '../controls/option';
import { emailAddress, tenDigits } from './rules';

/**
 * The words in which a form is written. A form says what it asks; how that is drawn, checked and saved is the same for
 * all. Every field is typed against its record: `fields<Allergy>({ name: text('Name', { required: true }) })`.
 */

/** The same for every record, or told by the record as it stands in the form. */
export type Dynamic<V, R> = V | ((record: R) => V);
/** Says what is wrong with an answer, or nothing. As a method, so that a rule for texts serves for ids as well. */
export type Rule<V = any, R = any> = { rule(value: V, record: R): string | false | null | undefined }['rule'];

/** What can be said of every field. */
interface Common<V, R> {
  hint?: Dynamic<string, R>;
  /** The answer where the record has none. A text that starts with null is null again when emptied, else it is ''. */
  defaultValue?: V | null;
  /** Must be answered: always, or only while this is so. */
  required?: boolean | ((record: R) => unknown);
  /** What the user reads where a needed answer is missing: "One or more days required". */
  requiredMessage?: string;
  /** Shown only while this is so. A hidden field keeps its answer and is not checked. */
  visibleWhen?(record: R): unknown;
  /** Hiding the field empties it. */
  clearWhenHidden?: true;
  /** While this gives a value, the field holds it and cannot be changed; afterwards it is empty. */
  fixedValue?(record: R): V | null | undefined;
  /** What else is wrong with an answer, beyond what its kind knows. The first complaint counts. */
  rule?: Rule<V, R> | readonly Rule<V, R>[];
  /** What else changes when this answer has changed: `onChange: ({ unit, height }) => ({ height: convert(height, unit) })`. */
  onChange?(record: R, before: R): Partial<R> | undefined;
  /** Takes half of the width where there is room, so that two stand side by side. */
  half?: true;
}

/** What only some kinds of field know. */
interface Special<V = any, R = any> {
  /** Stands in the empty field. */
  placeholder?: Dynamic<string, R>;
  /** Fewest and most characters of a text, or rows of a list. */
  minLength?: number;
  maxLength?: number;
  /** Shows how many characters of `most` are taken. */
  showCount?: true;
  /** Lines that an empty area has. With 1, it holds one line that wraps instead of being cut off. */
  lines?: number;
  mask?: Mask;
  suggestions?: Dynamic<readonly string[], R>;
  unit?: Dynamic<string, R>;
  min?: Dynamic<number | undefined, R>;
  max?: Dynamic<number | undefined, R>;
  integer?: true;
  /** The first and the last day or time that will do. */
  earliest?: Dynamic<string | null | undefined, R>;
  latest?: Dynamic<string | null | undefined, R>;
  /** Holds the last moment of the day: until when something is valid. `latest` is an end of a day as well then. */
  endOfDay?: true;
  /** The time of a day that was chosen without one: `08:00`, or one of these. */
  autoSetTime?: Dynamic<'startOfDay' | 'endOfDay' | 'currentTime' | (string & {}), R>;
  /** Other words for "Yes" and "No". */
  labels?: readonly [yes: string, no: string];
  /** Puts short answers side by side. */
  inline?: true;
  /** Shows the icons of a choice in place of its words. */
  icons?: true;
  /** Shows the icons and second lines that options have. */
  detailed?: true;
  /** The words for no answer: "None", "Unassigned". */
  noneLabel?: string;
  /** Stands in a list without options. */
  noOptionsText?: string;
  /** A button after the last option. What it opens may answer with an id, which is then chosen. */
  addOption?: {
    label: string;
    permission?: PermissionId;
    open(): Promise<(V extends readonly (infer One)[] ? One : V) | undefined>;
  };
  /** Field of a row whose answer may occur only once in the list: other rows don't offer it again. */
  uniqueBy?: string;
  /** What a new row has from the outset, beyond the starts of its fields. */
  newRow?(): object;
  /** Rows can be put into another order. */
  movable?: true;
  /** The rows are all there are: none can be added or removed. */
  fixedRows?: true;
  /** Asked before a row goes; "false" keeps it. */
  confirmRemove?(row: any): boolean | Promise<boolean>;
  /** A schema of Angular's, for an answer whose parts have controls of their own. */
  schema?(path: any): void;
  /** How a value that is only shown reads. */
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

/** What stands between the fields: a heading, a text, or a place for what the form draws itself. */
export interface LayoutItem<R = any> {
  kind: 'section' | 'note' | 'slot';
  text: Dynamic<string, R>;
  /** Shown only while this is so; with a section, all fields up to the next one. */
  visibleWhen?(record: R): unknown;
  /** Sets a note apart. */
  tone?: 'info' | 'warning';
}

export type KeyedField = Field & { key: string };
export type Item = LayoutItem | KeyedField;
/** The fields of a record in the order in which they are drawn, with what stands between them. */
export interface Items<T> extends ReadonlyArray<Item> {
  /** Exists for the compiler alone: the fields of one record are not those of another. */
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
/** A text of several lines. */
export const textarea: Plain<string, 'placeholder' | 'minLength' | 'maxLength' | 'showCount' | 'lines'> =
  plain('textarea');
export const email: Plain<string> = plain('email', { rule: emailAddress });
/** Written as people write it, kept as ten digits. */
export const phone: Plain<string> = plain('phone', { rule: tenDigits });
export const number: Plain<number, 'placeholder' | 'min' | 'max' | 'integer' | 'unit'> = plain('number');

/** A day of the calendar, the same everywhere: a birthday. */
export const calendarDate: Plain<string, 'earliest' | 'latest'> = plain('calendarDate');
/** A day on the facility's clock: when a prescription was filled, when a schedule begins. */
export const facilityDate: Plain<string, 'earliest' | 'latest' | 'endOfDay'> = plain('facilityDate');
/** A time of day, `14:30`. */
export const time: Plain<string, 'earliest' | 'latest'> = plain('time');
/** Day and time on the facility's clock. "Discharge" asks for "Discharge Date" and "Discharge Time". */
export const dateTime: Plain<string, 'earliest' | 'latest' | 'autoSetTime'> = plain('dateTime');

/** A box to tick: empty means no. */
export const checkbox: Plain<boolean> = plain('checkbox', { defaultValue: false });
/** A question that has no answer until somebody gives one. */
export const yesNo: Plain<boolean, 'labels'> = plain('yesNo');
/** A member of staff. */
export const staffMember: Plain<string> = plain('staffMember');
/** Printed for reading; part of the record all the same. */
export const readOnly: Plain<any, 'format'> = plain('readOnly');
/** Drawn by the form: `<ng-template vrmFormTemplate="key" let-control>`. */
export const custom: Plain<any, 'schema'> = plain('custom');
/** Part of the record without a place on the screen, such as a unit that never changes. */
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

/** One of a few, all in sight. */
export const choice: Picked<false, 'icons'> = picked('choice');
/** Any number of a few. */
export const checkboxes: Picked<true, 'inline'> = picked('checkboxes');
/** One of many, with a search where the list is long. */
export const select: Picked<false, 'placeholder' | 'detailed' | 'noneLabel' | 'noOptionsText' | 'addOption'> =
  picked('select');
/** Any number of many. */
export const multiSelect: Picked<true, 'detailed' | 'noOptionsText' | 'addOption'> = picked('multiSelect');

/**
 * A list whose rows have fields themselves. `label` names one row: "Phone" gives "Phone 1" and "Add Phone". Where a row
 * is a single field, it takes a single line.
 */
export const rows = <Row, R>(
  label: string,
  row: FieldsOf<NoInfer<Row>> | Items<NoInfer<Row>>,
  more?: Common<Row[], R> &
    Pick<Special, 'minLength' | 'maxLength' | 'movable' | 'fixedRows'> & {
      uniqueBy?: keyof Row & string;
      newRow?(): Partial<Row>;
      confirmRemove?(row: Row): boolean | Promise<boolean>;
    },
): Field<Row[], R> => ({ kind: 'rows', label, row: isItems(row) ? row : fields<Row>(row), defaultValue: [], ...more });

type LayoutOptions<R> = Omit<LayoutItem<R>, 'kind' | 'text'>;
/**
 * A heading. The form may draw it itself, by `<ng-template vrmFormTemplate="its text">`. Without a text it only ends the
 * section before it.
 */
export const section = <R>(text: Dynamic<string, R>, more?: LayoutOptions<R>): LayoutItem<R> => ({
  kind: 'section',
  text,
  ...more,
});
/** Written here, it may be HTML, with paragraphs and lists. What the record tells is shown letter for letter. */
export const note = <R>(text: Dynamic<string, R>, more?: LayoutOptions<R>): LayoutItem<R> => ({
  kind: 'note',
  text,
  ...more,
});
/** Where `<ng-template vrmFormTemplate="name">` is drawn, for what is no answer: a review, a picture, a button. */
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

/** What stands in a hidden section is hidden, and so not checked. */
function inSection<I extends Item>(item: I, { visibleWhen: isShown }: Partial<LayoutItem> = {}): I {
  const { visibleWhen } = item;
  return isShown
    ? { ...item, visibleWhen: (record: any) => isShown(record) && (!visibleWhen || visibleWhen(record)) }
    : item;
}

const isItems = <T>(row: FieldsOf<T> | Items<T>): row is Items<T> => Array.isArray(row);
const isLayoutItem = (part: object): part is LayoutItem => typeof (part as LayoutItem).kind === 'string';
