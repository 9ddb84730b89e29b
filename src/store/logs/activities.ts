/*
 * Declares the requests that the activity pages and modals make, and the selectors for activities,
 * their logs and the residents who attended. Pages dispatch the events and read the results
 * through the selectors. Logs and attendances also come grouped by a key, so that a screen can
 * look up what belongs together instead of filtering the whole list.
 */
import { Activity } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { selectGroups } from '../shared/indexes';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';

export const ActivitiesListPageActions = pageEvents('Activities List Page', {
  'Load Activities': ask.load('activities'),
  'Delete Activity': ask.delete('activities'),
});
export const ActivitiesFormPageActions = pageEvents('Activities Form Page', {
  /** One activity, or a list from the rows of the form. */
  'Create Activity': ask.create('activities', {
    payload: paramsProps<{ activity: Partial<Activity> | readonly Partial<Activity>[] }>(),
  }),
  'Update Activity': ask.update('activities'),
});
/** The other events of this form are in `logActions.activity`. */
export const ActivityLogModalActions = pageEvents('Activity Log Modal', {
  'Get Activity Logs': ask.search('activityLogs'),
  'Get Residents': ask.search('residents'),
});
export const ActivityLogInfoModalActions = pageEvents('Activity Log Info Modal', {
  'Get Residents': ask.search('residents'),
});

const logs = entitySelectors('activityLogs');
const attendances = entitySelectors('activityResidents');

export const ActivitiesSelectors = entitySelectors('activities');
export const ActivityLogsSelectors = {
  ...logs,
  /** Logs that were recorded together, one for each activity. */
  selectAllGroupedByBatchId: selectGroups(logs.selectAll, 'batchId'),
};
/**
 * An attendance has both a resident and a log, so it is grouped both ways: what one resident
 * attended, and who attended one log.
 */
export const ActivityResidentsSelectors = {
  ...attendances,
  selectAllGroupedByResidentId: selectGroups(attendances.selectAll, 'residentId'),
  selectAllGroupedByActivityLogId: selectGroups(attendances.selectAll, 'activityLogId'),
};
