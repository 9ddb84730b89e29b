import { createSelector } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../core/logs/log-types';
import { ResidentLogType } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, pageEvents, pageEvent } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { selectAllByParam } from '../shared/route-selectors';
import { Index, selectGroups } from '../medications/indexes';
import { LogsOfDays } from '../shared/payloads';
import { forEveryLog, LogId } from './log-events';

/** What the cards of the overview are computed from. */
const fields: Record<Exclude<LogId, 'activity'>, readonly string[]> = {
  behavior: ['behaviorId', 'occurrences'],
  bp: ['diastolic', 'systolic', 'pulse'],
  bs: ['level'],
  bodyCheck: [],
  bm: ['bmSizeId', 'bmTextureId'],
  food: ['mealTypeId', 'amount'],
  mood: ['mood'],
  oxygen: ['level', 'pulse'],
  position: ['fromPositionId', 'toPositionId', 'fromSideId', 'toSideId'],
  seizure: ['duration'],
  shower: ['wasGiven'],
  sleep: ['hoursAwake', 'hoursAsleep', 'timesUp'],
  temp: ['temperature'],
  urine: ['amount', 'measurementId'],
  water: ['amount'],
  weight: ['weight'],
};

function queryOf(type: LogId, { residentId, startDate, endDate }: LogsOfDays) {
  const days = { $between: [startDate, endDate] };
  if (type === 'activity')
    return {
      $select: ['activityResidents.id', 'residentId', 'activityLogId'],
      $joinRelation: { activityLog: true },
      $eager: { activityLog: true },
      'activityLog.startAt': days,
      residentId,
    };
  return {
    $select: ['id', 'residentId', 'recordAt', ...fields[type]],
    ...(type === 'bodyCheck' && { $eager: { observations: true } }),
    recordAt: days,
    residentId,
  };
}

const getLogsOf = (type: LogId) =>
  pageEvent(
    `[Logs Page] Get ${type === 'activity' ? 'Activity Residents' : `${logDetails[type].name} Logs`}`,
    ask.search(type === 'activity' ? 'activityResidents' : logDetails[type].table, {
      payload: (days: LogsOfDays) => ({ params: { query: queryOf(type, days) } as RequestParams }),
    }),
  );

export const LogsPageActions = {
  getLogs: forEveryLog<Record<LogId, ReturnType<typeof getLogsOf>>>(getLogsOf),
  ...pageEvents('Logs Page', {
    'Get Resident Log Types': ask.search('residentLogTypes'),
    'Turn On Log': ask.create('residentLogTypes'),
    'Turn Off Log': ask.delete('residentLogTypes', {
      payload: ({ id, residentId, logTypeId }: Pick<ResidentLogType, 'id' | 'residentId' | 'logTypeId'>) => ({
        id,
        params: { query: { residentId, logTypeId } },
      }),
    }),
  }),
};

const logTypes = entitySelectors('residentLogTypes');

/** The types of logs that are offered for a resident. */
export const ResidentLogTypesSelectors = {
  ...logTypes,
  selectResidentLogTypes: selectAllByParam(logTypes.selectAll, 'residentId'),
  selectResidentLogTypesByResident: selectGroups(logTypes.selectAll, 'residentId'),
  selectVisibleLogsByResident: createSelector(logTypes.selectAll, (all): Index<Partial<Record<LogTypeId, true>>> => {
    const visible: Record<string, Partial<Record<LogTypeId, true>>> = {};
    for (const { residentId, logTypeId } of all) (visible[residentId] ??= {})[logTypeId] = true;
    return visible;
  }),
};
