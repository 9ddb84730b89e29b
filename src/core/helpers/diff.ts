import { logger } from '../logging/logger';
import { isEqual } from './is-equal';

export interface RecordChange<T> {
  id: string;
  changes: Partial<T>;
}

const isObject = (value: unknown) => typeof value === 'object' && !!value && !Array.isArray(value);
const idOf = (value: any) => (isObject(value) ? value.id : undefined);

/** The fields that a form changed, with their new values. A removed field is present as `undefined`. */
export function diffChangedFields<T extends object>(
  original: T,
  updated: Partial<T>,
  keys: 'union' | 'intersection' = 'union',
): Partial<T> {
  const both = { original, updated };
  logger.assert(isObject(original) && isObject(updated), 'Both arguments must be defined and be an object', both);
  const looked = (Object.keys({ ...original, ...updated }) as (keyof T)[]).filter(
    (key) => keys === 'union' || (key in original && key in updated),
  );
  const changed = looked.filter((key) => !isEqual(original[key], updated[key]));
  return Object.fromEntries(changed.map((key) => [key, updated[key]])) as Partial<T>;
}

export function diffRecord<T extends object>(original: T, updated: Partial<T> & { id: string }): RecordChange<T> {
  const haveIds = idOf(original) !== undefined && idOf(updated) !== undefined;
  logger.assert(haveIds, 'Both arguments must be defined and have an id property', { original, updated });
  return { id: updated.id, changes: diffChangedFields(original, updated) };
}

/** The items of the new list that the original lacks. Records are matched by `key`, plain values by equality. */
export const addedRecords = <T>(originalRecords: readonly T[], newRecords: readonly T[], key = 'id'): T[] =>
  newRecords.filter((added: any) =>
    idOf(added) === undefined
      ? !originalRecords.some((original) => isEqual(original, added))
      : !originalRecords.some((original: any) => original?.[key] === added[key]),
  );

/** What changed between two lists of records. Forms don't need it: they send lists whole, and the server compares them. */
export function diffRecords<T>(originalRecords: readonly T[], newRecords: readonly T[]) {
  logger.assert(Array.isArray(originalRecords), 'originalRecords must be an array', { originalRecords });
  logger.assert(Array.isArray(newRecords), 'newRecords must be an array', { newRecords });
  const pairs = newRecords.flatMap((updated: any) => {
    const original: any = originalRecords.find(
      (record) => idOf(record) !== undefined && idOf(record) === idOf(updated),
    );
    return original ? [diffRecord<any>(original, updated)] : [];
  });
  return {
    added: addedRecords(originalRecords, newRecords),
    removed: addedRecords(newRecords, originalRecords),
    updated: pairs.filter(({ changes }) => Object.keys(changes).length) as RecordChange<T>[],
    existing: newRecords.filter((record) => originalRecords.some((original) => isEqual(original, record))),
  };
}
