/*
 * Changes a daily walk through the API and checks which tasks each day is left with. `walk`
 * creates the item and returns helpers that read its schedules, save them and list its tasks. One
 * test makes random changes and compares the result with a simple map of starts and times; the
 * others go through single cases. All of it runs on the real clock, so times just after midnight
 * count as past and those just before the next one as still ahead.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { DateTime } from 'luxon';
import { startServer, type Client, type Server } from '../../test/client.ts';

let server: Server;
let admin: Client;
let residentId: string;
before(async () => {
  server = await startServer();
  [admin] = (await server.signedIn('admin')) as [Client];
  residentId = (await admin.find('residents', { firstName: 'Beatrix' })).data[0].id;
});
after(() => server.stop());

const today = DateTime.now().setZone('America/Los_Angeles').startOf('day');
/**
 * Days are added in local time before the change to UTC, so the result is a local midnight even
 * across a clock change.
 */
const day = (days: number) => today.plus({ days }).toUTC().toISO()!;
const local = (time: string) => DateTime.fromISO(time, { zone: today.zone });
const dayOf = (time: string) => Math.round(local(time).startOf('day').diff(today, 'days').days);
const at = (time: string) => ({ times: [{ time }] });

interface Row {
  id: string;
  dtstart: string;
  until: string | null;
  times: { time: string }[];
}
const daily = { frequencyTypeId: 'daily', typeId: 'specific', interval: 1, until: null };

/** A daily walk, as the form for care tasks changes it. */
async function walk(time: string, start = -2) {
  const item = { residentId, name: 'Walk', schedules: [{ ...daily, dtstart: day(start), ...at(time) }] };
  const { id: carePlanItemId } = await admin.create('care-plan-items', item);
  // Sorted by start, so tests can take the current schedule first and the one that follows it
  // second.
  const rows = async (): Promise<Row[]> =>
    (await admin.find('care-plan-item-schedules', { carePlanItemId, isActive: true, $sort: { dtstart: 1 } })).data.map(
      ({ id, dtstart, until, times }: Row) => ({ id, dtstart, until, times }),
    );
  return {
    id: carePlanItemId,
    rows,
    /** `undefined` removes the schedule. */
    async save({ id }: Row, changes: object | undefined, intent = 'keep') {
      // Read again for every save, so `$was` matches what is stored and no conflict arises. Of the
      // row passed in, only the id is used, so an older copy will do.
      const was = await rows();
      const schedules = was.flatMap((row) => (row.id !== id ? row : changes ? { ...row, ...changes } : []));
      const query = { $was: { schedules: was }, $scheduleChanges: { [id]: intent } };
      await admin.patch('care-plan-items', carePlanItemId, { schedules }, query);
    },
    async tasks(from: number, to: number) {
      // `to` is included: the limit is the midnight after it, so tasks(0, 0) gives today alone.
      const query = { carePlanItemId, scheduledFor: { $gte: day(from), $lt: day(to + 1) }, $sort: { scheduledFor: 1 } };
      return (await admin.find('care-tasks', query)).data as { id: string; scheduledFor: string }[];
    },
  };
}
const said = (tasks: { scheduledFor: string }[]) =>
  tasks.map(({ scheduledFor }) => `${dayOf(scheduledFor)} ${local(scheduledFor).toFormat('HH:mm')}`);

/** The same numbers in every run; `SEED=8` tries others. */
function randomly(seed: number) {
  return (below: number) => {
    // Each number follows from the one before, so a failing run can be repeated with its seed. The
    // division below drops the low bits, which vary least in such a generator.
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor(seed / 65_536) % below;
  };
}

test('however planned changes are moved and removed, each day has the care of the latest one that has started', async () => {
  const random = randomly(Number(process.env.SEED ?? 7));
  for (let run = 0; run < 25; run++) {
    // Counts up with every new time, so no two times in a run are alike. With one first time and
    // at most seven more, it stays within 10 to 17 and needs no padding.
    let minute = 10;
    // half of the times have passed today
    const newTime = () => `${random(2) ? '00' : '23'}:${minute++}`;
    const first = newTime();
    const item = await walk(first);
    /** The time of day by the first day on which it applies. */
    let wanted = new Map([[-2, first]]);
    const done = [];
    for (let step = 0; step < 7; step++) {
      // Schedules that have already ended are left out, as only those that still apply can be
      // picked for a change.
      const rows = (await item.rows()).filter(({ until }) => !until || until > new Date().toISOString());
      const row = rows[random(rows.length)]!;
      const [was, time] = [dayOf(row.dtstart), row.times[0]!.time];
      const isPlanned = was > 0;
      // without the change that has started, the schedule before it goes on
      const isChange = [...wanted.keys()].some((other) => other < was);
      // 0 sets a new time from a later day, 1 moves the start and 2 removes the schedule. One that
      // has started is never moved, and is removed only if an earlier one can take over, so some
      // schedule always remains.
      const [what, intent] = [isPlanned ? random(3) : isChange ? 2 * random(2) : 0, random(2) ? 'keep' : 'delete'];
      // A planned change gives up its old start in all three cases. One that has started keeps its
      // entry unless removed, because it applies until the next start.
      if (isPlanned || what === 2) wanted.delete(was);
      if (what === 0) {
        const [start, next] = [1 + random(10), newTime()];
        done.push(`${time} from ${was} becomes ${next} from ${start}`);
        await item.save(row, { dtstart: day(start), ...at(next) });
        wanted.set(start, next);
      } else if (what === 1) {
        const start = random(12) - 3;
        done.push(`${time} starts on ${start} instead of ${was}: ${intent}`);
        await item.save(row, { dtstart: day(start) }, intent);
        // A start of today or before replaces what began between that day and today. Moved to -3,
        // it drops the entry from -2; moved to -1, it leaves that entry, which then applies to the
        // days before.
        if (start <= 0) wanted = new Map([...wanted].filter(([other]) => other > 0 || other < start));
        wanted.set(start, time);
      } else {
        done.push(`${time} from ${was} is removed`);
        await item.save(row, undefined);
      }
      // The latest start up to a day decides its time. With starts on -2 and 4, days 1 to 3 have
      // the first time and days 4 to 13 the second.
      const starts = [...wanted.keys()].sort((a, b) => a - b);
      const expected = Array.from({ length: 13 }, (_, index) => index + 1).map(
        (one) => `${one} ${wanted.get(starts.findLast((start) => start <= one)!)}`,
      );
      assert.deepEqual(said(await item.tasks(1, 13)), expected, done.join('; '));
      // Today is only counted, since its task may have kept the old time or taken a new one,
      // depending on which have passed.
      assert.equal((await item.tasks(0, 0)).length, 1, `today: ${done.join('; ')}`);
    }
  }
});

test('a planned schedule that a colleague has removed is not planned again by whoever moves it', async () => {
  const item = await walk('23:50');
  await item.save((await item.rows())[0]!, { dtstart: day(3), ...at('23:40') });
  const [first, planned] = (await item.rows()) as [Row, Row];
  await item.save(planned, undefined);
  // What a second person still sees, and what they send: the planned schedule is in both lists,
  // though it was removed in the meantime.
  const [was, moved] = [
    [first, planned],
    [first, { ...planned, dtstart: day(5) }],
  ];
  await assert.rejects(admin.patch('care-plan-items', item.id, { schedules: moved }, { $was: { schedules: was } }), {
    code: 409,
    message: /^A colleague has removed a schedule/,
  });
  // The refused save left nothing behind, so the first schedule goes on at 23:50 past the planned
  // start on day 3 and past day 5.
  assert.deepEqual(said(await item.tasks(5, 6)), ['5 23:50', '6 23:50']);
});

test('a schedule has its own end again when no other one follows', async () => {
  const item = await walk('23:50');
  const [first] = await item.rows();
  await item.save(first!, { until: day(9) });
  await item.save(first!, { dtstart: day(3), ...at('23:40') });
  const [old, next] = await item.rows();
  // The new schedule takes over the end on day 9, and the old one now stops on day 2, the day
  // before the new one starts.
  assert.deepEqual([dayOf(old!.until!), dayOf(next!.until!)], [2, 9]);
  await item.save(next!, undefined);
  assert.deepEqual(
    (await item.rows()).map(({ until }) => until),
    [day(9)],
  );
});

test('what was done today is not due again at its new time, and what is late is due then instead', async () => {
  for (const [state, due] of [
    ['completed', ['0 00:00']],
    ['scheduled', ['0 23:59']],
  ] as const) {
    // Midnight has passed whenever the test runs, so today's task is due from the start and
    // differs only in whether it has been done.
    const item = await walk('00:00');
    const [task] = await item.tasks(0, 0);
    if (state === 'completed') await admin.patch('care-tasks', task!.id, { currentState: state });
    await item.save((await item.rows())[0]!, at('23:59'));
    assert.deepEqual(said(await item.tasks(0, 1)), [...due, '1 23:59']);
    // a second time besides is a second task
    await item.save((await item.rows())[0]!, { times: [{ time: '23:58' }, { time: '23:59' }] });
    // Two in both cases: the task that was there, finished or moved, stands for one of the times,
    // and the other time gets a new task.
    assert.equal((await item.tasks(0, 0)).length, 2);
  }
});
