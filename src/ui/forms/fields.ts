import { PermissionId } from '../../core/permissions/permissions';
import { Mask } from '../controls/masks';
import { Option } from '../controls/option';
import { emailAddress, tenDigits } from './rules';

/**
 * The words in which a form is written. A form says what it asks; how that is drawn, checked and saved is the same for
 * all. Every field is typed against its record: `fields<Allergy>({ name: text('Name', { needed: true }) })`.
 */

/** The same for every record, or told by the record as it stands in the form. */
export type Told<V, R> = V | ((record: R) => V);
/** Says what is wrong with an answer, or nothing. As a method, so that a rule for texts serves for ids as well. */
export type Rule<V = any, R = any> = { rule(value: V, record: R): string | false | null | undefined }['rule'];

/** What can be said of every field. */
interface Common<V, R> {
  hint?: Told<string, R>;
  /** The answer where the record has none. A text that starts with null is null again when emptied, else it is ''. */
  start?: V | null;
  /** Must be answered: always, or only while this is so. */
  needed?: boolean | ((record: R) => unknown);
  /** What the user reads where a needed answer is missing: "One or more days required". */
  missing?: string;
  /** Shown only while this is so. A hidden field keeps its answer and is not checked. */
  when?(record: R): unknown;
  /** Hiding the field empties it. */
  forget?: true;
  /** While this gives a value, the field holds it and cannot be changed; afterwards it is empty. */
  fixed?(record: R): V | null | undefined;
  /** What else is wrong with an answer, beyond what its kind knows. The first complaint counts. */
  rule?: Rule<V, R> | readonly Rule<V, R>[];
  /** What else changes when this answer has changed: `then: ({ unit, height }) => ({ height: convert(height, unit) })`. */
  then?(record: R, before: R): Partial<R> | undefined;
  /** Takes half of the width where there is room, so that two stand side by side. */
  half?: true;
}

/** What only some kinds of field know. */
interface Special<V = any, R = any> {
  /** Stands in the empty field. */
  example?: Told<string, R>;
  /** Fewest and most characters of a text, or rows of a list. */
  least?: number;
  most?: number;
  /** Shows how many characters of `most` are taken. */
  counted?: true;
  /** Lines that an empty area has. With 1, it holds one line that wraps instead of being cut off. */
  lines?: number;
  mask?: Mask;
  suggestions?: Told<readonly string[], R>;
  unit?: Told<string, R>;
  min?: Told<number | undefined, R>;
  max?: Told<number | undefined, R>;
  whole?: true;
  /** The first and the last day or time that will do. */
  earliest?: Told<string | null | undefined, R>;
  latest?: Told<string | null | undefined, R>;
  /** The time of a day that was chosen without one: `08:00`, or one of these. */
  autoSetTime?: Told<'startOfDay' | 'endOfDay' | 'currentTime' | (string & {}), R>;
  /** Other words for "Yes" and "No". */
  words?: readonly [yes: string, no: string];
  /** Puts short answers side by side. */
  inline?: true;
  /** Shows the icons of a choice in place of its words. */
  icons?: true;
  /** Shows the icons and second lines that options have. */
  detailed?: true;
  /** The words for no answer: "None", "Unassigned". */
  blank?: string;
  /** Stands in a list without options. */
  empty?: string;
  /** A button after the last option. What it opens may answer with an id, which is then chosen. */
  more?: {
    label: string;
    may?: PermissionId;
    open(): Promise<(V extends readonly (infer One)[] ? One : V) | undefined>;
  };
  /** Field of a row whose answer may occur only once in the list. */
  once?: string;
  /** What a new row has from the outset, beyond the starts of its fields. */
  fresh?(): object;
  /** The rows are all there are: none can be added or removed. */
  closed?: true;
  /** Asked before a row goes; "false" keeps it. */
  mayRemove?(row: any): boolean | Promise<boolean>;
  /** A schema of Angular's, for an answer whose parts have controls of their own. */
  parts?(path: any): void;
  /** How a value that is only shown reads. */
  reads?(value: V, record: R): string | null | undefined;
}

export type Kind =
  | 'text'
  | 'area'
  | 'email'
  | 'phone'
  | 'number'
  | 'day'
  | 'date'
  | 'time'
  | 'moment'
  | 'check'
  | 'yesNo'
  | 'choice'
  | 'choices'
  | 'select'
  | 'selects'
  | 'person'
  | 'rows'
  | 'shown'
  | 'kept'
  | 'own';

type Options<Id, R> = Told<readonly Option<Id>[], R>;

export interface Field<V = any, R = any> extends Common<V, R>, Special<V, R> {
  as: Kind;
  label: Told<string, R>;
  options?: Options<any, R>;
  row?: Items<any>;
}

/** What stands between the fields: a heading, a text, or a place for what the form draws itself. */
export interface Between<R = any> {
  as: 'section' | 'note' | 'place';
  text: Told<string, R>;
  /** Shown only while this is so; with a section, all fields up to the next one. */
  when?(record: R): unknown;
  /** Sets a note apart. */
  tone?: 'info' | 'warning';
}

export type KeyedField = Field & { key: string };
export type Item = Between | KeyedField;
/** The fields of a record in the order in which they are drawn, with what stands between them. */
export interface Items<T> extends ReadonlyArray<Item> {
  /** Exists for the compiler alone: the fields of one record are not those of another. */
  readonly of?: (record: T) => T;
}
export const isField = (item: Item): item is KeyedField => 'key' in item;

type Plain<V, More extends keyof Special = never> = <R>(
  label: Told<string, R>,
  more?: Common<V, R> & Pick<Special<V, R>, More>,
) => Field<V, R>;
const plain =
  (as: Kind, more?: object) =>
  (label: Told<string, any>, special?: object): Field => ({ as, label, ...more, ...special });

export const text: Plain<string, 'example' | 'least' | 'most' | 'counted' | 'mask' | 'suggestions' | 'unit'> =
  plain('text');
/** A text of several lines. */
export const area: Plain<string, 'example' | 'least' | 'most' | 'counted' | 'lines'> = plain('area');
export const email: Plain<string> = plain('email', { rule: emailAddress });
/** Written as people write it, kept as ten digits. */
export const phone: Plain<string> = plain('phone', { rule: tenDigits });
export const number: Plain<number, 'example' | 'min' | 'max' | 'whole' | 'unit'> = plain('number');

/** A day of the calendar, the same everywhere: a birthday. */
export const day: Plain<string, 'earliest' | 'latest'> = plain('day');
/** A day on the facility's clock: when a prescription was filled, when a schedule begins. */
export const date: Plain<string, 'earliest' | 'latest'> = plain('date');
/** A time of day, `14:30`. */
export const time: Plain<string, 'earliest' | 'latest'> = plain('time');
/** Day and time on the facility's clock. "Discharge" asks for "Discharge Date" and "Discharge Time". */
export const moment: Plain<string, 'earliest' | 'latest' | 'autoSetTime'> = plain('moment');

/** A box to tick: empty means no. */
export const check: Plain<boolean> = plain('check', { start: false });
/** A question that has no answer until somebody gives one. */
export const yesNo: Plain<boolean, 'words'> = plain('yesNo');
/** A member of staff. */
export const person: Plain<string> = plain('person');
/** Printed for reading; part of the record all the same. */
export const shown: Plain<any, 'reads'> = plain('shown');
/** Drawn by the form: `<ng-template vrmOwn="key" let-control>`. */
export const own: Plain<any, 'parts'> = plain('own');
/** Part of the record without a place on the screen, such as a unit that never changes. */
export const kept = <V, R>(start: V | null = null): Field<V, R> => ({ as: 'kept', label: '', start });

type Picked<Many extends boolean, More extends keyof Special = never> = <Id, R>(
  label: Told<string, R>,
  options: Options<Id, R>,
  more?: Common<Many extends true ? NoInfer<Id>[] : NoInfer<Id>, R> & Pick<Special<NoInfer<Id>, R>, More>,
) => Field<Many extends true ? Id[] : Id, R>;
const picked = (as: Kind) => (label: Told<string, any>, options: any, more?: object) => ({
  as,
  label,
  options,
  ...more,
});

/** One of a few, all in sight. */
export const choice: Picked<false, 'icons'> = picked('choice');
/** Any number of a few. */
export const choices: Picked<true, 'inline'> = picked('choices');
/** One of many, with a search where the list is long. */
export const select: Picked<false, 'example' | 'detailed' | 'blank' | 'empty' | 'more'> = picked('select');
/** Any number of many. */
export const selects: Picked<true, 'detailed' | 'empty' | 'more'> = picked('selects');

/**
 * A list whose rows have fields themselves. `label` names one row: "Phone" gives "Phone 1" and "Add Phone". Where a row
 * is a single field, it takes a single line.
 */
export const rows = <Row, R>(
  label: string,
  row: FieldsOf<NoInfer<Row>> | Items<NoInfer<Row>>,
  more?: Common<Row[], R> &
    Pick<Special, 'least' | 'most' | 'closed'> & {
      once?: keyof Row & string;
      fresh?(): Partial<Row>;
      mayRemove?(row: Row): boolean | Promise<boolean>;
    },
): Field<Row[], R> => ({ as: 'rows', label, row: isItems(row) ? row : fields<Row>(row), start: [], ...more });

type BetweenMore<R> = Omit<Between<R>, 'as' | 'text'>;
/** A heading. The form may draw it itself, by `<ng-template vrmOwn="its text">`. */
export const section = <R>(text: Told<string, R>, more?: BetweenMore<R>): Between<R> => ({
  as: 'section',
  text,
  ...more,
});
export const note = <R>(text: Told<string, R>, more?: BetweenMore<R>): Between<R> => ({ as: 'note', text, ...more });
/** Where `<ng-template vrmOwn="name">` is drawn, for what is no answer: a review, a picture, a button. */
export const place = <R>(name: string, more?: BetweenMore<R>): Between<R> => ({ as: 'place', text: name, ...more });

export type FieldsOf<T> = { [K in keyof T]?: Field<NonNullable<T[K]>, T> };

export function fields<T>(...parts: (FieldsOf<T> | Between<T>)[]): Items<T> {
  let section: Between | undefined;
  return parts.flatMap((part): Item[] => {
    if (isBetween(part)) {
      if (part.as === 'section') section = part;
      return [inSection(part, part === section ? undefined : section)];
    }
    return Object.entries<Field>(part as never).map(([key, field]) => inSection({ key, ...field }, section));
  });
}

/** What stands in a hidden section is hidden, and so not checked. */
function inSection<I extends Item>(item: I, { when: isShown }: Partial<Between> = {}): I {
  const { when } = item;
  return isShown ? { ...item, when: (record: any) => isShown(record) && (!when || when(record)) } : item;
}

const isItems = <T>(row: FieldsOf<T> | Items<T>): row is Items<T> => Array.isArray(row);
const isBetween = (part: object): part is Between => typeof (part as Between).as === 'string';
