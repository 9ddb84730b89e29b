/*
 * Declares the events with which the care plan and care task pages request records and changes.
 * Each entry ties an event name to one kind of request on one entity, and texts for a toast travel
 * in its `params`. Completing and resetting a task are defined once in `steps` and spread into
 * each page's group, so the pages share the request but each has the events under its own name.
 */
import { CarePlanItemSchedule, CareTask } from '../../data/entities/records';
import { logsOfCareTask } from '../../core/logs/log-types';
import { ask, pageEvents, ById } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';

export const CarePlanPageActions = pageEvents('Care Plan Page', {
  'Load Care Plan Items': ask.search('carePlanItems'),
});
export const CareItemInfoPageActions = pageEvents('Care Item Info Page', {
  'Fetch Care Plan Item': ask.fetch('carePlanItems'),
  'Discontinue Care Plan': ask.update('carePlanItems', {
    params: {
      toast: 'Care Task discontinued successfully',
    },
  }),
  'Activate Care Plan': ask.update('carePlanItems', { params: { toast: 'Care task activated' } }),
});
/** Its schedules in force. */
interface WithSchedules {
  schedules?: readonly Partial<CarePlanItemSchedule>[];
}
/**
 * The second type argument adds `schedules` to the payload of both create and update, so the form
 * can send an item and its schedules in one request.
 */
export const CareItemFormActions = pageEvents('Care Item Form', {
  /** With the people who may have requested the care. */
  'Fetch Resident': ask.fetch('residents'),
  'Load Issuer': ask.load('medicalProfessionals'),
  'Create Care Plan Item': ask.create<'carePlanItems', WithSchedules>('carePlanItems'),
  'Update Care Plan Item': ask.update<'carePlanItems', WithSchedules>('carePlanItems'),
});

/** The relations that a row shows. */
export const careTaskRelations: object = {
  carePlanItem: true,
  carePlanItemSchedule: true,
  ...logsOfCareTask,
};

/** Tasks are completed and reset on several screens. */
const steps = {
  'Care Task Completed': ask.update('careTasks'),
  'Care Task State Reset': ask.update('careTasks'),
};
export const DashboardCarePageActions = pageEvents('Dashboard Care Page', {
  'Get Care Tasks': ask.search('careTasks'),
  ...steps,
});
export const MissedCareTasksPageActions = pageEvents('Missed Care Tasks Page', {
  'Load Care Tasks': ask.search('careTasks'),
  'Get Care Plan Items': ask.search('carePlanItems'),
  ...steps,
});
export const CarListPageActions = pageEvents('Car List Page', { 'Load Care Tasks': ask.search('careTasks'), ...steps });
export const CareTaskDetailPageActions = pageEvents('Care Task Detail Page', {
  'Fetch Care Task': ask.fetch('careTasks'),
  ...steps,
});
export const CareTaskInfoPageActions = pageEvents('Care Task Info Page', {
  'Fetch Care Task': ask.fetch('careTasks'),
  ...steps,
});

/**
 * Who omitted the task and when may be left out; the payload then has no such keys and the change
 * doesn't mention them.
 */
type Omission = ById &
  Pick<CareTask, 'careTaskOmittedReasonId' | 'omittedNotes'> &
  Partial<Pick<CareTask, 'completedBy' | 'completedAt'>> & { params?: RequestParams };
export const OmitCareTaskFormPageActions = pageEvents('Omit Care Task Form Page', {
  'Care Task Omitted': ask.update('careTasks', {
    // Separates the id and the request's params from the rest, which becomes the change. For
    // example, `{ id: '7', omittedNotes: 'asleep' }` gives the id '7' and the changes `{
    // currentState: 'omitted', omittedNotes: 'asleep' }`. The query is empty unless the caller's
    // `params` bring their own, which then replaces it whole.
    payload: ({ id, params, ...omission }: Omission) => ({
      id,
      changes: { currentState: 'omitted', ...omission },
      params: { query: {}, ...params } as RequestParams,
    }),
  }),
});
