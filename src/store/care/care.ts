import { createSelector, Selector } from '@ngrx/store';
import { CarePlanItem, CarePlanItemSchedule, CareTask, FacilityUser } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import { CareTaskLogsSelectors } from '../logs/log-selectors';
import { selectByParam, selectAllByParam } from '../shared/route-selectors';
import { ResidentsSelectors } from '../residents/residents';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { nowText } from '../../core/time/clock';

const items = entitySelectors('carePlanItems');
const schedules = entitySelectors('carePlanItemSchedules');
const tasks = entitySelectors('careTasks');
const staff = entitySelectors('facilityUsers');

type ResidentWithRoom = ReturnType<typeof ResidentsSelectors.selectEntitiesWithRelations>[string];
type AnyLog = ReturnType<typeof CareTaskLogsSelectors.selectCareTaskLogs>[string];

const withResident = viewOf((item: CarePlanItem, resident: ResidentWithRoom) => ({ ...item, resident }));
const selectItemsWithRelations = createSelector(
  items.selectAll,
  ResidentsSelectors.selectEntitiesWithRelations,
  (all, residents) =>
    keyBy(
      all.map((item) => withResident(item, residents[item.residentId])),
      ({ id }) => id,
    ),
);
const selectCarePlanItem = selectByParam(selectItemsWithRelations, 'careItemId');

export const CarePlanItemsSelectors = {
  ...items,
  selectEntitiesWithRelations: selectItemsWithRelations,
  selectById: (id: string) => createSelector(selectItemsWithRelations, (all) => all[id]),
  selectResidentCarePlanItems: selectAllByParam(items.selectAll, 'residentId'),
  selectCarePlanItem,
};
export const CarePlanItemSchedulesSelectors = {
  ...schedules,
  /** Those in force of the item in the address. */
  selectFilteredSchedules: createSelector(
    selectAllByParam(schedules.selectAll, 'carePlanItemId', 'careItemId'),
    (all) => all.filter(({ isActive }) => isActive),
  ),
};

/** A care task with all that a list or a form says about it. */
const graphOf = viewOf(
  (
    task: CareTask,
    carePlanItem?: CarePlanItem,
    schedule?: CarePlanItemSchedule,
    resident?: ResidentWithRoom,
    completor?: FacilityUser,
    log?: AnyLog,
  ) => ({
    ...task,
    carePlanItem,
    schedule,
    resident,
    completor,
    log,
    /** Asked anew each time: a task becomes late while a screen stays open. */
    get isMissed() {
      return task.currentState === 'scheduled' && task.scheduledFor < nowText();
    },
  }),
);
export type CareTaskGraph = ReturnType<typeof graphOf>;

/** Joins the tasks that a screen shows: filter them first, there are thousands. */
const selectGraphOf = createSelector(
  items.selectEntities,
  schedules.selectEntities,
  ResidentsSelectors.selectEntitiesWithRelations,
  staff.selectEntities,
  CareTaskLogsSelectors.selectCareTaskLogs,
  (itemsById, schedulesById, residents, people, logs) => (task: CareTask) =>
    graphOf(
      task,
      itemsById[task.carePlanItemId],
      schedulesById[task.carePlanItemScheduleId],
      residents[task.residentId],
      people[task.completedBy ?? ''],
      logs[task.id],
    ),
);
const selectGraph = (selectTask: Selector<object, CareTask | undefined>) =>
  createSelector(selectTask, selectGraphOf, (task, join) => task && join(task));
const selectCareTask = selectGraph(selectByParam(tasks.selectEntities, 'careTaskId'));

export const CareTasksSelectors = {
  ...tasks,
  selectGraphOf,
  selectEntitiesWithRelations: createSelector(tasks.selectAll, selectGraphOf, (all, join) =>
    keyBy(all.map(join), ({ id }) => id),
  ),
  selectById: (id: string) => selectGraph(createSelector(tasks.selectEntities, (all) => all[id])),
  /** Of the care item in the address, and the one task that it names. */
  selectCareTasks: createSelector(
    selectAllByParam(tasks.selectAll, 'carePlanItemId', 'careItemId'),
    selectGraphOf,
    (own, join) => own.map(join),
  ),
  selectCareTask,
  selectFacilityUserSupervisor: createSelector(selectCareTask, (task) => task?.completor),
  /** What is planned here for residents who live here. */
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
