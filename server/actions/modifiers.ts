/*
 * Narrows lists and works out figures on the server for queries that name a modifier. A `where`
 * turns its arguments into conditions, while an `answer` gets the reader and the rest of the query
 * and builds the whole result itself. The counts of doses, medication times and bowel movement
 * logs first ask `reader.sees`, so that a user without access gets no figures. Nothing is written
 * here, and times are compared with the clock at the moment of the query.
 */
import { DateTime } from 'luxon';
import { dueWithoutHold } from '../../src/core/doses/pauses.ts';
import { lastMovements } from '../../src/core/logs/last-movements.ts';
import type { BehaviorLog, Medication, Resident } from '../../src/data/entities/records.ts';
import { hasLeft } from '../../src/core/helpers/has-left.ts';
import type { Area } from '../records/areas.ts';
import type { Reader } from '../records/reader.ts';
import { narrowed, type Fields } from '../records/relations.ts';

/** Modifiers: named conditions and counts, used as `$modify` in a query or on a nested relation. */

const active = { where: () => ({ isActive: true }) };

/** Limits a list to a group of residents. The app sends "any" for no group. */
const ofGroup = (members: string) => ({
  // A missing argument counts as "any" and adds no condition. For a group 'g1',
  // `ofGroup('residentGroupMembers')` gives `{ 'residentGroupMembers.residentGroupId': 'g1' }`.
  where: (groupId = 'any') => (groupId === 'any' ? {} : { [`${members}.residentGroupId`]: groupId }),
});
/**
 * Tasks have no group of their own, so the path goes through their resident.
 */
const dueForGroup = ofGroup('resident:residentGroupMembers');

type Rating = 'occurrences' | 'duration' | 'severityRating';
/**
 * A log without a value adds 0 here, whereas `average` leaves it out.
 */
const sum = (logs: BehaviorLog[], field: Rating) => logs.reduce((total, log) => total + (log[field] ?? 0), 0);
function average(logs: BehaviorLog[], field: Rating) {
  // Unrated logs must not pull the average down: durations of 10, null and 20 give 30 / 2 = 15,
  // not 10. A rating of 0 does count. Without any rated log the result is null, as dividing by 0
  // would give NaN.
  const rated = logs.filter((log) => log[field] !== null);
  return rated.length ? sum(rated, field) / rated.length : null;
}

/** Counts the doses of a medication between two days, of all its versions, if the user may view them. */
function doses(reader: Reader, { batchId, isPrn }: Medication, start: string, end: string) {
  // Both ends belong to the range.
  const within = { $gte: start, $lte: end };
  const tasks = (...states: string[]) => ({ currentState: { $in: states }, scheduledFor: within });
  // Undefined means that the user may not see these records, which differs from a count of 0. The
  // batch id is shared by all versions of a prescription, so doses of earlier ones are included.
  const count = (key: 'medicationTasks' | 'prns', query: Fields) =>
    reader.sees(key) ? reader.count(key, { ...query, medicationBatchId: batchId }) : undefined;
  // `$and` is needed because both parts set a condition on `scheduledFor`: merged into one object,
  // the second would overwrite the first and the range would be lost. Doses of the range that are
  // still ahead aren't missed yet.
  const missed = {
    $and: [tasks('created', 'pop'), { scheduledFor: { $lt: new Date().toISOString() } }],
    ...dueWithoutHold,
  };
  const prns = { givenAt: within };
  // For a PRN medication, `missedCount` means something else: the doses that were given but have
  // no response yet. It and `prnResponsesCount` therefore add up to `givenPrnsCount`.
  return {
    passedCount: count('medicationTasks', tasks('pass')),
    omittedCount: count('medicationTasks', tasks('omit', 'popOmitted', 'passOmitted')),
    missedCount: isPrn ? count('prns', { ...prns, response: null }) : count('medicationTasks', missed),
    givenPrnsCount: count('prns', prns),
    prnResponsesCount: count('prns', { ...prns, response: { $ne: null } }),
  };
}

/** What the lists of documents show: of people who have left, only what is due after a resident's death. */
const tracked = {
  $or: [
    { residentId: null, facilityUserId: null },
    { 'facilityUser.employmentStatus': { $nin: hasLeft } },
    { 'resident.statusId': 'active' },
    { 'resident.statusId': 'deceased', 'template.requirement': 'residentDeceased' },
  ],
};

export default {
  records: {
    residents: {
      modifiers: {
        residentGroup: ofGroup('residentGroupMembers'),
        withMedTasks: {
          answer(reader, query, start: string, end: string) {
            if (!reader.sees('medicationTasks')) return [];
            const range = { scheduledFor: { $gte: start, $lte: end } };
            const tasks = reader.list('medicationTasks', { ...range, $select: ['residentId', 'scheduledFor'] });
            // Starts from the tasks, so residents without one in the range don't appear.
            const times = Map.groupBy(tasks, (task) => task.residentId);
            const due = narrowed(query, { id: { $in: [...times.keys()] } });
            const residents = reader.list('residents', { $sort: { firstName: 1, lastName: 1 }, ...due });
            // The lookup can't fail, because `due` admits only ids that are keys of `times`.
            return residents.map((one) => ({ ...one, times: times.get(one.id)!.map((task) => task.scheduledFor) }));
          },
        },
        /** Active residents who moved in before the given time, and have no log of a bowel movement although they should. */
        withoutBmLog: {
          // `$limit` and `$skip` are taken out of the query because residents are filtered after
          // they are listed. Paging earlier would cut pages short and make `total` wrong.
          answer(reader, { $limit = 100, $skip = 0, ...query }, cutOff: string) {
            if (!reader.sees('bmLogs')) return [];
            const recorded = { statusId: 'active', 'residentLogTypes.logTypeId': 'bm' };
            // Without an admission date, the time when the resident was created stands in for it.
            const isHere = ({ admissionDate, createdAt }: Resident) =>
              Date.parse(admissionDate ?? createdAt) < Date.parse(cutOff);
            // The date is checked first, which spares a count of logs for residents who came
            // later. One log of whatever age is enough to drop a resident.
            const never = reader
              .list('residents', narrowed(query, recorded))
              .filter((one) => isHere(one) && !reader.count('bmLogs', { residentId: one.id }));
            // With 250 residents found, a skip of 200 and a limit of 100, `total` is 250 and
            // `data` holds the last 50.
            return { total: never.length, limit: $limit, skip: $skip, data: never.slice($skip, $skip + $limit) };
          },
        },
      },
    },
    medicationTasks: { modifiers: { residentGroup: dueForGroup } },
    careTasks: { modifiers: { residentGroup: dueForGroup } },
    carePlanItems: { modifiers: { active } },
    carePlanItemSchedules: { modifiers: { active } },
    medicationSchedules: { modifiers: { active } },
    medications: {
      modifiers: {
        forMarList: {}, // the app needs fewer columns here, but accepts all
        metrics: { add: doses },
      },
    },
    medicationInventoryItems: {
      modifiers: {
        notEmpty: { where: () => ({ emptyOn: null }) },
        notEmptyOrCurrent: { where: () => ({ $or: [{ emptyOn: null }, { isCurrent: true }] }) },
      },
    },
    behaviors: {
      modifiers: {
        metrics: {
          answer: (reader, query, residentId: string, start: string, end: string) =>
            reader.list('behaviors', { ...query, residentId }).map(({ id }) => {
              // A behavior without logs in the range still gets its entry, with 0 for both `count`
              // and `occurrences`, and null for the averages.
              const logs = reader.list('behaviorLogs', { behaviorId: id, recordAt: { $gte: start, $lte: end } });
              return {
                id,
                count: logs.length,
                occurrences: sum(logs, 'occurrences'),
                averageDuration: average(logs, 'duration'),
                averageSeverityRating: average(logs, 'severityRating'),
              };
            }),
        },
      },
    },
    bmLogs: {
      modifiers: {
        /** Last bowel movement of each active resident, or the first log without one, if it was before the given time. */
        maxRecordedAt: {
          answer(reader, { $limit = 100, $skip = 0, ...query }, cutOff: string) {
            const recorded = { 'resident.statusId': 'active', 'resident:residentLogTypes.logTypeId': 'bm' };
            const logs = reader.list('bmLogs', narrowed(query, recorded));
            // The cut-off is brought into UTC ISO form first; a text that isn't a date throws
            // here. Paging comes after this step, as `total` has to count the late ones only.
            const late = lastMovements(logs, new Date(cutOff).toISOString());
            return { total: late.length, limit: $limit, skip: $skip, data: late.slice($skip, $skip + $limit) };
          },
        },
      },
    },
    documents: {
      modifiers: {
        /** Numbers of documents that are due now or within some weeks, as texts. */
        dashboardMetrics: {
          answer(reader, query, weeks: number) {
            const now = new Date().toISOString();
            // Begins just after `now`, so that a date equal to `now` is urgent and not also
            // upcoming.
            const soon = { $gt: now, $lte: DateTime.now().plus({ weeks }).toISO() };
            const open = { status: { $ne: 'complete' } };
            const count = (conditions: Fields) =>
              String(reader.count('documents', narrowed(query, conditions, tracked, { isCurrentVersion: true })));
            // The counts can overlap and needn't add up to `total`. Completing a document settles
            // its `dueAt` but not its `expiresAt`: a complete one that has expired is in both
            // `completeCount` and `urgentCount`.
            const data = {
              completeCount: count({ status: 'complete' }),
              urgentCount: count({ $or: [{ expiresAt: { $lte: now } }, { dueAt: { $lte: now }, ...open }] }),
              upcomingCount: count({ $or: [{ expiresAt: soon }, { dueAt: soon, ...open }] }),
              total: count({}),
            };
            return { data };
          },
        },
      },
    },
  },
} satisfies Area;
