import { isEqual } from '../../core/helpers/is-equal';
import { KeyedField } from './fields';
import { Values } from './values';

const isIdList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((one) => typeof one === 'string');

function mergedIds(mine: readonly string[], earlier: readonly string[], now: readonly string[]) {
  const isGone = (id: string) => earlier.includes(id) && !now.includes(id);
  const added = now.filter((id) => !earlier.includes(id) && !mine.includes(id));
  return added.length || mine.some(isGone) ? [...mine.filter((id) => !isGone(id)), ...added] : mine;
}

type Rows = readonly Values[];

/** For lists in which each row has its place, and so is the same row for everybody. */
const mergedFixedRows = (mine: Rows, earlier: Rows, now: Rows) =>
  mine.length !== earlier.length || mine.length !== now.length
    ? mine
    : mine.map((row, at) => {
        const theirs = Object.entries(now[at]!).filter(([key]) => isEqual(row[key], earlier[at]![key]));
        // a spread copies Angular's tracking key, too
        return isEqual(now[at], earlier[at]) ? row : { ...row, ...Object.fromEntries(theirs) };
      });

/** A row that both have changed stays as the user has written it. */
function mergedRows(mine: Rows, earlier: Rows, now: Rows) {
  const includes = (rows: Rows, row: Values) => rows.some((other) => isEqual(other, row));
  /** What a colleague has made of a row that the user has left alone. Without an answer it was removed. */
  const successorOf = (row: Values, at: number) =>
    includes(now, row) ? row : now.length < earlier.length ? undefined : now[at];
  const kept = mine.flatMap((row) => {
    const at = earlier.findIndex((other) => isEqual(other, row));
    const next = at < 0 ? row : successorOf(earlier[at]!, at);
    if (!next || isEqual(next, row)) return next ? row : [];
    return { ...row, ...next };
  });
  return [...kept, ...now.slice(earlier.length).filter((row) => !includes(kept, row))];
}

/** The value of a field that the user has changed, when the stored one has become another in the meantime. */
export function merged({ fixedRows, separateRows }: KeyedField, mine: any, earlier: any, now: any) {
  if (isIdList(mine) && isIdList(earlier)) return mergedIds(mine, earlier, now);
  if (fixedRows) return mergedFixedRows(mine, earlier, now);
  return separateRows ? mergedRows(mine, earlier, now) : mine;
}
