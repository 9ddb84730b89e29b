import { DateTime } from 'luxon';
import { plannedDoses } from './replaced';

const day = DateTime.fromISO('2027-04-05T00:00', { zone: 'America/Los_Angeles' });
const at = (hour: number) => day.plus({ hours: hour }).toUTC().toISO()!;
const schedule = (from: number, ...hours: number[]) => ({
  isActive: true,
  dtstart: at(from),
  frequencyTypeId: 'daily',
  times: hours.map((hour) => ({ time: `${hour}:00`.padStart(5, '0') })),
});
const version = (number: number, ...schedules: object[]) =>
  ({ version: number, isPrn: false, createdAt: at(0), statusId: 'active', schedules }) as any;

it('moves 10 mg and 5 mg of the same moment as one dose, so that the evening dose stays', () => {
  const before = version(1, schedule(-48, 8, 20), schedule(-48, 8));
  const after = version(2, schedule(10, 11, 20));
  const morning = { scheduledFor: at(8), version: before };
  const due = plannedDoses([before, after], day, day.endOf('day'), [morning, morning]);
  expect(due.map(({ scheduledFor }) => scheduledFor)).toEqual([at(20)]);
});
