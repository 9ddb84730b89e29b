/*
 * Checks what happens to recorded doses when the schedule of a prescription is corrected or
 * replaced by a new version. A small class drives the server as a nurse would: it prescribes,
 * records doses, corrects or changes the schedules, and prints the doses of a day as text to
 * compare. Time is mocked around one fixed Thursday, and building a prescription sets the clock
 * back to just after midnight, so a test sets its own hour afterwards. Questions from the server
 * are confirmed and collected, which lets the tests compare their exact wording.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, mock, test } from 'node:test';
import type { FeathersError } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { without } from '../../src/core/helpers/without.ts';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import { startServer, type Server } from '../test/client.ts';

// not static imports, because they use files of the app: see app-files.ts
const { editMedication, updateMedication } = await import('./medications/versions.ts');
const { rightsOf } = await import('../session/rights.ts');

const zone = 'America/Los_Angeles';
/**
 * Day numbers in these tests count from here: 0 is this Thursday, -1 the day before. The weekdays
 * and dates in the expected messages depend on it.
 */
const thursday = DateTime.fromISO('2027-06-10T00:00', { zone });
/**
 * The hour is set in the zone of the facility and then converted, so "08:00" on day 0 is 15:00
 * UTC. Days are added on the calendar, so a change to daylight time wouldn't move the hour.
 */
const timeOf = (clock: string, day = 0) => thursday.plus({ days: day }).set(hourAndMinute(clock)).toUTC().toISO()!;
const hourAndMinute = (clock: string) => {
  const [hour, minute] = clock.split(':').map(Number);
  return { hour, minute };
};
const setClock = (clock: string) => {
  // Mocked timers can't be enabled twice, so they are reset first. Only `Date` is replaced, and
  // real timeouts of the server go on.
  mock.timers.reset();
  mock.timers.enable({ apis: ['Date'], now: Date.parse(timeOf(clock)) });
};

let server: Server;
let dana: string;
before(async () => {
  server = await startServer();
  const add = { firstName: 'Dana', lastName: 'Whitlock' };
  // This user records all doses. The questions name whoever gave a dose, so the name appears in
  // the expected texts.
  dana = server.work(serverIn(ids.organization, ids.A), {}, (call) => call.create('facilityUsers', add)).id;
});
// Puts back the real clock even when a test fails halfway.
afterEach(() => mock.timers.reset());
after(() => server.stop());

/**
 * What the tests vary about a schedule. The rest is filled in by `fieldsOf`.
 */
interface Schedule {
  times: readonly string[];
  /** Days from Thursday on. */
  start?: number;
  /**
   * In milligrams, 5 by default. Tests also use it to tell two schedules of the same hour apart.
   */
  dose?: string;
  /** A day of the week. By default, every day. */
  on?: string;
}
const daily = (...times: string[]): Schedule => ({ times });

/** A prescription that began ten days ago. Whatever the server asks is confirmed, and kept in `asked`. */
class Prescription {
  /**
   * Grows over the life of the prescription, so a test compares all questions so far, not just the
   * latest.
   */
  asked: string[] = [];
  /**
   * Moves on to the new version after an update, while the batch stays the same. Tasks are
   * therefore listed by batch, and recording goes by this id.
   */
  private id: string;
  private readonly batchId: string;

  constructor(name: string, ...schedules: Schedule[]) {
    // Early on Thursday, so that the doses of that day are still ahead when the prescription is
    // created.
    setClock('00:05');
    const person = { firstName: 'Ada', lastName: 'Moss' };
    const resident = server.work(serverIn(ids.organization, ids.A), {}, (call) => call.create('residents', person));
    const drug = { residentId: resident.id, genericName: name, strength: '5', measurementId: 'mg' } as const;
    const medication = this.work((call) =>
      call.create('medications', { ...drug, schedules: schedules.map((one) => this.fieldsOf({ start: -10, ...one })) }),
    );
    this.id = medication.id;
    this.batchId = medication.batchId;
  }

  /**
   * Without a weekday all seven flags are false and the frequency is daily. With 'th', just that
   * flag is true and the frequency is by weekdays.
   */
  private fieldsOf({ times, start = -10, dose = '5', on }: Schedule) {
    return {
      frequencyTypeId: on ? 'weekdays' : 'daily',
      ...Object.fromEntries(['su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'].map((day) => [day, day === on])),
      dtstart: timeOf('00:00', start),
      times: times.map((time) => ({ time })),
      doseTypeId: 'value',
      doseMeasurementId: 'mg',
      dose: { value: dose },
    } as const;
  }

  private work<Result>(task: (call: Call) => Result): Result {
    // The server's own rights are taken away and the user's put in, so the task runs as a person
    // whom the server can ask.
    const session = { ...without(serverIn(ids.organization, ids.A), 'isServer'), facilityUserId: dana };
    const run = (options = {}) => server.work({ ...session, rights: rightsOf([], true) }, options, task) as Result;
    try {
      return run();
    } catch (error) {
      // An error that carries reasons is a question. The whole task is then run once more with
      // these confirmed, so a task must be fit to run twice. Any other error, or one in the second
      // run, reaches the test.
      const { reasons: $confirmed } = (error as FeathersError).data ?? {};
      if (!$confirmed) throw error;
      this.asked.push(...$confirmed);
      return run({ $confirmed });
    }
  }

  /**
   * Both days are included: the range ends before the midnight after `until`, so `tasks()` covers
   * all of Thursday. Doses of earlier versions are in it as well.
   */
  tasks(from = 0, until = from) {
    const $between = { $gte: timeOf('00:00', from), $lt: timeOf('00:00', until + 1) };
    const of = { medicationBatchId: this.batchId, scheduledFor: $between, $sort: { scheduledFor: 1 } } as const;
    return this.work((call) => call.list('medicationTasks', of));
  }

  /** On some days, by default today. */
  record(state: 'pass' | 'pop' | 'omit', clock: string, { from = 0, until = 0, schedule = 0 } = {}) {
    const hour = hourAndMinute(clock);
    const schedules = this.work((call) =>
      call.list('medicationSchedules', { medicationId: this.id, $sort: { id: 1 } }),
    );
    // A task names its schedule but not the amount, which is looked up here.
    const doseOf = (id: string) => (schedules.find((one) => one.id === id)?.dose as { value: string }).value;
    // Takes doses of the current version at this hour on the clock of the facility. The doses of
    // an earlier version are left alone.
    const due = this.tasks(from, until).filter(({ scheduledFor, medicationId }) => {
      const time = DateTime.fromISO(scheduledFor, { zone });
      return medicationId === this.id && time.hour === hour.hour && time.minute === hour.minute;
    });
    // `schedule` is the dose of the wanted schedule, such as 5 or 2.5, not its position. Zero
    // takes them all.
    const wanted = schedule ? due.filter((one) => doseOf(one.medicationScheduleId) === String(schedule)) : due;
    for (const { id, medicationScheduleId } of wanted) {
      const amounts = [{ amountTypeId: 'total', amount: doseOf(medicationScheduleId), strength: '5' }];
      // An omission needs a reason, while a given or prepared dose is recorded with the full
      // amount of its schedule.
      const details = state === 'omit' ? { omission: { reasonId: 'refused' } } : { amounts };
      this.work((call) => call.patch('medicationTasks', id, { currentState: state, ...details } as never));
    }
    return this;
  }

  /** Takes back a dose of today altogether. */
  undo(clock: string) {
    // Finds the dose by its exact time, so after a correction the new hour has to be passed.
    const { id } = this.tasks().find(({ scheduledFor }) => scheduledFor === timeOf(clock))!;
    this.work((call) => call.patch('medicationTasks', id, { currentState: 'created' }));
    return this;
  }

  correct(...schedules: Schedule[]) {
    const stored = this.work((call) => call.list('medicationSchedules', { medicationId: this.id }));
    // Schedules are matched by position: the first one corrects the first stored one. One beyond
    // the stored ones has no id and is new, and stored ones beyond the list are left out of the
    // request.
    const wanted = schedules.map((one, at) => ({ id: stored[at]?.id, ...this.fieldsOf(one) }));
    const request = { id: this.id, data: { schedules: wanted }, query: {} } as never;
    // The first request is a trial run that tells the kind of the edit. The second one carries it
    // out.
    const { editType } = this.work((call) => editMedication(call, { preflight: true }, request)) as {
      editType: string;
    };
    this.work((call) => editMedication(call, true, request));
    return editType;
  }

  /**
   * Unlike a correction, this sends schedules without ids and leads to a new version.
   */
  change(...schedules: Schedule[]) {
    this.update({ schedules: schedules.map((one) => this.fieldsOf(one)) });
  }

  /** A change that begins later. Corrections go on to concern what is prescribed today. */
  plan(...schedules: Schedule[]) {
    // The update moves `id` to the planned version, so the present one is put back afterwards.
    const { id } = this;
    this.change(...schedules);
    this.id = id;
  }

  update(data: object) {
    const request = { id: this.id, data, query: {} } as never;
    // From here on, recording and correcting concern the version that was returned.
    this.id = (this.work((call) => updateMedication(call, true, request)) as { id: string }).id;
  }

  /** The amounts that are still due today. */
  openDoses() {
    // Shows which of two doses at the same hour is left, which the text of `doses` can't tell.
    const open = this.tasks().filter(({ currentState }) => currentState === 'created');
    return open.map(({ medicationScheduleId }) => {
      return (this.work((call) => call.get('medicationSchedules', medicationScheduleId)).dose as { value: string })
        .value;
    });
  }

  /** "08:00 given, 20:00 open" */
  doses(from = 0, until = from) {
    const states: Partial<Record<string, string>> = {
      created: 'open',
      pop: 'prepared',
      pass: 'given',
      omit: 'omitted',
    };
    // The texts are sorted, so "20:00 given" stands before "20:00 open" whichever was created
    // first. Over several days they are ordered by hour and state, not by date.
    return this.tasks(from, until)
      .map(({ scheduledFor, currentState }) => {
        return `${DateTime.fromISO(scheduledFor, { zone }).toFormat('HH:mm')} ${states[currentState]}`;
      })
      .sort()
      .join(', ');
  }
}

/** A correction at 9:05 AM, and the doses of that day after it. */
const corrections: [name: string, (example: (...schedules: Schedule[]) => Prescription) => Prescription, string][] = [
  [
    'a new time for a dose that was given',
    (example) => {
      // Given on the ten days from -9 to 0. The new time applies to all of these, not just to
      // today.
      const one = example(daily('08:00')).record('pass', '08:00', { from: -9 });
      assert.equal(one.correct(daily('08:30')), 'CLEAN');
      assert.equal(one.doses(-9, 0), Array(10).fill('08:30 given').join(', '));
      return one;
    },
    '08:30 given',
  ],
  [
    'one dose in place of two',
    (example) => {
      // At 9:05 the morning dose has been given and the evening one is open. The given one counts
      // for 15:00, and nothing is left to give.
      const one = example(daily('07:00', '21:00')).record('pass', '07:00');
      one.correct(daily('15:00'));
      return one;
    },
    '15:00 given',
  ],
  [
    'the later one of two stays',
    (example) => {
      // The hour that stays is that of the open dose, but the given one takes it. Otherwise the
      // resident would get a second dose where one is prescribed.
      const one = example(daily('08:00', '20:00')).record('pass', '08:00');
      one.correct(daily('20:00'));
      return one;
    },
    '20:00 given',
  ],
  [
    'both are later',
    (example) => {
      // The doses are matched in turn: the given one moves from 08:00 to 12:00, and the open one
      // to 16:00.
      const one = example(daily('08:00', '12:00')).record('pass', '08:00');
      one.correct(daily('12:00', '16:00'));
      return one;
    },
    '12:00 given, 16:00 open',
  ],
  [
    'another schedule has a dose at the new time',
    (example) => {
      // Two schedules now meet at 12:00. The given dose belongs to the first, so the one of the
      // second stays open.
      const one = example(daily('08:00'), daily('12:00')).record('pass', '08:00');
      one.correct(daily('12:00'), daily('12:00'));
      return one;
    },
    '12:00 given, 12:00 open',
  ],
  [
    'the start moves to tomorrow, and back',
    (example) => {
      const one = example(daily('08:00')).record('pass', '08:00');
      // No dose is prescribed for today any more, but the given one stays on record at its old
      // hour. It is picked up again when the start moves back.
      one.correct({ times: ['08:00'], start: 1 });
      assert.equal(one.doses(), '08:00 given');
      one.correct({ times: ['08:30'], start: 0 });
      return one;
    },
    '08:30 given',
  ],
  [
    'a refused dose is due in the evening',
    (example) => {
      // Omitted yesterday and today. Yesterday's record moves to the new hour, as that day is
      // over. Today's stays at 08:00, because the evening dose can still be given.
      const one = example(daily('08:00')).record('omit', '08:00', { from: -1 });
      one.correct(daily('20:00'));
      assert.equal(one.doses(-1), '20:00 omitted');
      return one;
    },
    '08:00 omitted, 20:00 open',
  ],
  [
    'a newer version begins later, and the older one applies again',
    (example) => {
      const one = example(daily('09:00'));
      one.change({ times: ['08:00'], start: 0 });
      // With the newer version starting tomorrow, the older one with 09:00 applies today. The dose
      // given at 08:00 counts for it, so no 09:00 is due.
      one.record('pass', '08:00').correct({ times: ['08:00'], start: 1 });
      return one;
    },
    '08:00 given',
  ],
  [
    'a dose without a time left stays, and one that was only prepared can no longer be given',
    (example) => {
      const one = example(daily('08:00', '20:00')).record('pop', '08:00').record('pass', '20:00');
      // The given dose holds the one hour that is left, so the prepared one keeps 08:00. Giving it
      // would be one dose too many and is refused.
      one.correct(daily('20:00'));
      assert.throws(() => one.record('pass', '08:00'), {
        message: 'Example is no longer due at 8:00 AM. Undo this dose.',
      });
      return one;
    },
    '08:00 prepared, 20:00 given',
  ],
  [
    'a dose without a time left counts for one that is taken back',
    (example) => {
      const one = example(daily('08:00', '14:00')).record('pass', '08:00').record('pass', '14:00');
      one.correct(daily('14:00'));
      assert.equal(one.doses(), '08:00 given, 14:00 given');
      // Both were given, and one hour is left. When the dose there is taken back, the one from
      // 08:00 fills the place, so none is open.
      return one.undo('14:00');
    },
    '14:00 given',
  ],
  [
    'one that was refused does not',
    (example) => {
      const one = example(daily('06:00', '08:00')).record('omit', '06:00').record('pass', '08:00');
      one.correct(daily('08:00'));
      // An omitted dose gives the resident nothing, so it can't stand in, and 08:00 is due again.
      return one.undo('08:00');
    },
    '06:00 omitted, 08:00 open',
  ],
];

test('a correction keeps what was recorded, and no dose that was given is due again', () => {
  for (const [name, change, expected] of corrections) {
    // The prescription is made just after midnight and the clock then set to 9:05, so each case
    // can record doses as if it were that time.
    const example = (...schedules: Schedule[]) => {
      const one = new Prescription('Example', ...schedules);
      setClock('09:05');
      return one;
    };
    assert.equal(change(example).doses(), expected, name);
  }
});

test('whoever changes a schedule is asked about doses that are left out or come too early', () => {
  // The evening schedule is sent along unchanged in every correction, since one that is missing
  // from the list would count as removed.
  const metoprolol = new Prescription('Metoprolol', daily('08:00'), { times: ['20:00'], dose: '10' });
  setClock('08:02');
  metoprolol.record('pass', '08:00');
  setClock('09:05');
  // Moves the given dose twice by a short way, which raises no question.
  for (const time of ['08:30', '10:00']) metoprolol.correct(daily(time), { times: ['20:00'], dose: '10' });
  assert.deepEqual(metoprolol.asked, []);
  // These corrections build on the earlier ones, so the same given dose moves on to 16:00 and then
  // to 20:00. There it meets the other schedule, which explains the second wording.
  metoprolol.correct(daily('16:00'), { times: ['20:00'], dose: '10' });
  metoprolol.correct(daily('20:00'), { times: ['20:00'], dose: '10' });
  const given = 'Dana Whitlock gave Metoprolol at 8:02 AM. That counts for';
  assert.deepEqual(metoprolol.asked, [
    `${given} 4:00 PM, so none is due then.`,
    `${given} 8:00 PM, so only the other dose is due then.`,
  ]);

  const ramipril = new Prescription('Ramipril', daily('08:00'));
  setClock('08:02');
  ramipril.record('pass', '08:00');
  setClock('09:05');
  // The planned change starts on day 7, June 17. The correction that follows concerns the present
  // version, but the server also asks about the planned one.
  ramipril.plan({ times: ['08:00'], start: 7 });
  ramipril.correct(daily('18:00'));
  const [today, later, ...others] = ramipril.asked;
  assert.match(today!, /^Dana Whitlock gave Ramipril at 8:02 AM\./, 'what concerns today comes first');
  assert.match(later!, /^The change that is planned from Jun 17 /);
  assert.deepEqual(others, []);

  const typed = new Prescription('Losartan', daily('08:00'));
  setClock('09:05');
  // The start moves from day -10 to day -12, which adds two past days with nothing recorded, hence
  // two missed doses. The next correction puts the start a year ahead, so the coming 14 days are
  // empty.
  typed.correct({ times: ['08:00'], start: -12 });
  typed.correct({ times: ['08:00'], start: 365 });
  assert.deepEqual(typed.asked, [
    '2 doses of past days would count as missed. If the prescription has changed, go back, and choose "Prescription Changed".',
    'No dose would be due in the next 14 days.',
  ]);

  const tooSoon = (next: string) =>
    `Dana Whitlock gave Methotrexate on Thursday, June 10. It would be due again on ${next}.`;
  const weekly = (on: string, start = -10) => ({ times: ['08:00'], on, start });
  // A correction and a new version have to ask the same question, so both run through the same
  // steps.
  for (const action of ['correct', 'change'] as const) {
    const methotrexate = new Prescription('Methotrexate', weekly('th'));
    setClock('09:05');
    methotrexate.record('pass', '08:00');
    // Still Thursdays, starting today, so the dose of today remains the right one and nothing is
    // asked.
    methotrexate[action](weekly('th', 0));
    assert.deepEqual(methotrexate.asked, []);
    // The weekly dose would follow on Friday, one day after the last one.
    methotrexate[action](weekly('fr', 0));
    assert.deepEqual(methotrexate.asked, [tooSoon('Friday, June 11')]);
  }

  const apixaban = new Prescription('Apixaban', daily('08:00', '20:00'));
  setClock('09:05');
  apixaban.record('pass', '08:00');
  // The dose due at 08:00 was given at 9:05, and the question names that actual time. The new hour
  // is about thirteen hours later.
  apixaban.change({ times: ['22:00'], start: 0 });
  assert.deepEqual(apixaban.asked, ['Dana Whitlock gave Apixaban at 9:05 AM. It would be due again at 10:00 PM.']);
});

test('whoever brings the next dose forward is asked if the last one was given a short time before', () => {
  const asked = (given: string, corrected: string) => {
    const warfarin = new Prescription('Warfarin', daily('22:00'));
    setClock(given);
    // The dose of the evening before is recorded after midnight, so it belongs to day -1 but was
    // given today.
    warfarin.record('pass', '22:00', { from: -1, until: -1 });
    warfarin.correct(daily(corrected));
    return warfarin.asked;
  };
  const told = 'Dana Whitlock gave Warfarin at 12:20 AM. It would be due again at 6:00 AM.';
  // From 0:20 to 6:00 is less than six hours, which raises the question. To 9:00 it is over eight
  // and a half, and nothing is asked.
  assert.deepEqual(asked('00:20', '06:00'), [told]);
  assert.deepEqual(asked('00:20', '09:00'), [], 'as usual when an evening dose moves to the morning');
  assert.deepEqual(asked('00:20', '23:00'), []);
});

test('weekly doses that were given on Thursdays were not missed on Fridays, when their day is corrected', () => {
  // Day -31 is a Monday in May, so five Thursdays follow up to today: May 13, 20 and 27, June 3
  // and 10.
  const weekly = (on: string) => ({ times: ['08:00'], on, start: -31 });
  const methotrexate = new Prescription('Methotrexate', weekly('th'));
  setClock('09:05');
  // Covers the last three Thursdays. The two before stay open.
  methotrexate.record('pass', '08:00', { from: -15 });
  assert.equal(methotrexate.doses(-31, 0), '08:00 given, 08:00 given, 08:00 given, 08:00 open, 08:00 open');
  methotrexate.correct(weekly('fr'));
  const days = methotrexate.tasks(-31, 1).map(({ scheduledFor, currentState }) => {
    return `${DateTime.fromISO(scheduledFor, { zone }).toFormat('ccc d')} ${currentState}`;
  });
  // The two weeks without a record move to Friday. The three given doses keep their Thursdays, and
  // no Friday is added in those weeks. Tomorrow is open, as it belongs to the new day.
  assert.deepEqual(days, [
    'Fri 14 created',
    'Fri 21 created',
    'Thu 27 pass',
    'Thu 3 pass',
    'Thu 10 pass',
    'Fri 11 created',
  ]);
});

test('of two doses at one hour, the open one stays when the other was given', () => {
  const evening = (time: string): Schedule[] => [{ times: [time] }, { times: [time], dose: '2.5' }];
  const warfarin = new Prescription('Warfarin', ...evening('20:00'));
  setClock('20:05');
  // Takes the schedule of 5 mg and leaves the one of 2.5 mg open.
  warfarin.record('pass', '20:00', { schedule: 5 });
  assert.equal(warfarin.doses(), '20:00 given, 20:00 open');
  warfarin.correct(...evening('20:30'));
  assert.equal(warfarin.doses(), '20:30 given, 20:30 open');
  // The hold and the end both lie after 20:30, so neither touches the doses that were due before.
  warfarin.update({ statusId: 'hold', heldAt: timeOf('21:00'), changeReason: 'Bleeding' });
  warfarin.update({ statusId: 'dc', discontinuedAt: timeOf('23:00'), changeReason: 'Bleeding' });
  assert.equal(warfarin.doses(), '20:30 given, 20:30 open');
});

test('of two doses at one hour, the one that was left is also due when the prescription changes', () => {
  const both = (time: string, ...doses: string[]) => doses.map((dose) => ({ times: [time], dose, start: 0 }));
  const after = (state: 'pass' | 'omit') => {
    const warfarin = new Prescription('Warfarin', ...both('20:00', '5', '2.5'));
    // Half an hour early, so the hour of both doses is still ahead when the prescription changes.
    setClock('19:30');
    return warfarin.record(state, '20:00', { schedule: 5 });
  };
  const dosesAfter = (state: 'pass' | 'omit', ...changes: Schedule[][]) => {
    const warfarin = after(state);
    // The changes build on one another, each from the version before it.
    for (const schedules of changes) warfarin.change(...schedules);
    return warfarin.doses();
  };
  // The 5 mg that were given count for the 4 mg that replace them, so just the other dose is due.
  assert.equal(dosesAfter('pass', both('20:00', '4', '2.5')), '20:00 given, 20:00 open');
  assert.equal(dosesAfter('omit', both('20:00', '5', '2.5')), '20:00 omitted, 20:00 open');
  // Two changes in a row, the second with the schedules in the other order. The given dose stays
  // at the hour when it was recorded, and a single one is open at the last hour.
  assert.equal(dosesAfter('pass', both('21:00', '5', '2.5'), both('22:00', '2.5', '5')), '20:00 given, 22:00 open');
  assert.equal(dosesAfter('pass', both('20:00', '7.5')), '20:00 given', 'one dose in place of both');
  const warfarin = after('pass');
  warfarin.change(...both('20:00', '4', '2.5'));
  // The second dose is given under the new version. A further change must count both, although
  // they belong to different versions.
  warfarin.record('pass', '20:00', { schedule: 2.5 }).change(...both('21:00', '4', '1'));
  assert.equal(warfarin.doses(), '20:00 given, 20:00 given', 'both were given, one under each version');
});

test('a new version moves two doses of one hour one by one', () => {
  const [large, small]: [Schedule, Schedule] = [{ times: ['20:00'] }, { times: ['20:00'], dose: '2.5' }];
  // Copies the schedules to another hour and starts them today, as a new version does.
  const at = (time: string, ...schedules: Schedule[]) => schedules.map((one) => ({ ...one, times: [time], start: 0 }));
  // The numbers after the name are the doses that were given, and the last list holds the amounts
  // still open. The amounts matter, because the text looks the same whichever of the two is left.
  const cases: [name: string, given: number[], change: Schedule[], expected: string, open: string[]][] = [
    ['to a later hour', [5], at('21:00', large, small), '20:00 given, 21:00 open', ['2.5']],
    ['entered in the other order', [5], at('21:00', small, large), '20:00 given, 21:00 open', ['2.5']],
    ['the smaller one was given', [2.5], at('21:00', large, small), '20:00 given, 21:00 open', ['5']],
    ['at the same hour', [5], at('20:00', large, small), '20:00 given, 20:00 open', ['2.5']],
    ['both were given', [5, 2.5], at('21:00', large, small), '20:00 given, 20:00 given', []],
    ['one in place of both', [5], at('21:00', { ...large, dose: '7.5' }), '20:00 given', []],
    ['only the open one goes on', [5], at('21:00', small), '20:00 given, 21:00 open', ['2.5']],
    ['only the given one goes on', [5], at('21:00', large), '20:00 given', []],
  ];
  for (const [name, given, change, expected, open] of cases) {
    const warfarin = new Prescription('Warfarin', large, small);
    setClock('20:05');
    for (const schedule of given) warfarin.record('pass', '20:00', { schedule });
    warfarin.change(...change);
    assert.equal(warfarin.doses(), expected, name);
    assert.deepEqual(warfarin.openDoses(), open, name);
  }
  // A refused or prepared dose is settled for its own schedule as well, so it isn't due a second
  // time under the new version.
  for (const state of ['omit', 'pop'] as const) {
    const other = new Prescription('Warfarin', large, small);
    setClock('20:05');
    other.record(state, '20:00', { schedule: 5 }).change(...at('20:00', large, small));
    assert.deepEqual(other.openDoses(), ['2.5'], state);
  }
  // A third schedule at 23:30 goes unchanged through both versions. Neither given dose may be
  // counted for it, so it is still open at the end.
  const moved = new Prescription('Warfarin', large, small, { times: ['23:30'], dose: '1' });
  setClock('20:05');
  const night = { times: ['23:30'], dose: '1', start: 0 };
  moved.record('pass', '20:00', { schedule: 5 }).change(...at('21:00', large, small), night);
  // The second dose is recorded at 21:00, where the first change put it, and the next change finds
  // nothing to move to 22:00.
  moved.record('pass', '21:00', { schedule: 2.5 }).change(...at('22:00', large, small), night);
  assert.equal(moved.doses(), '20:00 given, 21:00 given, 23:30 open');
});
