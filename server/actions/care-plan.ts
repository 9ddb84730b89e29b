import { BadRequest } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { careTaskStates } from '../../src/core/lookups/care.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { occurrences } from '../records/occurrences.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { createTasks, removeTasks } from '../records/task-batches.ts';

const ahead = { days: 14 };
/** Who enters a schedule late can still fill in what was done since then; nobody does that for longer ago. */
const back = { days: 31 };

/** Makes the tasks since a moment those that the schedules want now. What was completed or omitted stays. */
function plan(call: Call, schedules: Entry[], since: DateTime) {
  const now = call.now();
  const ids = schedules.map(({ id }) => id);
  const query = { carePlanItemScheduleId: { $in: ids }, scheduledFor: { $gte: since.toISO() } };
  const tasks = Map.groupBy(call.list('careTasks', query), (task) => task['carePlanItemScheduleId']);
  const [unwanted, missing]: [string[], Fields[]] = [[], []];
  for (const { carePlanItem: item, ...schedule } of schedules) {
    const isOn = schedule['isActive'] && item?.isActive && item.resident?.statusId === 'active';
    const wanted = new Set(isOn ? occurrences(schedule, since, now.plus(ahead).endOf('day')) : []);
    for (const { id, scheduledFor, currentState } of tasks.get(schedule.id) ?? []) {
      const wasDue = !isOn && scheduledFor <= now.toUTC().toISO()!; // before it was switched off
      if (!wanted.delete(scheduledFor) && currentState === 'scheduled' && !wasDue) unwanted.push(id);
    }
    const of = { residentId: item?.residentId, carePlanItemId: item?.id, carePlanItemScheduleId: schedule.id };
    missing.push(...[...wanted].map((scheduledFor) => ({ ...of, scheduledFor })));
  }
  removeTasks(call, 'careTasks', { id: { $in: unwanted } });
  createTasks(call, 'careTasks', missing);
}

const withItem = { $eager: { carePlanItem: { resident: true } } };
const planLater = (call: Call, id: string, since: DateTime, outdated?: Fields) =>
  call.atEnd(`care tasks ${id}`, () => {
    if (outdated) removeTasks(call, 'careTasks', outdated);
    plan(call, call.list('carePlanItemSchedules', { id, ...withItem }), since);
  });

function planAll(call: Call) {
  const on = { isActive: true, 'carePlanItem.isActive': true, 'carePlanItem:resident.statusId': 'active' };
  plan(call, call.list('carePlanItemSchedules', { ...on, ...withItem }), call.now().startOf('day'));
}

/** The day that the tasks of each facility were last made on, for each running server. */
const plannedOn = new WeakMap<Call['database'], Map<string | null, string | null>>();

export default {
  records: {
    carePlanItems: {
      rule(call, before, after) {
        if (!after) return;
        after['isActive'] ??= true;
        if (!before || before['isActive'] === after['isActive']) return;
        for (const { id } of call.list('carePlanItemSchedules', { carePlanItemId: after.id }))
          planLater(call, id, call.now().startOf('day'));
      },
    },
    carePlanItemSchedules: {
      rule(call, before, after) {
        const tasks = { carePlanItemScheduleId: (after ?? before)!.id };
        if (!after) return call.atEnd(`care tasks ${before!.id}`, () => removeTasks(call, 'careTasks', tasks));
        const times: Fields[] = after['times'] ?? [];
        const odd = times.find(({ time }) => !/^\d\d:\d\d$/.test(time));
        if (odd) throw new BadRequest(`Not a time: ${odd['time']}`);
        const today = call.now().startOf('day');
        const inZone = (time: unknown) => DateTime.fromISO(String(time), { zone: today.zone });
        const [start, end] = [inZone(after['dtstart']), after['until'] ? inZone(after['until']) : today];
        if (!start.isValid || !end.isValid) throw new BadRequest('A schedule needs a day on which it starts');
        after['isActive'] ??= true;

        // other times hold from today: nobody has to account for a past that was planned otherwise
        const since = after['dtstart'] === before?.['dtstart'] ? today : DateTime.max(start, today.minus(back));
        const earlier = { ...tasks, currentState: 'scheduled', scheduledFor: { $lt: after['dtstart'] } };
        const isOutdated = call.options['$scheduleChanges']?.[after.id] === 'delete';
        planLater(call, after.id, DateTime.min(since, end), isOutdated ? earlier : undefined);
      },
    },
    facilitySettings: {
      /** In another time zone, 8:00 is another moment. */
      rule(call, before, after) {
        const [old, now] = [before, after].map((setting) => setting?.['jsonValue']?.value);
        if (after?.['code'] === 'general.location.timezone' && before && old !== now)
          call.atEnd('care tasks', () => planAll(call));
      },
    },
    careTasks: {
      rule({ session }, _, after, changes) {
        if (!after) return;
        const state = (after['currentState'] ??= 'scheduled');
        if (!Object.hasOwn(careTaskStates, state)) throw new BadRequest(`A care task is never "${state}"`);
        if (!('currentState' in changes)) return;
        const isDone = state !== 'scheduled';
        after['completedBy'] = isDone ? (changes['completedBy'] ?? session.facilityUserId) : null;
        if (!isDone) after['completedAt'] = null;
        else if (!changes['completedAt']) after['completedAt'] = new Date().toISOString();
        if (state !== 'omitted') Object.assign(after, { careTaskOmittedReasonId: null, omittedNotes: null });
      },
    },
  },
  /** At the start and with each new day: always two weeks ahead. */
  everyMinute(call) {
    const { facilityId } = call.session;
    const today = call.now().toISODate();
    const days = plannedOn.get(call.database) ?? new Map();
    if (days.get(facilityId) === today) return;
    plannedOn.set(call.database, days.set(facilityId, today));
    planAll(call);
  },
} satisfies Area;
