/*
 * Defines the requests of the logs page and the selectors for the types of logs that are turned
 * on. Loading logs goes through one action for each type, whose payload turns a resident and a
 * range of days into a query. Activities take a separate path throughout: they are searched
 * through their participants, because a resident is linked to an activity only there.
 */
import { createSelector } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../core/logs/log-types';
import { utcTexts } from '../../core/time/date-range-filter';
import { ResidentLogType } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents, pageEvent } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { Query } from '../../data/server/service';
import { selectAllByParam } from '../shared/route-selectors';
import { Index, selectGroups } from '../shared/indexes';
import { LogsOfDays, withQuery } from '../shared/payloads';
import { forEveryLog, LogId } from './log-events';

/**
 * Queries the logs of some days. They have all fields, because they can be corrected later. An activity belongs to the
 * day on which it took place, and to every participant.
 */
export function queryOfDays(type: LogTypeId, { residentId, dateRange }: LogsOfDays): Query {
  const days = { $between: utcTexts(dateRange) };
  // The search runs on the participants, so residentId matches each of them. The day is a field of
  // the activity log, which has to be joined before the query can filter by it.
  if (type === 'activity')
    return {
      $joinRelation: { activityLog: true },
      $eager: { activityLog: { facilityUser: true, activityResidents: { resident: true } } },
      'activityLog.startAt': days,
      residentId,
    };
  // Takes what is nested under the first key of eager, because this query starts at the log
  // itself. A value that is not an object has nothing to nest, so only facilityUser is loaded.
  const [relations] = Object.values(logDetails[type].eager);
  return {
    $eager: { facilityUser: true, ...(typeof relations === 'object' && relations) },
    $sort: { recordAt: -1 },
    recordAt: days,
    residentId,
  };
}

/**
 * The table chosen here has to agree with the branch in queryOfDays, since the two queries filter
 * on fields of different tables.
 */
const getLogsOf = (type: LogId) =>
  pageEvent(
    `[Logs Page] Get ${type === 'activity' ? 'Activity Residents' : `${logDetails[type].name} Logs`}`,
    ask.search(type === 'activity' ? 'activityResidents' : logDetails[type].table, {
      payload: (days: LogsOfDays) => ({ params: { query: queryOfDays(type, days) } as RequestParams }),
    }),
  );

/**
 * The resident and the type are sent in the query next to the id.
 */
type TurnOff = Pick<ResidentLogType, 'id' | 'residentId' | 'logTypeId'> & { params?: RequestParams };

export const LogsPageActions = {
  getLogs: forEveryLog<Record<LogId, ReturnType<typeof getLogsOf>>>(getLogsOf),
  ...pageEvents('Logs Page', {
    'Get Resident Log Types': ask.search('residentLogTypes'),
    'Turn On Log': ask.create('residentLogTypes'),
    'Turn Off Log': ask.delete('residentLogTypes', {
      payload: ({ id, residentId, logTypeId, params }: TurnOff) => ({
        id,
        params: withQuery({ residentId, logTypeId }, params),
      }),
    }),
  }),
};

const logTypes = entitySelectors('residentLogTypes');

/** The types of logs that are turned on for a resident. */
export const ResidentLogTypesSelectors = {
  ...logTypes,
  selectResidentLogTypes: selectAllByParam(logTypes.selectAll, 'residentId'),
  selectResidentLogTypesByResident: selectGroups(logTypes.selectAll, 'residentId'),
  selectVisibleLogsByResident: createSelector(logTypes.selectAll, (all): Index<Partial<Record<LogTypeId, true>>> => {
    const visible: Record<string, Partial<Record<LogTypeId, true>>> = {};
    // Rows for r1 with bp and food give r1: { bp: true, food: true }, and a repeated row changes
    // nothing. A resident without rows has no entry at all, so readers must expect undefined.
    for (const { residentId, logTypeId } of all) (visible[residentId] ??= {})[logTypeId] = true;
    return visible;
  }),
};
