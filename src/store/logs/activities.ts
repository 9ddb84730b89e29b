import { createActionGroup } from '@ngrx/store';
import { Activity } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, search } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';

export const ActivitiesListPageActions = createActionGroup({
  source: 'Activities List Page',
  events: { 'Load Activities': paramsProps<object>(), 'Delete Activity': paramsProps<ById>() },
});
export const ActivitiesFormPageActions = createActionGroup({
  source: 'Activities Form Page',
  events: {
    /** One, or one for each row of the form. */
    'Create Activity': paramsProps<{ activity: Partial<Activity> | readonly Partial<Activity>[] }>(),
    'Update Activity': paramsProps<Change<'activities'>>(),
  },
});
/** The rest of what this form does is in `logActions.activity`. */
export const ActivityLogModalActions = createActionGroup({
  source: 'Activity Log Modal',
  events: { 'Get Activity Logs': paramsProps<object>(), 'Get Residents': paramsProps<object>() },
});
export const ActivityLogInfoModalActions = createActionGroup({
  source: 'Activity Log Info Modal',
  events: { 'Get Residents': paramsProps<object>() },
});

export const activityRequests = [
  ask(ActivitiesListPageActions.loadActivities).load('activities'),
  ask(ActivitiesListPageActions.deleteActivity).delete('activities'),
  ask(ActivitiesFormPageActions.createActivity).create('activities'),
  ask(ActivitiesFormPageActions.updateActivity).update('activities'),
  ask(ActivityLogModalActions.getActivityLogs).get('activityLogs', search),
  ask(ActivityLogModalActions.getResidents).get('residents', search),
  ask(ActivityLogInfoModalActions.getResidents).get('residents', search),
];

const logs = entitySelectors('activityLogs');
const attendances = entitySelectors('activityResidents');

export const ActivitiesSelectors = entitySelectors('activities');
export const ActivityLogsSelectors = {
  ...logs,
  /** Written together, one for each activity. */
  selectAllGroupedByBatchId: selectGroups(logs.selectAll, 'batchId'),
};
export const ActivityResidentsSelectors = {
  ...attendances,
  selectAllGroupedByResidentId: selectGroups(attendances.selectAll, 'residentId'),
  selectAllGroupedByActivityLogId: selectGroups(attendances.selectAll, 'activityLogId'),
};
