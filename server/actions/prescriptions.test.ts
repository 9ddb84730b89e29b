/*
 * Puts a prescription on a test server and in a small model through the same steps, and checks
 * that both hold the same doses. A `Trial` owns one resident, one prescription and one model; a
 * step changes both sides and, apart from a move, ends in `compare`, which also logs the step for
 * failure messages. Time is a mocked clock in hours since a fixed midnight, and `wait` moves it
 * while calling the server's timed work by hand. Handwritten cases state the doses that must be
 * left, and seeded random sequences try other orders. The trials share one server, so each ends
 * with `remove`.
 */
import assert from 'node:assert/strict';
import { after, before, mock, test } from 'node:test';
import { without } from '../../src/core/helpers/without.ts';
import type { FeathersError } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { everywhere, serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import { startServer, type Server } from '../test/client.ts';
import { noHold, PrescriptionModel } from '../test/prescription-model.ts';
import { random } from '../test/random.ts';

// not static imports, because they use files of the app: see app-files.ts
const { default: medications } = await import('./medications.ts');
const { default: moving } = await import('./move-resident.ts');
const { default: residents } = await import('./residents.ts');
const { editMedication, updateMedication } = await import('./medications/versions.ts');
const { rightsOf } = await import('../session/rights.ts');

/*
 * Changes of prescriptions in any order, against a small model of what should be due. `SEQUENCES=10000` runs more of them,
 * and `SEED=17` repeats the one that a failure names.
 */
const { SEED = '1', SEQUENCES = process.env['SEED'] ? '1' : '60' } = process.env;
/**
 * Comparisons cover the hours below 9 * 24 = 216. A random sequence starts no step from hour 144
 * on, so its last changes still have days in which to show.
 */
const LAST_DAY = 9;

const zone = 'America/Los_Angeles';
const midnight = DateTime.fromISO('2027-04-05T00:00', { zone });
/**
 * Hours may be fractions and may exceed 24: 20.75 is 8:45 PM of the first day, or 03:45 UTC of the
 * next date, and 32 is 8:00 AM of the second day.
 */
const timeOf = (hour: number) => midnight.plus({ hours: hour }).toUTC().toISO()!;
/**
 * The inverse of `timeOf`. It divides elapsed time, which matches the hours on the clock because
 * Los Angeles doesn't change its clocks during these days.
 */
const hourOf = (time: string) => (Date.parse(time) - +midnight) / 3_600_000;

let server: Server;
before(async () => {
  server = await startServer();
  // The timed work in `wait` runs for the whole facility, so prescriptions that don't belong to a
  // trial are removed first.
  server.work(serverIn(ids.organization, ids.A), {}, (call) => call.removeAll('medications', {}));
});
after(() => server.stop());

/** Somebody with every permission. Unlike the server itself, they can be refused. */
const nurse = () => ({
  ...without(serverIn(ids.organization, ids.A), 'isServer'),
  rights: rightsOf([], true),
});

/**
 * What a version prescribes, in the units of the model. `start` counts hours since the first
 * midnight, `times` are whole hours of a day, and `null` means as needed. `every` is a number of
 * days, 1 if left out. `amount` is in mg and also shows which version a dose comes from, as long
 * as each version has its own.
 */
interface Prescribed {
  start: number;
  times: number[] | null;
  every?: number;
  amount: number;
}

/** A prescription on the server and in the model. Each step changes both, and compares them. */
class Trial {
  readonly model = new PrescriptionModel();
  readonly steps: string[] = [];
  private readonly residentId: string;
  /**
   * Shared by all versions of the prescription. It is set by `prescribe`, which must therefore be
   * the first step.
   */
  private batchId = '';
  /** The most doses a day, before a version was corrected. */
  private mostBefore = 0;

  constructor() {
    // Trials begin at 0:30, so a prescription from hour 0 has already started while its dose of
    // 8:00 is still ahead. The clock is set before the resident is created, because the server
    // reads it.
    this.at(0.5);
    // after a failure, another one with this name is left
    const add = (call: Call) => call.create('residents', { firstName: 'Ada', lastName: 'Moss' });
    this.residentId = server.work(serverIn(ids.organization, ids.A), {}, add).id;
  }

  get now() {
    return this.model.now;
  }

  private work<Result>(task: (call: Call) => Result, options = {}): Result {
    return server.work(nurse(), options, task) as Result;
  }

  /** The same for whoever confirms what the server asks first. */
  private confirmed(task: (call: Call) => unknown, options = {}) {
    // The first attempt confirms nothing. If the error lists reasons, the whole task runs again
    // with them confirmed, so a refused attempt must leave nothing behind. An error without
    // reasons, or a further one in the second run, fails the trial.
    try {
      this.work(task, options);
    } catch (error) {
      const $confirmed = (error as FeathersError).data?.reasons;
      if (!$confirmed) throw error;
      this.work(task, { ...options, $confirmed });
    }
  }

  private at(hour: number) {
    // Timers that are already mocked can't be enabled again, hence the reset. Only `Date` is
    // mocked: it stands still until the next call, while real timeouts go on for the server. The
    // model gets the same hour, so both sides agree on what is past.
    mock.timers.reset();
    mock.timers.enable({ apis: ['Date'], now: Date.parse(timeOf(hour)) });
    this.model.now = hour;
  }

  private newest(call: Call) {
    return call.list('medications', { batchId: this.batchId, active: true, $eager: { schedules: true } })[0]!;
  }

  private fieldsOf({ start, times, amount, every = 1 }: Prescribed, id?: string) {
    // With `{ start: 24, times: [8, 20], amount: 2 }` this becomes a daily schedule of 2 mg from
    // hour 24 on, at "08:00" and "20:00". Without `times` there is no schedule at all, so neither
    // the start nor the amount reaches the server. An `id` is passed for a correction, which has
    // to change the existing schedule and not add another.
    const rhythm = { frequencyTypeId: every > 1 ? 'interval' : 'daily', dayInterval: every } as const;
    const schedule = { ...rhythm, doseTypeId: 'value', doseMeasurementId: 'mg' } as const;
    const dose = { value: String(amount) };
    // Whole hours only: 8 becomes "08:00", but 8.5 would become "8.5:00".
    const clock = (times ?? []).map((time) => ({ time: `${String(time).padStart(2, '0')}:00` }));
    return {
      isPrn: !times,
      schedules: times ? [{ ...(id && { id }), ...schedule, dose, dtstart: timeOf(start), times: clock }] : [],
    };
  }

  /**
   * Updates, holds, resumes and ends all go through here to the newest version; the fields alone
   * tell the server which of them is meant. The id is looked up within the task, so a confirmed
   * second run finds it anew.
   */
  private change(data: object, options = {}) {
    this.confirmed((call) => {
      const { id } = this.newest(call);
      updateMedication(call, true, { id, data, query: {} } as never);
    }, options);
  }

  prescribe(prescribed: Prescribed) {
    const fields = {
      residentId: this.residentId,
      genericName: 'Example',
      strength: '10',
      measurementId: 'mg',
    } as const;
    // Goes through `work` and not `confirmed`: a new prescription that the server asks about fails
    // the trial.
    const { batchId } = this.work((call) => call.create('medications', { ...fields, ...this.fieldsOf(prescribed) }));
    this.batchId = batchId;
    this.model.versions.push({ ...prescribed, endsAt: Infinity, hold: noHold() });
    this.compare(`prescribe ${JSON.stringify(prescribed)}`);
  }

  /** A new version. If the medication has ended, or ends before it begins, it is taken again, without an end. */
  update(prescribed: Prescribed) {
    const { newest, now } = this.model;
    // A version that is taken as needed sends no start, so in the model it begins now.
    const start = prescribed.times ? prescribed.start : now;
    // Two cases look alike here. After `end(7)`, an update at hour 10 finds the medication over:
    // it becomes active again, and its hold is gone. With an end planned for 28, an update from
    // hour 48 at hour 1 only drops that end, and a hold stays.
    const isOver = newest.endsAt <= now;
    const endsBefore = newest.endsAt <= start;
    const again = { statusId: 'active', heldAt: null, holdTill: null, changeReason: null };
    const isAgain = isOver || endsBefore;
    this.change({ ...this.fieldsOf(prescribed), ...(isOver && again), ...(isAgain && { discontinuedAt: null }) });
    const endsAt = isAgain ? Infinity : newest.endsAt;
    // The new version gets the same hold object and not a copy. A later hold or resume of the
    // newest version thereby reaches the earlier one as well, which may still be in force while a
    // change is planned. Copying it would break that.
    const hold = isOver ? noHold() : newest.hold;
    this.model.versions.push({ ...prescribed, start, endsAt, hold });
    this.compare(`update ${JSON.stringify(prescribed)}`);
  }

  /** A mistake in a version, by default the newest. */
  correct(prescribed: Prescribed, wrong = this.model.newest) {
    const { versions } = this.model;
    // The server counts versions from 1. `wrong` must be an object out of `model.versions`, since
    // `indexOf` compares identity.
    const version = versions.indexOf(wrong) + 1;
    // Taken before the model is corrected. If three doses a day were given and the version is then
    // corrected to one, the three are still there, and `checkAmount` must accept them.
    this.mostBefore = Math.max(this.mostBefore, wrong.times?.length ?? 0);
    this.confirmed((call) => {
      const of = { batchId: this.batchId, version, $eager: { schedules: true } } as const;
      const { id, schedules } = call.list('medications', of)[0]!;
      editMedication(call, true, { id, data: this.fieldsOf(prescribed, schedules[0]?.id), query: {} } as never);
    });
    this.model.correct(wrong, prescribed);
    this.compare(`correct version ${version} ${JSON.stringify(prescribed)}`);
  }

  hold(from = this.now) {
    this.change({ statusId: 'hold', heldAt: timeOf(from), changeReason: 'Nausea' });
    Object.assign(this.model.newest.hold, { from, till: Infinity });
    this.compare(`hold ${from}`);
  }

  resume(till = this.now) {
    // The moment of resuming is an option of the call and not a field of the medication. One that
    // lies ahead only limits the hold, and `wait` releases the doses when it gets there; otherwise
    // they are released at once.
    this.change({ statusId: 'active', changeReason: null, holdTill: null }, { $activateAt: timeOf(till) });
    if (till > this.now) this.model.newest.hold.till = till;
    else this.model.release(till);
    this.compare(`resume ${till}`);
  }

  /** The medication has ended, and a hold never does. */
  private endHold(at: number) {
    // Doses are withheld only if the hold has begun. Without an end of its own, the hold gives
    // `wait` nothing to release later, so an end can't bring doses back.
    const { hold } = this.model.newest;
    if (hold.from <= this.now) this.model.withhold(at);
    hold.till = Infinity;
  }

  end(at = this.now) {
    this.change({ statusId: 'dc', discontinuedAt: timeOf(at), changeReason: 'Cured' });
    // An end that lies ahead is left to `wait`, which calls `endHold` when the clock reaches it.
    if (at <= this.now) this.endHold(at);
    // Versions that have already ended keep their end; the others, planned ones included, get the
    // new one. So `end(12)` followed by `end(36)` at 0:30 moves it to 36.
    for (const version of this.model.versions) if (version.endsAt > this.now) version.endsAt = at;
    this.compare(`end ${at}`);
  }

  /** "Resume", while nothing but a planned end is there to resume from. */
  removeEnd() {
    // Unlike `resume`, this sends no `holdTill` and no `$activateAt`, and leaves the hold in the
    // model alone: a hold that has begun must outlast it.
    this.change({ statusId: 'active', changeReason: null, discontinuedAt: null });
    for (const version of this.model.versions) if (version.endsAt > this.now) version.endsAt = Infinity;
    this.compare('remove the end');
  }

  leave() {
    const { now, away, recorded } = this.model;
    const moment = timeOf(now);
    this.work((call) => {
      const { actions } = residents.records.residents;
      actions.deactivateResident(call, call.get('residents', this.residentId), { deactivatedAt: moment });
      call.patch('residents', this.residentId, { statusId: 'discharged', dischargedAt: moment });
    });
    away.push({ from: now, till: Infinity });
    // Doses that were prepared or omitted ahead are dropped with the absence, while given ones
    // stay as a record. Deleting entries of a `Map` during its iteration is allowed.
    for (const [hour, { state }] of recorded) if (hour > now && state !== 'given') recorded.delete(hour);
    this.compare('leave');
  }

  comeBack() {
    this.work((call) => call.patch('residents', this.residentId, { statusId: 'active', dischargedAt: null }));
    // Closes the absence that `leave` has opened, so it needs one before it.
    this.model.away.at(-1)!.till = this.now;
    this.compare('come back');
  }

  /** Tries to prepare or give a dose. Whether that is possible must be what the model says. */
  take(state: 'prepared' | 'given', hour: number, givenAt?: number) {
    const { model } = this;
    // A prepared dose belongs to the version under which it was prepared, even if another one is
    // in force by now.
    const version = model.recorded.get(hour)?.version ?? model.inForce(hour);
    // Asked before the server is tried, and while the model is still unchanged.
    const isAllowed = model.mayTake(state, hour, givenAt);
    const task = this.tasks().find((one) => one.hour === hour)!;
    const amount = { amountTypeId: 'total', amount: String(version.amount), strength: '10' } as const;
    const change = {
      currentState: state === 'given' ? 'pass' : 'pop',
      ...(task.state === 'open' && { amounts: [amount] }),
      ...(givenAt !== undefined && { performedAt: timeOf(givenAt) }),
    };
    // Returns the message of the refusal, or an empty text on success. Reasons to confirm are
    // confirmed once; if the server asks again after that, it counts as a refusal.
    const refusalOf = ($confirmed?: string[]): string => {
      try {
        this.work((call) => call.patch('medicationTasks', task.id, change as never), { $confirmed });
        return '';
      } catch (error) {
        const { message, data } = error as FeathersError;
        return data?.reasons && !$confirmed ? refusalOf(data.reasons) : message;
      }
    };
    const refusal = refusalOf();
    const step = `${state} ${hour} ${givenAt ?? ''} ${isAllowed ? '' : 'is refused'}`;
    assert.equal(!refusal, isAllowed, `${this.steps.join('\n')}\n${step}: ${refusal || 'not refused'}`);
    if (isAllowed) model.recorded.set(hour, { state, version, amount: version.amount });
    // Compares after a refusal, too, because a refused attempt must not have changed any dose.
    this.compare(step);
    return isAllowed;
  }

  give = (hour: number, givenAt?: number) => this.take('given', hour, givenAt);

  takeBack(hour: number) {
    const task = this.tasks().find((one) => one.hour === hour)!;
    this.work((call) => call.patch('medicationTasks', task.id, { currentState: 'created' }));
    this.model.recorded.delete(hour);
    this.compare(`take back ${hour}`);
  }

  /** In the next facility, every dose is due from now on as it would have been here. */
  move() {
    // Has to be the last step before `remove`: the model stays as it was, and nothing is compared
    // with the first facility here.
    this.work((call) => {
      const [user] = call.as(everywhere).list('users', { email: 'admin@example.org' });
      const resident = call.get('residents', this.residentId);
      const session = { ...nurse(), userId: user!.id };
      const to = { toFacilityId: ids.B, movedAt: timeOf(this.now) };
      moving.records.residents.actions.moveResident(call.as(session), resident, to);
    });
    const there = serverIn(ids.organization, ids.B);
    const found = server.work(there, {}, (call) => {
      const { zoneName } = call.now();
      // The next facility may be in another zone. Its hours count from the midnight of the same
      // date there, so a dose of 8:00 on the second day is hour 32 in both.
      const first = midnight.setZone(zoneName!, { keepLocalTime: true });
      const $eager = { medication: { schedules: true, resident: true } } as const;
      return call
        .list('medicationTasks', { 'resident.lastName': 'Moss', $eager, $sort: { scheduledFor: 1 } })
        .map(({ scheduledFor, medication, medicationScheduleId }) => {
          const { dose } = medication!.schedules.find(({ id }) => id === medicationScheduleId)!;
          return { hour: (Date.parse(scheduledFor) - +first) / 3_600_000, amount: (dose as { value: string }).value };
        })
        .filter(({ hour }) => hour > this.now && hour < LAST_DAY * 24)
        .map(({ hour, amount }) => `${hour} ${amount} open`);
    });
    // Cleans up before the assertion, so that a difference leaves nobody called Moss there. The
    // next move finds its doses by that name and would pick up the old ones.
    server.work(there, {}, (call) => {
      call.removeAll('medications', { 'resident.lastName': 'Moss' });
      call.removeAll('residents', { lastName: 'Moss' });
    });
    // what was given ahead is not due again
    const wanted = this.model.doses(LAST_DAY * 24).filter((line) => parseInt(line) > this.now && !/given/.test(line));
    assert.deepEqual(found, wanted, `${this.steps.join('\n')}\n${this.now}: move`);
  }

  /** Time goes on, with the timed work of the server. */
  wait(hour: number) {
    const { model } = this;
    const { newest } = model;
    const midnight = Math.floor(hour / 24) * 24;
    // The clock stops wherever something happens on the way, in order, and the timed work runs at
    // each stop. A wait from 0.5 to 26 stops at 24 and 26. `Infinity` and what is past fall out.
    // Of the midnights, the last one before or at `hour` is a stop; two equal moments run the work
    // twice.
    const moments = [newest.hold.from, newest.hold.till, newest.endsAt, midnight, hour];
    for (const moment of moments.filter((one) => one > model.now && one <= hour).sort((a, b) => a - b)) {
      // Must be worked out before `at` moves the clock. Afterwards the end would no longer be
      // ahead of `now`, and `endHold` would not be called.
      const isEnd = newest.endsAt > model.now && newest.endsAt <= moment;
      this.at(moment);
      server.work(serverIn(ids.organization, ids.A), {}, medications.everyMinute);
      if (moment === midnight) server.work(serverIn(ids.organization, ids.A), {}, medications.everyDay);
      if (newest.hold.till <= moment) model.release(newest.hold.till);
      if (isEnd) this.endHold(newest.endsAt);
    }
    this.compare(`wait ${hour}`);
  }

  private tasks() {
    return server.work(serverIn(ids.organization, ids.A), {}, (call) => {
      const of = { medicationBatchId: this.batchId, scheduledFor: { $lt: timeOf(LAST_DAY * 24) } };
      // A task names its schedule but has no amount here, so the amounts are looked up. The
      // schedules of all versions are listed, because a given or overdue dose can belong to an
      // earlier one.
      const doses = Object.fromEntries(
        call
          .list('medicationSchedules', { 'medication.batchId': this.batchId })
          .map(({ id, dose }) => [id, (dose as { value: string }).value]),
      );
      return call
        .list('medicationTasks', { ...of, $sort: { scheduledFor: 1 } })
        .map(({ id, scheduledFor, medicationScheduleId, currentState }) => {
          // Every state other than these three counts as omitted.
          const state = { created: 'open', pop: 'prepared', pass: 'given' }[currentState as string] ?? 'omitted';
          return { id, hour: hourOf(scheduledFor), amount: doses[medicationScheduleId], state };
        });
    });
  }

  omittedAt() {
    const entries = { medicationBatchId: this.batchId, state: 'omit' } as const;
    return this.work((call) => call.list('medicationMars', entries).map(({ performedAt }) => hourOf(performedAt)));
  }

  /** The doses of the first days, such as "20 1 open": 8:00 PM, of the first version. */
  doses(days = 1) {
    return this.tasks()
      .filter(({ hour }) => hour < days * 24)
      .map(({ hour, amount, state }) => `${hour} ${amount} ${state}`)
      .join(', ');
  }

  compare(step: string) {
    // Logged before the comparison, so the last line of a failure is the step that caused it.
    this.steps.push(`${this.now}: ${step}`);
    assert.deepEqual(
      this.tasks().map(({ hour, amount, state }) => `${hour} ${amount} ${state}`),
      this.model.doses(LAST_DAY * 24),
      this.steps.join('\n'),
    );
    this.checkAmount();
  }

  /**
   * Whatever was changed, nobody gets more doses in a day than one of its versions has prescribed, also if some were given
   * ahead under a version that never came into force.
   */
  private checkAmount() {
    // The highest count of any version is the limit, not that of the newest: after three given
    // doses, a change to two a day leaves three on that day. Versions taken as needed count as 0.
    const most = Math.max(...this.model.versions.map(({ times }) => times?.length ?? 0), this.mostBefore);
    const days = Map.groupBy(
      this.tasks().filter(({ state }) => state === 'open' || state === 'given'),
      ({ hour }) => Math.floor(hour / 24),
    );
    for (const [day, { length }] of days)
      assert.ok(length <= most, `${this.steps.join('\n')}\n${length} on day ${day}`);
  }

  remove() {
    const call = (task: (call: Call) => void) => server.work(serverIn(ids.organization, ids.A), {}, task);
    call((one) => one.removeAll('medications', { batchId: this.batchId }));
    call((one) => one.remove('residents', this.residentId));
  }
}

/**
 * Some hours are neighbors, so that a change often moves a dose by just one hour.
 */
const HOURS = [8, 9, 14, 20, 21];

function sequence(seed: number) {
  // A seed repeats a sequence only while the draws stay the same in number and order. An added or
  // moved `below` or `oneOf` gives old seeds another meaning.
  const { below, oneOf } = random(seed);
  const trial = new Trial();
  const { model } = trial;
  let amount = 0;
  const prescribed = (starts: readonly number[], asNeeded = true): Prescribed => {
    const times = HOURS.filter(() => below(5) < 2);
    const isAsNeeded = asNeeded && !below(8);
    const every = below(5) ? 1 : 2;
    // Each version gets an amount of its own, so a dose from the wrong version shows up in the
    // comparison. If no hour was drawn, 8:00 is taken, since an empty list would prescribe
    // nothing.
    return { start: oneOf(starts), times: isAsNeeded ? null : times.length ? times : [8], every, amount: ++amount };
  };
  const day = () => Math.floor(trial.now / 24) * 24;
  // At hour 30.5, these are 30.5, 24, 38, 45, 48, 72 and 80: now, the past midnight, and later
  // moments, three of which fall exactly on an hour of `HOURS`.
  const starts = () => [trial.now, day(), day() + 14, day() + 21, day() + 24, day() + 48, day() + 56];
  const change = () => {
    const { now, newest, away, recorded } = model;
    const { hold } = newest;
    if (away.at(-1)?.till === Infinity) return below(3) ? trial.wait(now + 1 + below(30)) : trial.comeBack();
    const isOver = newest.endsAt <= now;
    const today = model.doses(day() + 24).map((line) => line.split(' '));
    const due = today.filter(([, , state]) => state === 'open' || state === 'prepared').map(([hour]) => Number(hour));
    const done = [...recorded].filter(([, { state }]) => state !== 'omitted').map(([hour]) => hour);
    // A single draw picks the step. The limits only grow, so a step that isn't possible now falls
    // through to the next ones, and at last to waiting.
    const pick = below(20);
    if (pick < 4) return trial.update(prescribed(starts()));
    const wrong = oneOf(model.standing);
    if (pick < 6 && wrong.times) return trial.correct(prescribed([wrong.start, ...starts()], false), wrong);
    if (pick < 8 && !isOver) {
      const isPlanned = hold.from > now && hold.till === Infinity;
      if (isPlanned) return trial.hold(oneOf([now, now - 3, now + 5, day() + 31]));
      // A hold can be resumed for an earlier moment, but not for one before it began. `day() + 32`
      // is 8:00 tomorrow, exactly when a dose may be due.
      if (hold.from <= now) return trial.resume(oneOf([now, Math.max(now - 2, hold.from), day() + 32, now + 7]));
    }
    if (pick < 10 && !isOver && newest.endsAt < Infinity && below(2)) return trial.removeEnd();
    if (pick < 10 && !isOver) return trial.end(oneOf([now, now - 3, now + 6, day() + 36, day() + 60]));
    if (pick < 11) return trial.leave();
    if (pick < 15 && due.length) {
      const hour = oneOf(due);
      // A prepared dose can only be given next, while an open one may also be given without being
      // prepared.
      const isPrepared = recorded.has(hour) || below(3);
      return trial.take(isPrepared ? 'given' : 'prepared', hour, below(3) ? undefined : now - below(4));
    }
    if (pick < 16 && done.length) return trial.takeBack(oneOf(done));
    return trial.wait(now + 1 + below(20));
  };
  trial.prescribe(prescribed([0, 0, 8, 24]));
  for (let step = 0; step < 12 && trial.now < (LAST_DAY - 3) * 24; step++) change();
  // what was prepared or omitted ahead, and when a planned end is, differ there
  const isHere = model.away.at(-1)?.till !== Infinity;
  const isAhead = [...model.recorded].some(([hour, { state }]) => hour > trial.now && state !== 'given');
  const isEnding = model.versions.some(({ endsAt }) => endsAt > trial.now && endsAt < Infinity);
  if (isHere && !isAhead && !isEnding && model.newest.endsAt === Infinity && !below(4)) trial.move();
  trial.remove();
}

/**
 * Changes have 2 mg unless stated otherwise, so the expected texts tell their doses from the 1 mg
 * of the first version.
 */
const at = (start: number, times: number[] | null, amount = 2) => ({ start, times, amount });

/** Each begins with 1 mg at these hours. Afterwards, these doses are left. */
const cases: [
  name: string,
  times: number[] | null,
  changes: (trial: Trial) => unknown,
  doses: string,
  days?: number,
][] = [
  [
    'an overdue dose is not given during a hold, but one that was given before can be recorded',
    [8, 20],
    (trial) => {
      trial.wait(20.75);
      trial.hold();
      assert.ok(!trial.give(20));
      assert.ok(!trial.give(20, 20.75));
      // The hold began at 20.75. Without a time, giving counts as now and falls into the hold, as
      // does 20.75 itself; 20.5 lies before it.
      assert.ok(trial.give(20, 20.5));
    },
    '8 1 open, 20 1 given',
  ],
  [
    'a dose that was given before its hour and a hold can be recorded',
    [8],
    (trial) => {
      trial.wait(7.75);
      trial.hold();
      assert.ok(trial.give(8, 7.5));
    },
    '8 1 given',
  ],
  [
    'nor is it after the end',
    [20],
    (trial) => {
      trial.wait(20.75);
      trial.end();
      assert.ok(!trial.give(20));
    },
    '20 1 open',
  ],
  [
    'a hold stops the version in force, too, when a change is planned',
    [8, 20],
    (trial) => {
      trial.update(at(24, [8]));
      trial.hold();
      // The change begins at hour 24, so the dose of hour 20 belongs to the first version, and the
      // hold has to reach that one.
      assert.ok(!trial.give(20));
      trial.wait(9);
      trial.resume();
      assert.ok(trial.give(20));
    },
    '8 1 omitted, 20 1 given, 32 2 open',
    2,
  ],
  [
    'an end stops all versions',
    [8, 20],
    (trial) => {
      trial.update(at(24, [8]));
      trial.wait(9);
      trial.end();
    },
    '8 1 open',
    5,
  ],
  [
    'who resumes a hold that has become an end brings back no dose',
    [8, 20],
    (trial) => {
      trial.wait(7);
      trial.end();
      trial.wait(10);
      // "Example" is the name that `prescribe` gives each medication.
      assert.throws(() => trial.resume(), { message: /^Example was discontinued / });
      trial.update(at(20, [8, 20]));
    },
    '20 2 open',
  ],
  [
    'two people resume it, and it still ends when planned',
    [8, 20],
    (trial) => {
      trial.end(28);
      trial.hold();
      trial.resume();
      trial.resume();
    },
    '8 1 open, 20 1 open',
    3,
  ],
  [
    'a planned end is removed, and a hold that a colleague has begun stays',
    [8, 20],
    (trial) => {
      trial.end(28);
      trial.removeEnd();
      trial.end(28);
      trial.hold();
      trial.removeEnd();
      assert.ok(!trial.give(8));
    },
    '8 1 open, 20 1 open, 32 1 open, 44 1 open',
    2,
  ],
  [
    'a dose that is due when a hold ends is given',
    [8, 20],
    (trial) => {
      trial.wait(12);
      trial.hold();
      trial.resume(32);
      trial.wait(32);
      assert.ok(trial.give(32));
    },
    '8 1 open, 20 1 omitted, 32 1 given, 44 1 open',
    2,
  ],
  [
    'a hold that ended earlier withholds no later dose',
    [8, 14],
    (trial) => {
      trial.hold();
      trial.wait(15);
      // Resumed at hour 15 as of hour 13: the dose of 8 fell into the hold, but that of 14 came
      // after it and is open again.
      trial.resume(13);
    },
    '8 1 omitted, 14 1 open',
  ],
  [
    'an end that is put off brings back the doses until then',
    [14, 20],
    (trial) => {
      trial.end(12);
      trial.end(36);
    },
    '14 1 open, 20 1 open',
    3,
  ],
  [
    'an overdue dose that moves to a later hour is due once',
    [20],
    (trial) => {
      trial.wait(20.75);
      trial.update(at(21, [21]));
    },
    '21 2 open',
  ],
  [
    'an overdue dose keeps its amount',
    [20],
    (trial) => {
      trial.wait(20.75);
      trial.update(at(44, [20]));
      assert.ok(trial.give(20));
    },
    '20 1 given, 44 2 open',
    2,
  ],
  [
    'a planned change that is put off leaves no day without doses',
    [8],
    (trial) => {
      trial.update(at(48, [9]));
      // The start moves from hour 48 to 96. The first version fills the days between, up to hour
      // 80, and the second begins with 96 + 9 = 105.
      trial.correct(at(96, [9]));
    },
    '8 1 open, 32 1 open, 56 1 open, 80 1 open, 105 2 open',
    5,
  ],
  [
    'a planned change that begins today after all replaces the doses of today',
    [20],
    (trial) => {
      trial.update(at(48, [21]));
      trial.correct(at(0, [21]));
    },
    '21 2 open',
  ],
  [
    'who comes back before a planned change has doses until then',
    [8],
    (trial) => {
      trial.update(at(72, [9]));
      trial.leave();
      trial.wait(26);
      trial.comeBack();
    },
    '32 1 open, 56 1 open, 81 2 open',
    4,
  ],
  [
    'so has who moves to another facility, and none are left here',
    [8],
    (trial) => {
      trial.update(at(72, [9]));
      trial.move();
    },
    '',
  ],
  [
    'two changes in one day add no dose to those that both prescribe',
    [8],
    (trial) => {
      trial.give(8);
      trial.wait(9);
      trial.update(at(9, [8, 14]));
      trial.wait(14);
      trial.give(14);
      trial.wait(15);
      // Two doses were given today, and the new version prescribes two a day. So 20 is not due
      // today, and the next ones are 24 + 14 = 38 and 24 + 20 = 44.
      trial.update(at(15, [14, 20], 3));
    },
    '8 1 given, 14 2 given, 38 3 open, 44 3 open',
    2,
  ],
  [
    'nor do they if the earlier doses are overdue',
    [8],
    (trial) => {
      trial.wait(9);
      trial.update(at(9, [8, 14]));
      trial.wait(15);
      trial.update(at(15, [14, 20], 3));
    },
    '14 2 open, 20 3 open',
  ],
  [
    'a dose that was given before a move is not due again, although a change moves it to a later hour',
    [8],
    (trial) => {
      trial.give(8);
      trial.wait(10);
      trial.update(at(12, [14]));
      trial.move();
    },
    '8 1 given',
  ],
  [
    'an hour that was prescribed for some minutes only has no effect',
    [8],
    (trial) => {
      trial.give(8);
      trial.wait(10);
      trial.update(at(10, [14]));
      trial.wait(10.5);
      trial.update(at(10.5, [8, 14], 3));
    },
    '8 1 given, 14 3 open',
  ],
  [
    'a dose that was given ahead counts, although its change never began',
    [9, 14, 21],
    (trial) => {
      trial.update(at(14, [9, 20, 21]));
      trial.give(21);
      // The dose of 21 was given ahead, and now stands for that of 20, so only 14 is left of the
      // new version.
      trial.update(at(14, [14, 20], 3));
    },
    '9 1 open, 14 3 open, 21 2 given',
  ],
  [
    'so it does for a dose of the version before that change',
    [20],
    (trial) => {
      trial.update(at(21, [21]));
      trial.give(21);
      trial.update(at(21, [8], 3));
    },
    '21 2 given, 32 3 open',
    2,
  ],
  [
    'two doses that were given never count for the same one',
    [14, 20],
    (trial) => {
      trial.give(14);
      trial.update(at(14, [20, 21]));
      trial.give(20);
      // Three doses are prescribed and two were given, so exactly one stays open.
      trial.update(at(0, [8, 9, 21], 3));
    },
    '8 3 open, 14 1 given, 20 2 given',
  ],
  [
    'each of them counts, as far as there are doses left',
    [8, 20, 21],
    (trial) => {
      for (const hour of [8, 20, 21]) trial.give(hour);
      trial.update(at(0, [9, 14]));
    },
    '8 1 given, 20 1 given, 21 1 given',
  ],
  [
    'also if a change moves one of them to the hour of another',
    [9, 20, 21],
    (trial) => {
      trial.give(21);
      trial.update(at(0, [8, 9, 14]));
      trial.give(9);
      trial.give(14);
      trial.update(at(14, [8, 14, 21], 3));
    },
    '9 2 given, 14 2 given, 21 1 given',
  ],
  [
    'giving a dose brings back none that was given ahead',
    [8],
    (trial) => {
      trial.update(at(14, [8, 20]));
      trial.give(20);
      trial.update(at(0, [8, 9], 3));
      trial.give(8);
    },
    '8 3 given, 20 2 given',
  ],
  [
    'first of all, it counts for the same hour',
    [8, 20],
    (trial) => {
      trial.end();
      trial.wait(9.5);
      trial.update(at(21, [8, 21]));
      trial.give(21);
      trial.update(at(14, [9, 14, 20], 3));
      // The given dose of 21 is matched with the new 21 first. If it counted for 14 or 20 instead,
      // one of those would be missing and 21 would be due twice.
      trial.update(at(9.5, [14, 20, 21], 4));
    },
    '14 4 open, 20 4 open, 21 2 given',
  ],
];

test('a dose that a hold has withheld was omitted when the hold ended, and not when it was due', () => {
  const trial = new Trial();
  trial.prescribe(at(0, [8], 1));
  trial.hold();
  trial.wait(12);
  trial.resume();
  assert.deepEqual(trial.omittedAt(), [12]);
  trial.remove();
  mock.timers.reset();
});

test('changes while doses are open or another change is planned', () => {
  for (const [name, times, changes, doses, days] of cases) {
    const trial = new Trial();
    trial.prescribe(at(0, times, 1));
    changes(trial);
    // `compare` shows only that the server and the model agree; these texts also catch a mistake
    // that both of them make.
    assert.equal(trial.doses(days), doses, name);
    trial.remove();
  }
  mock.timers.reset();
});

test(`${SEQUENCES} random sequences of changes have exactly the doses of the version in force`, () => {
  // By default these are the seeds 1 to 60. With `SEED=17` alone there is one sequence, the one of
  // seed 17.
  const seeds = Array.from({ length: Number(SEQUENCES) }, (_, index) => Number(SEED) + index);
  const failed: string[] = [];
  for (const seed of seeds)
    try {
      sequence(seed);
    } catch (error) {
      failed.push(`SEED=${seed}\n${(error as Error).message}`);
      // Goes on after a failure to name more seeds, but stops at the fifth.
      if (failed.length > 4) break;
    }
  // Gives the real clock back before the result is asserted, also when sequences have failed.
  mock.timers.reset();
  assert.ok(!failed.length, failed.join('\n\n'));
});
