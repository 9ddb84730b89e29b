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
export const figure = (label: string, value: number | string, unit?: string): Figure => ({
  label,
  value,
  ...(unit && { unit }),
});

/** The recorded values. A missing pulse must not count as 0. */
export const measured = <Field extends string>(
  logs: readonly { readonly [F in Field]?: number | null }[],
  field: Field,
) => logs.flatMap((log) => log[field] ?? []);

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
export const mean = (values: readonly number[], decimals = 0) => {
  const exact = values.length ? sum(values) / values.length : 0;
  return Math.round(exact * 10 ** decimals) / 10 ** decimals;
};
export const lowest = (values: readonly number[]) => (values.length ? Math.min(...values) : 0);
export const highest = (values: readonly number[]) => (values.length ? Math.max(...values) : 0);

export function mealFigure(logs: readonly FoodLog[], label: string, id: FoodLog['mealTypeId']) {
  const eaten = logs.filter(({ mealTypeId }) => mealTypeId === id);
  return figure(`Avg. ${label}`, mean(measured(eaten, 'amount')).toFixed(), '%');
}

/** The average of the days that have logs, by the facility's calendar. */
export function dailyWater(logs: readonly WaterLog[], ft: FacilityTime) {
  const days = Object.values(groupBy(logs, ({ recordAt }) => ft.createDate(recordAt).toISODate()!));
  return mean(days.map((day) => sum(measured(day!, 'amount'))));
}

export function weightFigures(logs: readonly WeightLog[]) {
  const first = logs.at(-1)?.weight;
  const last = logs[0]?.weight;
  const weight = (label: string, value: number | undefined) =>
    value ? figure(label, value, 'lbs') : figure(label, '-');
  return [weightChange(first, last), weight('First', first), weight('Last', last)];
}

function weightChange(first: number | undefined, last: number | undefined) {
  if (!first || !last) return figure('Diff', '-');
  const change = last - first;
  const label = change < 0 ? 'Loss' : change > 0 ? 'Gain' : 'No Change';
  return figure(label, Math.abs(change).toFixed(1), 'lbs');
}
