/*
 * Plays through 35 days on a mocked clock and compares the completed care tasks with hours written
 * out by hand. Each entry of `lines` becomes a care plan item on day 0 and is changed on day 7;
 * tasks are planned at midnight and completed at 23:59. Days are counted from `monday` throughout.
 * A second test checks the question that comes up when a new start would repeat recent care. Both
 * share one server and one admin client, and setClock has to run before requests that depend on
 * the day.
 */
import assert from 'node:assert/strict';
import { after, before, mock, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../../demo/demo-facility.ts';
import { serverIn } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { startServer, type Client, type Server } from '../../test/client.ts';

// not a static import, because it uses files of the app: see app-files.ts
const { planAll } = await import('./plan.ts');

let server: Server;
let admin: Client;
let residentId: string;
before(async () => {
  server = await startServer();
  [admin] = (await server.signedIn('admin')) as [Client];
  residentId = (await admin.find('residents', { firstName: 'Beatrix' })).data[0].id;
});
after(() => server.stop());

const zone = 'America/Los_Angeles';
/**
 * Read from the real clock once, before it is mocked, so day 0 stays put during the run. On a
 * Wednesday, it is the Monday five days later.
 */
const monday = DateTime.now().setZone(zone).startOf('week').plus({ weeks: 1 });
/**
 * Puts the hour into the local date as text instead of adding hours to midnight, so 09:00 is still
 * 09:00 on a day when the clocks change.
 */
const on = (day: number, time = '00:00') =>
  DateTime.fromISO(`${monday.plus({ days: day }).toISODate()}T${time}`, { zone });
const text = (moment: DateTime) => moment.toUTC().toISO()!;
const work = <T>(run: (call: Call) => T) => server.work(serverIn(ids.organization, ids.A), {}, run);
/** Sessions don't last for weeks. */
async function setClock(day: number, time: string) {
  // Mock timers can't be enabled twice, hence the reset. Only Date is mocked: real timeouts go on,
  // so requests to the server still finish.
  mock.timers.reset();
  mock.timers.enable({ apis: ['Date'], now: +on(day, time) });
  await admin.signIn('admin');
}
const at = (...hours: (number | string)[]) => ({
  times: hours.map((hour) => ({ time: typeof hour === 'string' ? hour : `${hour}`.padStart(2, '0') + ':00' })),
});
const hourly = Array.from({ length: 24 }, (_, hour) => hour);
const even = hourly.filter((hour) => hour % 2 === 0);
/**
 * Month day 31 means the last day in shorter months too, such as April 30.
 */
const isLastOfMonth = (day: number) => on(day).day === on(day).daysInMonth;

interface Line {
  what: string;
  /**
   * Laid over the usual daily schedule, so only what differs is given.
   */
  is: object;
  /** What a manager changes on the second Monday, and when. Everything that was due by then is done. */
  then: [time: string, changes: object];
  /** Of all-day tasks, this many are done by then. */
  done?: number;
  /** The hours of a day, as on paper. */
  paper(day: number): (number | string)[];
}
const allDay = (count: number) => ({ typeId: 'allday', ...at(...['00:01', '00:02', '00:03'].slice(0, count)) });
const weekly = { frequencyTypeId: 'weekdays', mo: true };

const lines: Line[] = [
  {
    what: 'an earlier hour that has passed',
    is: at(21),
    then: ['20:30', at(20)],
    // At 20:30 the task for 21:00 is still open, so it moves to 20:00 although that has passed,
    // and is completed at the end of the day.
    paper: (day) => [day < 7 ? 21 : 20],
  },
  {
    what: 'another hour from Thursday on',
    is: at(10),
    then: ['12:00', { ...at(16), dtstart: text(on(10)) }],
    paper: (day) => [day < 10 ? 10 : 16],
  },
  {
    what: 'turns over midnight, an hour later',
    is: at(0, 2, 4, 22),
    then: ['12:00', at(1, 3, 5, 23)],
    // By noon, 0, 2 and 4 are done and stand for 1, 3 and 5, which aren't due again. Only 22 is
    // open and moves to 23.
    paper: (day) => (day < 7 ? [0, 2, 4, 22] : day === 7 ? [0, 2, 4, 23] : [1, 3, 5, 23]),
  },
  {
    what: 'every 28 days, at another hour',
    is: { interval: 28, dtstart: text(on(3)), ...at(11) },
    then: ['12:00', at(14)],
    paper: (day) => (day === 3 ? [11] : day === 31 ? [14] : []),
  },
  {
    what: 'another day of the week',
    is: { ...weekly, ...at(9) },
    then: ['12:00', { mo: false, th: true }],
    // Monday's task on day 7 was done before the change at noon, so that week has both a Monday
    // and a Thursday.
    paper: (day) => ([0, 7, 10, 17, 24, 31].includes(day) ? [9] : []),
  },
  {
    what: 'three all-day tasks that get times',
    is: allDay(3),
    then: ['10:00', { typeId: 'specific', ...at(8, 13, 19) }],
    done: 1,
    // The one finished task counts for 8:00, the first of the new times. The two open ones move to
    // 13:00 and 19:00.
    paper: (day) => (day < 7 ? ['00:01', '00:02', '00:03'] : day === 7 ? ['00:01', 13, 19] : [8, 13, 19]),
  },
  {
    what: 'three times that become two all-day tasks',
    is: at(8, 13, 19),
    then: ['10:00', allDay(2)],
    // The finished 8:00 task takes the place of 00:02, so only 00:01 is left to do on day 7.
    paper: (day) => (day < 7 ? [8, 13, 19] : day === 7 ? ['00:01', 8] : ['00:01', '00:02']),
  },
  {
    what: 'every other day, and then no more',
    is: { interval: 2, ...at(8) },
    then: ['12:00', { until: text(on(9).endOf('day')) }],
    paper: (day) => (day < 10 && day % 2 === 0 ? [8] : []),
  },
  {
    what: 'the last day of each month, at another hour',
    is: { frequencyTypeId: 'monthly', byMonthDay: 31, ...at(9) },
    then: ['12:00', at(15)],
    // If the month ends on day 7 itself, 9:00 was already done when the hour changed at noon.
    paper: (day) => (isLastOfMonth(day) ? [day <= 7 ? 9 : 15] : []),
  },
  {
    what: 'hourly checks, then every two hours',
    is: at(...hourly),
    then: ['12:30', at(...even)],
    // On day 7, the 13 hours from 0 to 12 are done by 12:30. After that only 14, 16, 18, 20 and 22
    // follow, 18 tasks in all.
    paper: (day) => (day < 7 ? hourly : day > 7 ? even : hourly.filter((hour) => hour <= 12 || hour % 2 === 0)),
  },
  {
    what: 'a third time of the day',
    is: at(8, 20),
    then: ['12:00', at(8, 14, 20)],
    paper: (day) => (day < 7 ? [8, 20] : [8, 14, 20]),
  },
  {
    what: 'every second Monday, then each',
    is: { ...weekly, interval: 2, ...at(9) },
    then: ['12:00', { interval: 1 }],
    // With an interval of 2, day 7 is a week off. At noon its 9:00 has passed, so the change adds
    // nothing that day, and day 21 is the first extra Monday.
    paper: (day) => ([0, 14, 21, 28].includes(day) ? [9] : []),
  },
];

test('the tasks of five weeks are those on paper, with a change after a week', async (context) => {
  context.after(() => mock.timers.reset());
  const usual = { frequencyTypeId: 'daily', typeId: 'specific', interval: 1, until: null, dtstart: text(on(0)) };
  await setClock(0, '00:00');
  const items: string[] = [];
  for (const { what, is } of lines)
    items.push(
      (await admin.create('care-plan-items', { residentId, name: what, schedules: [{ ...usual, ...is }] })).id,
    );

  const complete = (which: object, count = Infinity) =>
    work((call) => {
      // Sorted by time, so that a count takes the earliest: with `done: 1`, 00:01 is completed
      // while 00:02 and 00:03 stay open.
      const due = { ...which, currentState: 'scheduled', scheduledFor: { $lte: text(call.now()) } } as const;
      for (const { id } of call.list('careTasks', { ...due, $sort: { scheduledFor: 1 } }).slice(0, count))
        call.patch('careTasks', id, { currentState: 'completed' });
    });
  // Changes are made in order of their time of day, so the clock only moves forward during day 7:
  // 10:00, 12:00, 12:30, then 20:30.
  const inTurn = [...lines.keys()].sort((a, b) => lines[a]!.then[0].localeCompare(lines[b]!.then[0]));
  for (let day = 0; day < 35; day++) {
    await setClock(day, '00:00');
    work(planAll);
    for (const index of day === 7 ? inTurn : []) {
      const [{ then, done }, id] = [lines[index]!, items[index]!];
      await setClock(day, then[0]);
      complete({ carePlanItemId: id }, done);
      const { data } = await admin.find('care-plan-item-schedules', { carePlanItemId: id });
      const was = data.map(({ id }: { id: string }) => ({ id }));
      await admin.sure('patch', 'care-plan-items', id, { schedules: [{ ...was[0], ...then[1] }] });
    }
    await setClock(day, '23:59');
    // Runs after the changes of the day, so tasks that were moved to an hour already past are
    // completed too.
    complete({ carePlanItemId: { $in: items } });
  }

  const tasks = work((call) => call.list('careTasks', { carePlanItemId: { $in: items }, $sort: { scheduledFor: 1 } }));
  const said = (due: DateTime) =>
    `${Math.round(due.startOf('day').diff(monday, 'days').days)} ${due.toFormat('HH:mm')}`;
  for (const [index, { what, paper }] of lines.entries()) {
    const done = tasks.filter((task) => task.carePlanItemId === items[index] && task.currentState === 'completed');
    // one night of the year has no 2:00 AM
    const expected = Array.from({ length: 35 }, (_, day) =>
      at(...paper(day)).times.map(({ time }) => said(on(day, time))),
    );
    const times = done.map(({ scheduledFor }) => said(DateTime.fromISO(scheduledFor, { zone })));
    // In the night without a 2:00, that time is read as 3:00, which the hourly line has anyway.
    // The Set merges the two, as there is just one task.
    assert.deepEqual(times, [...new Set(expected.flat())], what);
  }
});

test('who begins a rhythm anew is asked about what was done a few days ago', async (context) => {
  context.after(() => mock.timers.reset());
  await setClock(0, '08:00');
  const schedule = { frequencyTypeId: 'daily', typeId: 'specific', interval: 28, until: null, ...at(11) };
  const schedules = [{ ...schedule, dtstart: text(on(3)) }];
  const { id } = await admin.create('care-plan-items', { residentId, name: 'Catheter', schedules });
  await setClock(3, '11:10');
  const [task] = (await admin.find('care-tasks', { carePlanItemId: id })).data;
  await admin.patch('care-tasks', task.id, { currentState: 'completed' });

  await setClock(7, '10:00');
  const [{ id: scheduleId }] = (await admin.find('care-plan-item-schedules', { carePlanItemId: id })).data;
  const save = (changes: object) => admin.patch('care-plan-items', id, { schedules: [{ id: scheduleId, ...changes }] });
  const dayOf = (day: number) => on(day).toFormat('EEEE, MMMM d');
  // Day 7 is only 4 days after the task done on day 3, in a rhythm of 28 days, so saving stops
  // with a 409 until it is confirmed.
  await assert.rejects(save({ ...at(14), dtstart: text(on(7)) }), ({ code, data }: any) => {
    assert.deepEqual(data.reasons, [`Done on ${dayOf(3)}. It would be due again on ${dayOf(7)}.`]);
    assert.deepEqual(data.advice, ['Save the care task now?']);
    return code === 409;
  });
  // With another hour but the same start, the next task stays on day 31. Nothing is asked, and on
  // day 7 planning doesn't reach that far.
  await save(at(14));
  const open = { carePlanItemId: id, currentState: 'scheduled' };
  assert.equal((await admin.find('care-tasks', open)).total, 0, 'the next one is more than two weeks ahead');
});
