/*
 * Compares when care is next due before and after schedules change, and asks for confirmation if
 * finished care would come round too soon. watchRhythm takes the first reading at once, so it must
 * be called before the change; the function it returns leaves the second reading to the end of the
 * call.
 */
import { nextTimeOf } from '../../../src/core/time/restart.ts';
import { isTooSoon } from '../../../src/core/time/too-soon.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';

/** The task that was completed last, and when the next one is due. */
function lastAndNext(call: Call, carePlanItemId: string) {
  const latest = { $sort: { scheduledFor: -1 }, $limit: 1 } as const;
  const [last] = call.list('careTasks', { carePlanItemId, currentState: 'completed', ...latest });
  if (!last) return undefined;
  const today = call.now().startOf('day');
  const after = last.scheduledFor > today.toUTC().toISO()! ? { $gt: last.scheduledFor } : { $gte: today.toISO()! };
  const open = { carePlanItemId, currentState: 'scheduled', scheduledFor: after } as const;
  const [soon] = call.list('careTasks', { ...open, $sort: { scheduledFor: 1 }, $limit: 1 });
  const schedules = call.list('carePlanItemSchedules', { carePlanItemId, isActive: true });
  // With a long interval the next task may not be planned yet, so its time is worked out from the
  // active schedules.
  const later = soon ? [soon.scheduledFor] : schedules.flatMap((one) => nextTimeOf(one, call.now()) ?? []);
  const [next] = later.sort();
  if (!next) return undefined;
  return { last, next, schedules: schedules.filter(({ until }) => !until || until >= next) };
}

/**
 * Begins before schedules change. A new start begins their rhythm anew, so the returned function asks about what would be due
 * again too soon.
 */
export function watchRhythm(caller: Call, carePlanItemId: string) {
  // Server calls are never asked, but still get a function, so callers needn't check.
  if (caller.session.isServer) return () => undefined;
  const call = caller.asServer();
  const due = lastAndNext(call, carePlanItemId)?.next;
  return () =>
    caller.atEnd(`rhythm of ${carePlanItemId}`, () => {
      const { last, next, schedules = [] } = lastAndNext(call, carePlanItemId) ?? {};
      // An unchanged next time means the rhythm was kept, however close it is.
      if (!last || !next || next === due || !isTooSoon(last.scheduledFor, next, schedules, call.now().zoneName!))
        return;
      const dayOf = (time: string) => call.inZone(time).toFormat('EEEE, MMMM d');
      const done = `Done on ${dayOf(last.completedAt ?? last.scheduledFor)}.`;
      askFirst(caller, `${done} It would be due again on ${dayOf(next)}.`, 'Save the care task now?');
    });
}
