import { type LogOptions } from './config';
import { cleanStack, serializeError } from './errors';
import { looksLikeJwt, summarizeJwt } from './jwt';
import { maskField, maskText } from './masker';

const DEPTH = 20;
const LENGTH = 1000;
/**
 * Limits the number of values. A depth limit alone is not enough: with two references on each of twenty levels there
 * are a million objects.
 */
const VALUES = 20_000;

interface State extends LogOptions {
  /** The objects being expanded, with the path where each was found. */
  parents: Map<object, string>;
  values: number;
}

/** Turns anything that a caller logs into plain, limited and safe data, as it is at that moment. */
export const transform = (value: unknown, options: LogOptions = {}) =>
  toData(value, '', { ...options, parents: new Map(), values: 0 });

function toData(value: unknown, path: string, state: State): unknown {
  try {
    if (typeof value === 'string') return textData(value, state);
    if (typeof value === 'symbol') return `[SYMBOL(${String(value)})]`;
    if (typeof value === 'function') return '[FUNCTION]';
    if (typeof value !== 'object' || !value) return value;
    const named = typeName(value as Record<string, unknown>);
    if (named) return named;
    if (state.parents.has(value)) return `[CIRCULAR: ${state.parents.get(value) || '[ROOT]'}]`;
    if (state.parents.size >= DEPTH) return `[DEPTH_LIMIT(${DEPTH})]`;
    if (++state.values > VALUES) return `[VALUE_LIMIT(${VALUES})]`;
    state.parents.set(value, path);
    try {
      return objectData(value as Record<string, unknown>, path, state);
    } finally {
      state.parents.delete(value);
    }
  } catch (error) {
    return `[LOGGER TRANSFORMER ERROR: ${(error as Error)?.message ?? 'Unknown'}]`;
  }
}

const summaryOf = (value: unknown) =>
  typeof value === 'string' && looksLikeJwt(value) ? summarizeJwt(value) : undefined;

function textData(value: string, { disableTruncation }: LogOptions) {
  const summary = summaryOf(value);
  if (summary) return summary;
  const text = maskText(value);
  if (text.length < LENGTH || disableTruncation) return text;
  const gap = `\n${' '.repeat(10)}`;
  const total = `(truncated, total length: ${text.length})`;
  return [`${text.slice(0, LENGTH)}...`, '', text.slice(-LENGTH), '', total].join(gap);
}

/** A short form for objects whose data is not worth logging. */
function typeName(value: Record<string, unknown>) {
  if (value instanceof Date) return { __date: isNaN(+value) ? 'Invalid Date' : value.toISOString() };
  if (value['isLuxonDateTime'] === true) return { __dateTime: (value as any).toUTC().toISO() };
  if (value instanceof WeakSet) return '[WEAKSET]';
  if (value instanceof WeakMap) return '[WEAKMAP]';
  if (typeof value['then'] === 'function') return '[PROMISE]';
  if (typeof value['subscribe'] === 'function') return '<EventEmitter>';
  if (value instanceof Element) return '<HTMLElement>';
  return value instanceof Event ? '<Event>' : undefined;
}

function objectData(value: Record<string, unknown>, path: string, state: State): unknown {
  if (value instanceof Error) return toData(serializeError(value), path, state);
  if (value instanceof Set) value = [...value] as never;
  if (Array.isArray(value)) return value.map((item, index) => toData(item, join(path, `[${index}]`), state));
  if (value instanceof Map) return toData(Object.fromEntries(value), path, state);
  if (typeof value['toJSON'] === 'function') return toData(value['toJSON'](), path, state);
  const data: Record<string, unknown> = {};
  for (const key of fieldNames(value)) {
    const field = value[key as string];
    if (typeof field === 'function') continue;
    const name = String(key);
    const hidden = maskField(name, field, state.disableRedaction);
    data[name] =
      (name === 'stack' && typeof field === 'string' && cleanStack(field)) ||
      (hidden === '[TOKEN]' && summaryOf(field)) ||
      hidden ||
      toData(field, join(path, typeof key === 'symbol' ? `[${name}]` : name), state);
  }
  return data;
}

const join = (path: string, name: string) => (path ? `${path}.${name}` : name);

/** Includes getters, which class instances have on their prototypes. */
function fieldNames(value: object) {
  const names = new Set<string | symbol>();
  for (let owner = value; owner && owner !== Object.prototype; owner = Object.getPrototypeOf(owner))
    for (const name of Reflect.ownKeys(owner)) names.add(name);
  return names;
}
