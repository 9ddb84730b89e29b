import { BadRequest } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { careTaskStates } from '../../src/core/lookups/care.ts';
import type { CareTask } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { occurrences } from '../../src/core/time/occurrences.ts';
import { sentence } from '../records/outdated.ts';
import type { Body, Found } from '../records/query-types.ts';
import { readTime } from '../records/read-time.ts';
import { isChanged } from '../records/relations.ts';
import { createTasks, removeTasks } from '../records/task-batches.ts';

const withItem = { $eager: { carePlanItem: { resident: true } } } as const;
type Schedule = Found<'carePlanItemSchedules', typeof withItem>;

const ahead = { days: 14 };
/** A schedule entered late gets tasks for this long ago, so that they can still be documented. */
const back = { days: 31 };

/** Creates and removes tasks from a moment on to match the schedules. Completed and omitted tasks stay. */
function plan(call: Call, schedules: Schedule[], since: DateTime) {
  const now = call.now();
  const ids = schedules.map(({ id }) => id);
  const query = { carePlanItemScheduleId: { $in: ids }, scheduledFor: { $gte: since.toISO() } };
  const tasks = Map.groupBy(call.list('careTasks', query), (task) => task.carePlanItemScheduleId);
  const [unwanted, missing]: [string[], Body<'careTasks'>[]] = [[], []];
  for (const { carePlanItem: item, ...schedule } of schedules) {
    const isOn = schedule.isActive && item?.isActive && item.resident?.statusId === 'active';
    const wanted = new Set(isOn ? occurrences(schedule, since, now.plus(ahead).endOf('day')) : []);
    for (const { id, scheduledFor, currentState } of tasks.get(schedule.id) ?? []) {
      const wasDue = !isOn && scheduledFor <= now.toUTC().toISO()!; // it was due before it was deactivated
      if (!wanted.delete(scheduledFor) && currentState === 'scheduled' && !wasDue) unwanted.push(id);
    }
    const of = { residentId: item?.residentId, carePlanItemId: item?.id, carePlanItemScheduleId: schedule.id };
    missing.push(...[...wanted].map((scheduledFor) => ({ ...of, scheduledFor })));
  }
  removeTasks(call, 'careTasks', { id: { $in: unwanted } });
  createTasks(call, 'careTasks', missing);
}

const planLater = (call: Call, id: string, since: DateTime) =>
  call.atEnd(`care tasks ${id}`, () => plan(call, call.list('carePlanItemSchedules', { id, ...withItem }), since));

function planAll(call: Call) {
  const on = { isActive: true, 'carePlanItem.isActive': true, 'carePlanItem:resident.statusId': 'active' } as const;
  plan(call, call.list('carePlanItemSchedules', { ...on, ...withItem }), call.now().startOf('day'));
}

/** "Dana Ortiz completed Mouth care at 8:05 AM." */
function lastChange(call: Call, { completedBy, completedAt, currentState, carePlanItemId, ...task }: CareTask) {
  const [item] = call.list('carePlanItems', { id: carePlanItemId });
  const did = currentState === 'scheduled' ? 'reopened' : currentState;
  return sentence(call, completedBy ?? task.updatedBy, `${did} ${item?.name}`, completedAt ?? task.updatedAt);
}

export default {
  records: {
    carePlanItems: {
      defaults: { isActive: true },
      rule(call, before, after) {
        if (!before || !isChanged(before, after, 'isActive')) return;
        for (const { id } of call.list('carePlanItemSchedules', { carePlanItemId: after.id }))
          planLater(call, id, call.now().startOf('day'));
      },
    },
    carePlanItemSchedules: {
      defaults: { isActive: true, interval: 1 },
      rule(call, before, after) {
        if (!Number.isInteger(after.interval) || after.interval < 1) throw new BadRequest('The interval is at least 1');
        if (after.typeId === 'allday' && after.times.length > 59)
          throw new BadRequest('There can be at most 59 all-day tasks a day');
        const odd = after.times?.find(({ time }) => !/^\d\d:\d\d$/.test(time));
        if (odd) throw new BadRequest(`Invalid time: ${odd.time}`);
        after.times = after.times?.toSorted((a, b) => a.time.localeCompare(b.time));
        const today = call.now().startOf('day');
        const inZone = (time: unknown) => readTime(time, today.zone, "Enter the schedule's start date");
        const start = inZone(after.dtstart);
        const end = after.until ? inZone(after.until) : today;

        // new times apply from today: the past was planned differently
        const since = after.dtstart === before?.dtstart ? today : DateTime.max(start, today.minus(back));
        planLater(call, after.id, DateTime.min(since, end));
        if (call.options.$scheduleChanges?.[after.id] !== 'delete') return;
        const outdated = { currentState: 'scheduled', scheduledFor: { $lt: after.dtstart } } as const;
        call.atEnd(`outdated care tasks ${after.id}`, () =>
          removeTasks(call, 'careTasks', { ...outdated, carePlanItemScheduleId: after.id }),
        );
      },
      removal(call, { id }) {
        call.atEnd(`care tasks ${id}`, () => removeTasks(call, 'careTasks', { carePlanItemScheduleId: id }));
      },
    },
    careTasks: {
      lastChange,
      defaults: { currentState: 'scheduled' },
      fixed: ['carePlanItemId', 'carePlanItemScheduleId', 'scheduledFor'],
      past: ['completedAt'],
      rule(call, before, after, changes) {
        const state = after.currentState;
        if (!Object.hasOwn(careTaskStates, state)) throw new BadRequest(`Invalid care task state "${state}"`);
        if (!('currentState' in changes)) return;
        const isDone = state !== 'scheduled';
        // a repeated state keeps who and when
        const { completedBy, completedAt } = before?.currentState === state ? { ...before, ...changes } : changes;
        after.completedBy = isDone ? (completedBy ?? call.author) : null;
        after.completedAt = isDone ? (completedAt ?? new Date().toISOString()) : null;
        if (state === 'omitted' && !after.careTaskOmittedReasonId && !call.session.isServer)
          throw new BadRequest('Enter a reason for the omission');
        if (state !== 'omitted') Object.assign(after, { careTaskOmittedReasonId: null, omittedNotes: null });
      },
    },
  },
  /** Keeps two weeks of tasks planned. */
  everyDay: planAll,
} satisfies Area;
