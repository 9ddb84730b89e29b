import { isSame } from '../../core/helpers/merged';
import { AnswerText } from './answer-text';
import { isField, Items } from './fields';
import { evaluate, Values } from './values';

/** A value that the user has changed and somebody else, too. */
export interface Rival {
  /** The names of its fields. A row of a list goes by its id, or else by its place. */
  path: readonly string[];
  theirs: unknown;
}

const indexIn = (list: readonly any[], step: string) => {
  const at = list.findIndex((row) => row?.id === step);
  return at < 0 ? Number(step) : at;
};

export const valueAt = (value: any, path: readonly string[]): unknown =>
  path.reduce((part, step) => (Array.isArray(part) ? part[indexIn(part, step)] : part?.[step]), value);

/** A copy with another value at this place. */
export function withValueAt(value: any, [step, ...rest]: readonly string[], leaf: unknown): any {
  if (step === undefined) return leaf;
  if (!Array.isArray(value)) return { ...value, [step]: withValueAt(value?.[step], rest, leaf) };
  const at = indexIn(value, step);
  return at < value.length ? value.with(at, withValueAt(value[at], rest, leaf)) : value;
}

/** Those that still differ from what the form says. */
export const openRivals = (rivals: readonly Rival[], values: Values) =>
  rivals.filter(({ path, theirs }) => !isSame(valueAt(values, path), theirs));

export interface RivalText {
  label: string;
  theirs: string;
  mine: string;
}

const plain = (value: any): string =>
  value && typeof value === 'object' ? Object.values(value).map(plain).filter(Boolean).join(', ') : `${value ?? ''}`;

/** "Schedule 2, Dose: 12.5", with the user's own value. */
export function rivalText(items: Items<any>, { path, theirs }: Rival, values: Values, text: AnswerText): RivalText {
  const [key = '', row, ...inner] = path;
  const field = items.filter(isField).find((one) => one.key === key);
  const label = evaluate(field?.label ?? '', values);
  if (field?.row && row !== undefined) {
    const at = indexIn(values[key], row);
    const found = rivalText(field.row, { path: inner, theirs }, values[key][at], text);
    return { ...found, label: `${label} ${at + 1}, ${found.label}` };
  }
  // "5 mg" says more than the 5 that differs
  const whole = field?.format && [withValueAt(values, path, theirs), values].map((all) => text(field, all));
  if (whole && whole[0] !== whole[1]) return { label, theirs: whole[0] || '–', mine: whole[1] || '–' };
  const isWhole = field && path.length === 1 && field.kind !== 'custom';
  const tell = (value: unknown) => (isWhole ? text(field, { ...values, [key]: value }) : plain(value)) || '–';
  return { label, theirs: tell(theirs), mine: tell(valueAt(values, path)) };
}
