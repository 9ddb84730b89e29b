import { BadRequest } from '@feathersjs/errors';
import { DateTime, IANAZone } from 'luxon';
import type { Area } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import { moveTasks } from '../../records/task-batches.ts';
import { planLater } from '../medications/plan.ts';

/**
 * 8:00 AM stays 8:00 AM. Schedules move with their tasks: their first day is an instant, too, and would otherwise become
 * the day before. Tasks of today and later move even if they are documented, or the same dose would be due again.
 */
function keepClockTimes(caller: Call, from: string, to: string) {
  const call = caller.asServer();
  const move = (at: string) =>
    DateTime.fromISO(at, { zone: from }).setZone(to, { keepLocalTime: true }).toUTC().toISO()!;
  const today = DateTime.now().setZone(from).startOf('day').toUTC().toISO()!;
  for (const key of ['medicationSchedules', 'carePlanItemSchedules'] as const)
    for (const { id, dtstart, until } of call.list(key)) {
      call.patch(key, id, { dtstart: move(dtstart), until: until && move(until) });
      // nothing has to be planned again
      planLater(call, { id }, null);
      call.atEnd(`care tasks ${id}`, () => undefined);
    }
  moveTasks(
    call,
    'medicationTasks',
    { $or: [{ currentState: { $in: ['created', 'pop'] } }, { scheduledFor: { $gte: today } }] },
    move,
  );
  moveTasks(call, 'careTasks', { $or: [{ currentState: 'scheduled' }, { scheduledFor: { $gte: today } }] }, move);
}

export default {
  records: {
    facilitySettings: {
      rule(call, before, after) {
        const [old, zone] = [before?.jsonValue?.value, after.jsonValue?.value];
        if (after.code !== 'general.location.timezone' || old === zone) return;
        if (!IANAZone.isValidZone(zone)) throw new BadRequest(`Unknown time zone "${zone}"`);
        if (old) call.atEnd('time zone', () => keepClockTimes(call, old, zone));
      },
    },
  },
} satisfies Area;
