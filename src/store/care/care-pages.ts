import { createActionGroup } from '@ngrx/store';
import { CarePlanItemSchedule, CareTask } from '../../data/entities/records';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { ById, Change, EventWith, New, search } from '../shared/payloads';

export const CarePlanPageActions = createActionGroup({
  source: 'Care Plan Page',
  events: { 'Load Care Plan Items': paramsProps<object>(), 'Get Care Plan Items': paramsProps<object>() },
});
export const CareItemInfoPageActions = createActionGroup({
  source: 'Care Item Info Page',
  events: {
    'Fetch Care Plan Item': paramsProps<ById>(),
    'Discontinue Care Plan': paramsProps<Change<'carePlanItems'>>({
      toast: 'Care Task discontinued successfully',
    }),
    'Delete Care Plan Item': paramsProps<ById>({ toast: 'CarePlanItem deleted successfully!' }),
  },
});
/** All schedules of the item; one without an id is new, one that is missing ends. */
interface WithSchedules {
  schedules?: readonly Partial<CarePlanItemSchedule>[];
}
export const CareItemFormActions = createActionGroup({
  source: 'Care Item Form',
  events: {
    'Create Care Plan Item': paramsProps<New<'carePlanItems', WithSchedules>>(),
    'Update Care Plan Item': paramsProps<Change<'carePlanItems', WithSchedules>>(),
  },
});

/** A task is done on many screens, and taken back there. */
const steps = {
  'Care Task Completed': paramsProps<Change<'careTasks'>>(),
  'Care Task State Reset': paramsProps<Change<'careTasks'>>(),
};
export const DashboardCarePageActions = createActionGroup({
  source: 'Dashboard Care Page',
  events: { 'Get Care Tasks': paramsProps<object>(), ...steps },
});
export const MissedCareTasksPageActions = createActionGroup({
  source: 'Missed Care Tasks Page',
  events: { 'Load Care Tasks': paramsProps<object>(), ...steps },
});
export const CarListPageActions = createActionGroup({
  source: 'Car List Page',
  events: { 'Load Care Tasks': paramsProps<object>(), ...steps },
});
export const CareTaskDetailPageActions = createActionGroup({
  source: 'Care Task Detail Page',
  events: { 'Fetch Care Task': paramsProps<ById>(), ...steps },
});
export const CareTaskInfoPageActions = createActionGroup({
  source: 'Care Task Info Page',
  events: { 'Fetch Care Task': paramsProps<ById>(), ...steps },
});

type Omission = ById &
  Pick<CareTask, 'careTaskOmittedReasonId' | 'omittedNotes'> &
  Partial<Pick<CareTask, 'completedBy' | 'completedAt'>> & { params?: RequestParams };
export const OmitCareTaskFormPageActions = createActionGroup({
  source: 'Omit Care Task Form Page',
  events: {
    'Care Task Omitted': ({ id, params, ...omission }: Omission) => ({
      id,
      changes: { currentState: 'omitted', ...omission },
      params: { query: {}, ...params } as RequestParams,
    }),
  },
});

const screens = [
  DashboardCarePageActions,
  MissedCareTasksPageActions,
  CarListPageActions,
  CareTaskDetailPageActions,
  CareTaskInfoPageActions,
];
const stepsOfAll: EventWith<Change<'careTasks'>>[] = screens.flatMap((page) => [
  page.careTaskCompleted,
  page.careTaskStateReset,
]);

export const careRequests = [
  ask(CarePlanPageActions.loadCarePlanItems).get('carePlanItems', search),
  ask(CarePlanPageActions.getCarePlanItems).get('carePlanItems'),
  ask(CareItemInfoPageActions.fetchCarePlanItem).fetch('carePlanItems'),
  ask(CareItemInfoPageActions.discontinueCarePlan).update('carePlanItems'),
  ask(CareItemInfoPageActions.deleteCarePlanItem).delete('carePlanItems'),
  ask(CareItemFormActions.createCarePlanItem).create('carePlanItems'),
  ask(CareItemFormActions.updateCarePlanItem).update('carePlanItems'),

  ask(DashboardCarePageActions.getCareTasks).get('careTasks', search),
  ask(MissedCareTasksPageActions.loadCareTasks).get('careTasks', search),
  ask(CarListPageActions.loadCareTasks).get('careTasks', search),
  ask(CareTaskDetailPageActions.fetchCareTask).fetch('careTasks'),
  ask(CareTaskInfoPageActions.fetchCareTask).fetch('careTasks'),
  ...stepsOfAll.map((event) => ask(event).update('careTasks')),
  ask(OmitCareTaskFormPageActions.careTaskOmitted).update('careTasks'),
];
