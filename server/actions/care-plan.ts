/*
 * Checks and completes care plan items, their schedules and their care tasks as they are written,
 * and has tasks planned to match. Rules change `after` in place before it is stored and throw
 * BadRequest for what can't stand. Tasks aren't planned inside a rule: a changed schedule, or an
 * item switched on or off, goes to planLater, which plans at the end of the call. The daily run
 * plans the schedules of active items of active residents in the same way.
 */
import { BadRequest } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { careTaskStates } from '../../src/core/lookups/care.ts';
import type { CarePlanItemSchedule, CareTask } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { sentence } from '../records/outdated.ts';
import { isTimeOfDay, readTime } from '../records/read-time.ts';
import { isChanged } from '../records/relations.ts';
import { removeTasks } from '../records/task-batches.ts';
import { askIfRenamed } from './logs/renamed.ts';
import { planAll, planLater } from './care-plan/plan.ts';
import { NO_START, saveSchedules } from './care-plan/schedules.ts';

/** A schedule entered late gets tasks for this long ago, so that they can still be documented. */
const back = { days: 31 };

/**
 * The times of an all-day schedule, "00:01" and "00:02", only count its tasks. If one person makes a schedule all-day, or no
 * longer so, while another changes its times, both kinds come together: those that fit count.
 */
function fittingTimes(before: CarePlanItemSchedule | null, { typeId, times }: CarePlanItemSchedule) {
  // Counters are known from the stored schedule. If "00:01" and "00:02" were stored as all-day and
  // "00:01", "00:02" and "08:00" now come in as specific times, only "08:00" is left. If nothing
  // fits, the times stay as they came.
  const counters = before?.typeId === 'allday' ? before.times.map(({ time }) => time) : [];
  const fitting = times.filter(({ time }) => (typeId === 'allday' ? time < '01:00' : !counters.includes(time)));
  return fitting.length ? fitting : times;
}

/** "Dana Ortiz completed Mouth care at 8:05 AM." */
function lastChange(call: Call, { completedBy, completedAt, currentState, carePlanItemId, ...task }: CareTask) {
  const [item] = call.list('carePlanItems', { id: carePlanItemId });
  const did = currentState === 'scheduled' ? 'reopened' : currentState;
  // A reopened task has neither completedBy nor completedAt, since its rule sets both to null, so
  // the last update tells who and when.
  return sentence(call, completedBy ?? task.updatedBy, `${did} ${item?.name}`, completedAt ?? task.updatedAt);
}

export default {
  records: {
    carePlanItems: {
      refusesRivals: true,
      defaults: { isActive: true },
      body: { schedules: saveSchedules },
      rule(call, before, after) {
        const done = { carePlanItemId: after.id, currentState: { $ne: 'scheduled' } } as const;
        askIfRenamed(call, [before, after], 'care task', () => call.count('careTasks', done), 'end this one');
        // A new item needs nothing here, because the rule of each of its schedules calls
        // planLater. Switching isActive writes no schedule, yet it decides which tasks are wanted,
        // so every schedule of the item is planned again.
        if (!before || !isChanged(before, after, 'isActive')) return;
        for (const schedule of call.list('carePlanItemSchedules', { carePlanItemId: after.id }))
          planLater(call, schedule, call.now());
      },
    },
    carePlanItemSchedules: {
      defaults: { isActive: true, interval: 1 },
      rule(call, before, after) {
        if (!Number.isInteger(after.interval) || after.interval < 1) throw new BadRequest('The interval is at least 1');
        if (after.times) after.times = fittingTimes(before, after);
        // All-day tasks take one minute each, from 00:01 to 00:59. A sixtieth would reach 01:00,
        // which no longer counts as all-day. Leftover times must be dropped before this, or they
        // would add to the count.
        if (after.typeId === 'allday' && after.times.length > 59)
          throw new BadRequest('There can be at most 59 all-day tasks a day');
        const odd = after.times?.find(({ time }) => !isTimeOfDay.test(time));
        if (odd) throw new BadRequest(`Invalid time: ${odd.time}`);
        after.times = after.times?.toSorted((a, b) => a.time.localeCompare(b.time));
        const now = call.now();
        const today = now.startOf('day');
        const inZone = (time: unknown) => readTime(time, today.zone, NO_START);
        const start = inZone(after.dtstart);
        const end = after.until ? inZone(after.until) : now;

        // New times apply from now on: the past was planned differently. Only who chooses an earlier start wants tasks
        // that are late already.
        const isFromNow = after.dtstart === before?.dtstart || +start === +today;
        // The earliest moment wins. A start moved from yesterday to 5 days ago plans from 5 days
        // ago, one moved to 60 days ago from 31 days ago. An `until` that has passed takes
        // planning back to that end, so that open tasks after it are looked at again.
        planLater(call, after, DateTime.min(now, isFromNow ? now : DateTime.max(start, today.minus(back)), end));
        if (call.options.$scheduleChanges?.[after.id] !== 'delete') return;
        call.atEnd(`outdated care tasks ${after.id}`, () =>
          removeTasks(call, 'careTasks', {
            carePlanItemScheduleId: after.id,
            currentState: 'scheduled',
            scheduledFor: { $lt: after.dtstart },
          }),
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
        // An own key is required, so inherited names such as "toString" don't pass as states.
        if (!Object.hasOwn(careTaskStates, state)) throw new BadRequest(`Invalid care task state "${state}"`);
        if (!('currentState' in changes)) return;
        const isDone = state !== 'scheduled';
        // a repeated state keeps who and when
        const { completedBy, completedAt } = before?.currentState === state ? { ...before, ...changes } : changes;
        // From completed to omitted is a new state: the earlier person and time don't carry over,
        // and the author and the present moment fill in unless the change names others.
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
