import { createSelector, Selector } from '@ngrx/store';
import { dueOf } from '../../core/time/due';
import type { FacilityTimeService } from '../../core/time/facility-time.service';
import { CarePlanItem, CarePlanItemSchedule, CareTask, FacilityUser } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import { CareTaskLogsSelectors, TypedLog } from '../logs/log-selectors';
import { selectGroups } from '../shared/indexes';
import { selectByParam, selectAllByParam } from '../shared/route-selectors';
import { ResidentsSelectors } from '../residents/residents';
import { viewOf } from '../shared/selector-helpers';

const items = entitySelectors('carePlanItems');
const schedules = entitySelectors('carePlanItemSchedules');
const tasks = entitySelectors('careTasks');
const staff = entitySelectors('facilityUsers');

type ResidentWithRoom = ReturnType<typeof ResidentsSelectors.selectEntitiesWithRelations>[string];

export const CarePlanItemsSelectors = {
  ...items,
  selectResidentCarePlanItems: selectAllByParam(items.selectAll, 'residentId'),
  selectCarePlanItem: selectByParam(items.selectEntities, 'careItemId'),
  /** Writes a care item's name: "Foot care", or "Foot care (Left heel)" if its resident has another one of that name. */
  selectNameOf: createSelector(selectGroups(items.selectAll, 'residentId'), (byResident) => (item: CarePlanItem) => {
    const isTwin = (one: CarePlanItem) => one.id !== item.id && one.isActive && one.name === item.name;
    return item.instructions && byResident[item.residentId]?.some(isTwin)
      ? `${item.name} (${item.instructions})`
      : item.name;
  }),
};
export const CarePlanItemSchedulesSelectors = {
  ...schedules,
  /** The active schedules of any item. */
  selectActiveOf: createSelector(
    selectGroups(schedules.selectAll, 'carePlanItemId'),
    (byItem) => (itemId: string) => (byItem[itemId] ?? []).filter(({ isActive }) => isActive),
  ),
  /** The active schedules of the item in the URL. */
  selectFilteredSchedules: createSelector(
    selectAllByParam(schedules.selectAll, 'carePlanItemId', 'careItemId'),
    (all) => all.filter(({ isActive }) => isActive),
  ),
};

/** A care task with the records that lists and forms show. */
const graphOf = viewOf(
  (
    task: CareTask,
    {
      carePlanItem,
      schedule,
      resident,
      completor,
      logs = [],
    }: {
      carePlanItem?: CarePlanItem;
      schedule?: CarePlanItemSchedule;
      resident?: ResidentWithRoom;
      completor?: FacilityUser;
      logs?: readonly TypedLog[];
    },
  ) => ({
    ...task,
    carePlanItem,
    schedule,
    resident,
    completor,
    /** Logs of any type. Those from before the item asked for another type are kept. */
    logs,
    /** `undefined` if the user may not view schedules. */
    isAllDay: schedule && schedule.typeId === 'allday',
  }),
);
export type CareTaskGraph = ReturnType<typeof graphOf>;

/**
 * Whether the task was not done in time or, for an all-day task, on its day. In templates, the result follows the
 * facility's clock.
 */
export function isMissed(
  { currentState, scheduledFor, isAllDay }: Pick<CareTaskGraph, 'currentState' | 'scheduledFor' | 'isAllDay'>,
  ft: FacilityTimeService,
) {
  if (currentState !== 'scheduled') return false;
  const { day, time } = dueOf(scheduledFor, ft);
  // tasks of the whole day are due in its first hour
  const isOfDay = isAllDay ?? /^12:.*AM$/.test(time);
  return isOfDay ? day < ft.today() : Date.parse(scheduledFor) < ft.minute();
}

/** Joins a task with its records. Filter the tasks first, because there are thousands. */
const selectGraphOf = createSelector(
  items.selectEntities,
  schedules.selectEntities,
  ResidentsSelectors.selectEntitiesWithRelations,
  staff.selectEntities,
  CareTaskLogsSelectors.selectCareTaskLogs,
  (itemsById, schedulesById, residents, people, logs) => (task: CareTask) =>
    graphOf(task, {
      carePlanItem: itemsById[task.carePlanItemId],
      schedule: schedulesById[task.carePlanItemScheduleId],
      resident: residents[task.residentId],
      completor: people[task.completedBy ?? ''],
      logs: logs[task.id],
    }),
);
const selectGraph = (selectTask: Selector<object, CareTask | undefined>) =>
  createSelector(selectTask, selectGraphOf, (task, join) => task && join(task));

export const CareTasksSelectors = {
  ...tasks,
  selectGraphOf,
  /** The tasks of the care item in the URL, and below the one task that it names. */
  selectCareTasks: createSelector(
    selectAllByParam(tasks.selectAll, 'carePlanItemId', 'careItemId'),
    selectGraphOf,
    (own, join) => own.map(join),
  ),
  selectCareTask: selectGraph(selectByParam(tasks.selectEntities, 'careTaskId')),
  /** Tasks of active schedules and of residents who live here. */
  selectAllActive: createSelector(
    tasks.selectAll,
    items.selectEntities,
    schedules.selectEntities,
    ResidentsSelectors.selectActiveEntities,
    UserSelectors.selectFacilityId,
    (all, itemsById, schedulesById, residents, here) =>
      all.filter(
        ({ facilityId, carePlanItemId, carePlanItemScheduleId, residentId }) =>
          facilityId === here &&
          itemsById[carePlanItemId]?.isActive &&
          schedulesById[carePlanItemScheduleId]?.isActive &&
          residents[residentId],
      ),
  ),
};
