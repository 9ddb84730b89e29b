/*
 * Loads the care plan items by name, then their tasks in the date range together with the logs,
 * and prints a table for each item that has tasks. The second request needs the ids from the
 * first, so the two can't run side by side. If only missed tasks are wanted, they are picked
 * before the grouping: an item whose tasks were all done then counts as empty and is named in the
 * list at the end.
 */
import { LogTypeId, logDetails, logsOfCareTask } from '../../../core/logs/log-types';
import { lookupValue } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { CarePlanItem, CarePlanItemSchedule, CareTask } from '../../../data/entities/records';
import { printColumns } from '../../logs/public/print-columns';
import { Column, heading, none, table } from './blocks';
import { Log, observationsOf } from './logs';
import { NOT_PERMITTED, Report, reportHead } from './report-context';

type Task = CareTask & { carePlanItemSchedule?: CarePlanItemSchedule | null };

/** "Was Given: No", and the notes: why a meal was refused. */
function textOf(type: LogTypeId, log: Log) {
  const cells = Object.entries(printColumns[type]).map(([title, cell]) => [
    title,
    (cell as (log: object) => unknown)(log),
  ]);
  // A zero is kept with its title, whereas `false`, null and an empty text drop out together with
  // theirs.
  const said = cells.flatMap(([title, value]) => (value || value === 0 ? `${title}: ${value}` : []));
  return [said.join(', '), log.notes].filter(Boolean).join('\n');
}

/** What was recorded for a completed task. */
function recordedFor(task: Task, { logDependency }: CarePlanItem) {
  // The empty text also matters to `columnsOf`, which leaves out the Recorded column if no task of
  // the item has one.
  if (task.currentState !== 'completed') return '';
  const nested = task as unknown as Readonly<Record<string, Log | Log[] | null | undefined>>;
  // Activities are found under the full table name, other types under that name without its last
  // letter. The result must stay `undefined` if the task has no such key, because `isWithheld`
  // tells that from null.
  const logsOf = (type: LogTypeId) => {
    const { table: name } = logDetails[type];
    return type === 'activity' ? nested[name] : nested[name.slice(0, -1)];
  };
  const logs = (Object.keys(logDetails) as LogTypeId[]).flatMap((type) =>
    [logsOf(type) ?? []]
      .flat()
      .flatMap(observationsOf)
      .map((log) => textOf(type, log)),
  );
  // Null means that no log exists and adds nothing; a key that is absent altogether means that the
  // log was held back, and the reader is told so.
  const isWithheld = logDependency && logsOf(logDependency) === undefined;
  return [...logs, ...(isWithheld ? [NOT_PERMITTED] : [])].join('\n');
}

/** The care tasks of each care plan item. */
export const careTasks: Report = async (context, config, { carePlanItemId, missedCareTasksOnly }) => {
  const items = await context.own<CarePlanItem>('carePlanItems', {
    ...(carePlanItemId && { id: carePlanItemId }),
    $sort: { name: 1 },
  });
  const all = items.length
    ? await context.own<Task>('careTasks', {
        carePlanItemId: { $in: items.map(({ id }) => id) },
        scheduledFor: { $between: utcTexts(config.dateRange!) },
        $eager: { carePlanItemSchedule: true, ...logsOfCareTask },
        $sort: { scheduledFor: 1 },
      })
    : [];
  const isAllDay = ({ carePlanItemSchedule }: Task) => carePlanItemSchedule?.typeId === 'allday';
  // A task due at 8 AM is missed from 8 AM on if it is still scheduled. One for the whole day is
  // missed only when that day has ended, whatever time its moment shows.
  const isMissed = (task: Task) => {
    const due = context.ft.convertDateTime(task.scheduledFor);
    return task.currentState === 'scheduled' && (isAllDay(task) ? due.endOf('day') : due) < context.now;
  };
  const tasks = missedCareTasksOnly ? all.filter(isMissed) : all;
  const columnsOf = (item: CarePlanItem, own: readonly Task[]): Column<Task>[] => [
    ['State', (task) => (isMissed(task) ? 'Missed' : lookupValue('careTaskStates', task.currentState)), 60],
    [
      'Scheduled For',
      // the tasks of a whole day have no time of their own
      (task) => context.at(task.scheduledFor, isAllDay(task) ? 'DATE_MED' : 'TIMESTAMP'),
    ],
    ['Completed By', ({ completedBy, completedAt, editedBy }) => context.signed(completedBy, completedAt, editedBy)],
    ...(own.some((task) => recordedFor(task, item))
      ? [['Recorded', (task: Task) => recordedFor(task, item)] as const]
      : []),
    ['Omission Reason', (task) => lookupValue('careTaskOmittedReasons', task.careTaskOmittedReasonId), 85],
    ['Omission Notes', ({ omittedNotes }) => omittedNotes],
  ];
  const groups = items.map((item) => ({ item, own: tasks.filter((task) => task.carePlanItemId === item.id) }));
  // These items get no table, but their names are still printed, so that no item disappears from
  // the report.
  const empty = groups.filter(({ own }) => !own.length).map(({ item }) => item.name);
  const title = missedCareTasksOnly ? 'No Missed Care Tasks Found For' : 'No Care Tasks Found For';
  return [
    ...reportHead(context, 'CAR REPORT', config),
    ...groups.flatMap(({ item, own }) => (own.length ? [table(item.name, columnsOf(item, own), own)] : [])),
    ...(empty.length ? [heading(title), none(empty.join(', '))] : []),
  ];
};
