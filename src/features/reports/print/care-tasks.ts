import { lookupValue } from '../../../core/lookups/lookups';
import { utcTexts } from '../../../core/time/date-range-filter';
import type { CarePlanItem, CarePlanItemSchedule, CareTask } from '../../../data/entities/records';
import { Column, heading, note, table } from './blocks';
import { Report, reportHead } from './report-context';

type Task = CareTask & { carePlanItemSchedule?: CarePlanItemSchedule | null };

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
        $eager: { carePlanItemSchedule: true },
        $sort: { scheduledFor: 1 },
      })
    : [];
  const isAllDay = ({ carePlanItemSchedule }: Task) => carePlanItemSchedule?.typeId === 'allday';
  const isMissed = (task: Task) => {
    const due = context.ft.convertDateTime(task.scheduledFor);
    return task.currentState === 'scheduled' && (isAllDay(task) ? due.endOf('day') : due) < context.now;
  };
  const tasks = missedCareTasksOnly ? all.filter(isMissed) : all;
  const columns: Column<Task>[] = [
    ['State', (task) => (isMissed(task) ? 'Missed' : lookupValue('careTaskStates', task.currentState)), 60],
    [
      'Scheduled For',
      // the tasks of a whole day have no time of their own
      (task) => context.at(task.scheduledFor, isAllDay(task) ? 'DATE_MED' : 'TIMESTAMP'),
    ],
    ['Completed By', ({ completedBy, completedAt }) => context.signed(completedBy, completedAt)],
    ['Omission Reason', (task) => lookupValue('careTaskOmittedReasons', task.careTaskOmittedReasonId), 85],
    ['Omission Notes', ({ omittedNotes }) => omittedNotes],
  ];
  const groups = items.map((item) => ({ item, own: tasks.filter((task) => task.carePlanItemId === item.id) }));
  const empty = groups.filter(({ own }) => !own.length).map(({ item }) => item.name);
  const none = missedCareTasksOnly ? 'No Missed Care Tasks Found For' : 'No Care Tasks Found For';
  return [
    ...reportHead(context, 'CAR REPORT', config),
    ...groups.flatMap(({ item, own }) => (own.length ? [table(item.name, columns, own)] : [])),
    ...(empty.length ? [heading(none), note(empty.join(', '))] : []),
  ];
};
