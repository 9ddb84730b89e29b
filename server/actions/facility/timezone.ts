import { BadRequest } from '@feathersjs/errors';
import { DateTime, IANAZone } from 'luxon';
import type { Area } from '../../records/areas.ts';
import type { Call } from '../../records/call.ts';
import type { Key, Records } from '../../records/record-types.ts';
import type { Entry } from '../../records/relations.ts';
import { moveTasks } from '../../records/task-batches.ts';
import { planLater } from '../medications/plan.ts';

/** Days, which are stored as their first or last moment in the facility. */
const days: { readonly [Type in Key]?: readonly (keyof Records[Type] & string)[] } = {
  documents: ['dueAt', 'expiresAt'],
  medicalEvents: ['dateReturned'],
  medicationInventoryItems: ['fillDate', 'expireDate', 'startDate', 'endDate'],
  medications: ['startDate'],
};
const plannedTimes = ['heldAt', 'holdTill', 'discontinuedAt'] as const;

/**
 * 8:00 AM stays 8:00 AM. Schedules move with their tasks: their first day is an instant, too, and would otherwise become
 * the day before. Tasks of today and later move even if they are documented, or the same dose would be due again.
 */
function keepClockTimes(caller: Call, from: string, to: string) {
  const call = caller.asServer();
  const move = (at: string) =>
    DateTime.fromISO(at, { zone: from }).setZone(to, { keepLocalTime: true }).toUTC().toISO()!;
  const moveFields = (key: Key, record: Entry, fields: readonly string[]) => {
    const moved = fields.filter((field) => record[field]).map((field) => [field, move(record[field])]);
    if (moved.length) call.patch(key, record.id, Object.fromEntries(moved));
  };
  // in one of the zones, it can be past midnight already
  const [earlier] = [from, to].map((zone) => DateTime.now().setZone(zone).toISODate()!).sort();
  const today = DateTime.fromISO(earlier!, { zone: from }).toUTC().toISO()!;
  // before the schedules: these drop open tasks from before their start
  moveTasks(
    call,
    'medicationTasks',
    { $or: [{ currentState: { $in: ['created', 'pop'] } }, { scheduledFor: { $gte: today } }] },
    move,
  );
  moveTasks(call, 'careTasks', { $or: [{ currentState: 'scheduled' }, { scheduledFor: { $gte: today } }] }, move);
  for (const key of ['medicationSchedules', 'carePlanItemSchedules'] as const)
    for (const { id, dtstart, until, ...of } of call.list(key)) {
      call.patch(key, id, { dtstart: move(dtstart), until: until && move(until) });
      if ('ownUntil' in of && of.ownUntil) call.patch('carePlanItemSchedules', id, { ownUntil: move(of.ownUntil) });
      // nothing has to be planned again
      if ('medicationId' in of) planLater(call, of.medicationId, null);
      call.atEnd(`care tasks ${id}`, () => undefined);
    }
  for (const [key, fields] of Object.entries(days) as [Key, string[]][])
    for (const record of call.list(key)) moveFields(key, record, fields);
  const now = new Date().toISOString();
  for (const medication of call.list('medications'))
    moveFields(
      'medications',
      medication,
      plannedTimes.filter((field) => (medication[field] ?? '') > now),
    );
  for (const appointment of call.list('appointments', { startAt: { $gt: now } }))
    moveFields('appointments', appointment, ['startAt', 'endAt']);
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
