/*
 * Checks what becomes of the doses of one day when the prescription changes during it. Schedules
 * are written in hours from a local midnight in Los Angeles, and `plannedDoses` and
 * `replacementOf` must neither repeat a dose that was given nor lose one that is still due. One
 * test plays through sequences of changes and given doses, feeding each given dose back into the
 * next call.
 */
import { DateTime, Settings } from 'luxon';
import { plannedDoses, replacementOf } from './replaced';

// Luxon then throws on a start such as "soon" instead of returning an invalid date, so an
// unreadable schedule that gets as far as the parser fails its test.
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
  // 8:00 pairs with 11:00 and 20:00 with itself, so the morning dose settles 11:00. It is passed
  // twice, once per schedule; counted as two doses, the second could use up 20:00.
  const due = plannedDoses([before, after], day, day.endOf('day'), [morning, morning]);
  expect(due.map(({ scheduledFor }) => scheduledFor)).toEqual([at(20)]);
});

it('gives each of three doses of one hour once, in whatever order they are given and moved', () => {
  const amounts = ['1', '2.5', '5'];
  const planned = (number: number) => {
    const one = (value: string, hour: number) => ({ ...schedule(0, hour), id: `${number} ${value}`, dose: { value } });
    // Even versions list the amounts in reverse, so a dose can't be matched by its position alone.
    const order = number % 2 ? amounts : amounts.toReversed();
    return version(number, ...order.map((value) => one(value, 8 + number)), one('10', 22));
  };
  // each digit is a step: the next version, or the dose that is given
  for (let steps = 0; steps < 4 ** 4; steps++) {
    // Step "0123" adds version 2, which moves the three doses from 9:00 to 10:00, and then gives
    // 1, 2.5 and 5. A digit whose dose was already given adds a version instead. The 10 at 22:00
    // is never given and has to stay due throughout.
    const versions = [planned(1)];
    const given: any[] = [];
    const open = new Set([...amounts, '10']);
    for (const step of steps.toString(4).padStart(4, '0')) {
      const due = plannedDoses<any>(versions, day, day.endOf('day'), given);
      const dueAmounts = due.map((one) => one.schedule.dose.value);
      expect(dueAmounts.sort(), `${steps.toString(4)}, ${versions.length}`).toEqual([...open].sort());
      const dose = step !== '0' && due.find((one) => one.schedule.dose.value === amounts[Number(step) - 1]);
      if (dose) {
        // The three doses share version and moment, so only the schedule's id tells which was
        // given. Without it, one record would settle all three.
        given.push({ ...dose, scheduleId: dose.schedule.id });
        open.delete(dose.schedule.dose.value);
      } else versions.push(planned(versions.length + 1));
    }
  }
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
    // `undefined` leaves the 9:00 dose as planned, whereas an empty object would report it as
    // dropped, which nobody can know while its schedule is unreadable.
    expect(replacementOf(at(9), before, versions, 'America/Los_Angeles')).toBeUndefined();
  },
);
