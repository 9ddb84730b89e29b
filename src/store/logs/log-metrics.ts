/*
 * Computes the figures on the card of a log type from the logs it is given. `metricsOf` starts
 * with the number of records and adds what the function for that type in `figures` returns. Those
 * functions pick the measured values, reduce them with the small helpers for sums, means and
 * extremes, and wrap each result with `figure`. Nothing is stored, and the caller supplies the
 * facility time and the observations.
 */
import { lookupValue } from '../../core/lookups/lookups';
import { FacilityTime } from '../../core/time/facility-time';
import { BodyCheckObservation, FoodLog, RecordOf, WeightLog } from '../../data/entities/records';
import { groupBy } from '../shared/selector-helpers';
import { Index } from '../medications/indexes';
import { LogId, TableOf } from './log-events';

/** One figure on the card of a log type. */
export interface LogMetric {
  type: 'value';
  label: string;
  /** A text where the number of decimals matters. */
  data: number | string;
  unit?: string;
}

/** What is not in the logs themselves. */
export interface LogSurroundings {
  ft: FacilityTime;
  observationsByLog: Index<readonly BodyCheckObservation[]>;
}
type Figures<Type extends LogId> = (logs: readonly RecordOf<TableOf<Type>>[], around: LogSurroundings) => LogMetric[];

const figure = (label: string, data: number | string, unit?: string): LogMetric => ({
  type: 'value',
  label,
  data,
  unit,
});

/** Only what was measured: a missing pulse is no pulse of 0. */
const measured = <Field extends string>(logs: readonly { readonly [F in Field]?: number | null }[], field: Field) =>
  logs.flatMap((log) => log[field] ?? []);
const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Rounds to the given number of decimals: 7, 8 and 8 give 7.7 with one decimal and 8 with none.
 * Without values the result is 0, since dividing by zero would give `NaN`.
 */
const mean = (values: readonly number[], decimals = 0) => {
  const exact = values.length ? sum(values) / values.length : 0;
  return Math.round(exact * 10 ** decimals) / 10 ** decimals;
};
/**
 * `Math.min()` without arguments is `Infinity`, hence the check for an empty list. `highest`
 * avoids `-Infinity` in the same way.
 */
const lowest = (values: readonly number[]) => (values.length ? Math.min(...values) : 0);
const highest = (values: readonly number[]) => (values.length ? Math.max(...values) : 0);

/**
 * The mean covers only logs of this meal that have an amount. Without one, the card shows 0%.
 */
const meal = (logs: readonly FoodLog[], label: string, id: FoodLog['mealTypeId']) => {
  const eaten = logs.filter(({ mealTypeId }) => mealTypeId === id);
  return figure(`Avg. ${label}`, mean(measured(eaten, 'amount')).toFixed(), '%');
};

/**
 * The sign goes into the label and the figure stays positive: from 150 to 146.5 is a 'Loss' of
 * '3.5'. A missing weight at either end gives a dash. With a single log both ends are the same, so
 * it shows 'No Change'.
 */
function weightChange(first: WeightLog | undefined, last: WeightLog | undefined) {
  if (!first?.weight || !last?.weight) return figure('Diff', '-', '');
  const change = last.weight - first.weight;
  const label = change < 0 ? 'Loss' : change > 0 ? 'Gain' : 'No Change';
  return figure(label, Math.abs(change).toFixed(1), 'lbs');
}
const weight = (label: string, log: WeightLog | undefined) =>
  log?.weight ? figure(label, log.weight, 'lbs') : figure(label, '-', '');

/** Of a type that is not here, only the number of its logs is shown. Logs come newest first. */
const figures: { readonly [Type in LogId]?: Figures<Type> } = {
  bp: (logs) => [
    figure('Avg. Systolic', mean(measured(logs, 'systolic')).toFixed()),
    figure('Avg. Diastolic', mean(measured(logs, 'diastolic')).toFixed()),
    figure('Avg. Pulse', mean(measured(logs, 'pulse')).toFixed()),
  ],
  bs: (logs) => {
    const levels = measured(logs, 'level');
    return [figure('Avg.', mean(levels).toFixed()), figure('Low', lowest(levels)), figure('High', highest(levels))];
  },
  bodyCheck: (logs, { observationsByLog }) => {
    const seen = logs.flatMap(({ id }) => observationsByLog[id] ?? []);
    // An observation whose severity has no rating counts as 0, so it isn't included.
    const isModerate = ({ severityLevelId }: BodyCheckObservation) =>
      (lookupValue('severityLevels', severityLevelId, 'rating') ?? 0) > 1;
    return [
      figure('Observes', seen.length),
      figure('New', seen.filter(({ isNew }) => isNew).length),
      figure('Moderate+', seen.filter(isModerate).length),
    ];
  },
  bm: (logs) => {
    const loose = logs.filter(({ bmTextureId }) => bmTextureId === 'diarrhea' || bmTextureId === 'liquid');
    return [figure('Diarrhea', loose.length)];
  },
  food: (logs) => [meal(logs, 'Breakfast', 'breakfast'), meal(logs, 'Lunch', 'lunch'), meal(logs, 'Dinner', 'dinner')],
  oxygen: (logs) => [
    figure('Avg. Level', mean(measured(logs, 'level')).toFixed(1)),
    figure('Avg. Pulse', mean(measured(logs, 'pulse')).toFixed()),
  ],
  shower: (logs) => {
    const given = logs.filter(({ wasGiven }) => wasGiven).length;
    return [figure('Given', given, ''), figure('Not Given', logs.length - given, '')];
  },
  sleep: (logs) => [
    figure('Avg. Asleep', mean(measured(logs, 'hoursAsleep'), 1).toFixed(1), 'hr'),
    figure('Avg. Awake', mean(measured(logs, 'hoursAwake'), 1).toFixed(1), 'hr'),
    figure('Avg. Times Up', mean(measured(logs, 'timesUp')).toFixed(1)),
  ],
  temp: (logs) => {
    const temperatures = measured(logs, 'temperature');
    return [
      figure('Avg.', mean(temperatures, 1).toFixed(1)),
      figure('Low', lowest(temperatures).toFixed(1)),
      figure('High', highest(temperatures).toFixed(1)),
    ];
  },
  water: (logs, { ft }) => {
    // Days are those of the facility's time, so a log near midnight counts for the day it was
    // there.
    const byDay = Object.values(groupBy(logs, ({ recordAt }) => ft.createDate(recordAt).toISODate() ?? ''));
    // Sums each day before averaging: 8 and 8 on one day and 20 on the next give 18. Days without
    // logs don't lower the mean.
    return [figure('Avg. Daily', mean(byDay.map((day = []) => sum(measured(day, 'amount')))), 'oz')];
  },
  weight: (logs) => {
    // Relies on the order of the logs: the oldest is at the end.
    const first = logs.at(-1);
    const last = logs[0];
    return [weightChange(first, last), weight('First', first), weight('Last', last)];
  },
};

/**
 * The cast ties the function to the type of these logs, which TypeScript can't infer from the
 * lookup.
 */
export const metricsOf = <Type extends LogId>(
  type: Type,
  logs: readonly RecordOf<TableOf<Type>>[],
  around: LogSurroundings,
): LogMetric[] => [
  figure('Records', logs.length),
  ...((figures[type] as Figures<Type> | undefined)?.(logs, around) ?? []),
];
