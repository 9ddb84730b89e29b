import { DateTime, Settings } from 'luxon';
import { plannedDoses, replacementOf } from './replaced';

Settings.throwOnInvalid = true; // as in the app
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

it('replaces the dose of an earlier version with the same number', () => {
  const earlier = version(2, { ...schedule(0, 8), id: 'earlier' });
  const later = { ...version(2, { ...schedule(0, 8), id: 'later' }), createdAt: at(1) };
  const replaced = (own: any) => replacementOf(at(8), own, [earlier, later], 'America/Los_Angeles')?.schedule;
  expect([replaced(earlier), replaced(later)]).toEqual([later.schedules[0], undefined]);
});

it.each([{ dtstart: null }, { dtstart: 'soon' }, { times: [{ time: '8 AM' }] }])(
  'plans all other doses beside an unreadable schedule: %o',
  (unreadable) => {
    const before = version(1, schedule(-48, 8), { ...schedule(-48, 9), ...unreadable });
    const versions = [before, version(2, schedule(12, 8, 20))];
    const due = plannedDoses(versions, day, day.endOf('day'));
    expect(due.map(({ scheduledFor }) => scheduledFor)).toEqual([at(8), at(20)]);
    expect(replacementOf(at(9), before, versions, 'America/Los_Angeles')).toBeUndefined();
  },
);
