import type { FacilityTime } from '../../../core/time/facility-time';
import type { FoodLog, WaterLog, WeightLog } from '../../../data/entities/records';
import { groupBy } from '../../../store/shared/selector-helpers';

/** One number on the card of a log type. */
export interface Figure {
  label: string;
  /** A text where the number of decimals matters. */
  value: number | string;
  unit?: string;
}
/** `undefined` is what nobody recorded: a 0 would be a reading. */
export const figure = (label: string, value: number | string | undefined, unit?: string): Figure =>
  value === undefined ? { label, value: '-' } : { label, value, ...(unit && { unit }) };

/** The recorded values. A missing pulse must not count as 0. */
export const measured = <Field extends string>(
  logs: readonly { readonly [F in Field]?: number | null }[],
  field: Field,
) => logs.flatMap((log) => log[field] ?? []);

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
export const mean = (values: readonly number[], decimals = 0) =>
  values.length ? Math.round((sum(values) / values.length) * 10 ** decimals) / 10 ** decimals : undefined;
export const lowest = (values: readonly number[]) => (values.length ? Math.min(...values) : undefined);
export const highest = (values: readonly number[]) => (values.length ? Math.max(...values) : undefined);

export function mealFigure(logs: readonly FoodLog[], label: string, id: FoodLog['mealTypeId']) {
  const eaten = logs.filter(({ mealTypeId }) => mealTypeId === id);
  return figure(`Avg. ${label}`, mean(measured(eaten, 'amount'))?.toFixed(), '%');
}

/** The average of the days that have logs, by the facility's calendar. */
export function dailyWater(logs: readonly WaterLog[], ft: FacilityTime) {
  const days = Object.values(groupBy(logs, ({ recordAt }) => ft.createDate(recordAt).toISODate()!));
  const amounts = days.map((day) => measured(day!, 'amount')).filter(({ length }) => length);
  return mean(amounts.map(sum));
}

export function weightFigures(logs: readonly WeightLog[]) {
  const first = logs.at(-1)?.weight;
  const last = logs[0]?.weight;
  const change = logs.length > 1 ? weightChange(first, last) : figure('Diff', undefined);
  return [change, figure('First', first, 'lbs'), figure('Last', last, 'lbs')];
}

function weightChange(first: number | undefined, last: number | undefined) {
  if (!first || !last) return figure('Diff', undefined);
  const change = last - first;
  const label = change < 0 ? 'Loss' : change > 0 ? 'Gain' : 'No Change';
  return figure(label, Math.abs(change).toFixed(1), 'lbs');
}
