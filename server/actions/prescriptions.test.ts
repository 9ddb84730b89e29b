import assert from 'node:assert/strict';
import { after, before, mock, test } from 'node:test';
import { DateTime } from 'luxon';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import { startServer, type Server } from '../test/client.ts';
import { PrescriptionModel } from '../test/prescription-model.ts';

// not static imports, because they use files of the app: see app-files.ts
const { default: medications } = await import('./medications.ts');
const { default: residents } = await import('./residents.ts');
const { editMedication, updateMedication } = await import('./medications/versions.ts');

/*
 * Changes of prescriptions in any order, against a small model of what should be due. `SEQUENCES=10000` runs more of them,
 * and `SEED=17` repeats the one that a failure names.
 */
const { SEQUENCES = '150', SEED } = process.env;
const LAST_DAY = 9;

const zone = 'America/Los_Angeles';
const midnight = DateTime.fromISO('2027-04-05T00:00', { zone });
const timeOf = (hour: number) => midnight.plus({ hours: hour }).toUTC().toISO()!;
const hourOf = (time: string) => (Date.parse(time) - +midnight) / 3_600_000;

let server: Server;
before(async () => {
  server = await startServer();
  server.work(serverIn(ids.organization, ids.A), {}, (call) => call.removeAll('medications', {}));
});
after(() => server.stop());

/** Somebody with every permission. Unlike the server itself, they can be refused. */
const nurse = () => {
  const { isServer: _, ...session } = serverIn(ids.organization, ids.A);
  return { ...session, rights: { has: () => true } as unknown as ReadonlySet<string> };
};

interface Prescribed {
  start: number;
  times: number[] | null;
  amount: number;
}

/** A prescription on the server and in the model. Each step changes both, and compares them. */
class Trial {
  readonly model = new PrescriptionModel();
  readonly steps: string[] = [];
  private readonly residentId: string;
  private batchId = '';

  constructor() {
    this.at(0.5);
    this.residentId = this.work((call) => call.create('residents', { firstName: 'Ada', lastName: 'Moss' })).id;
  }

  get now() {
    return this.model.now;
  }

  private work<Result>(task: (call: Call) => Result, options = {}): Result {
    return server.work(nurse(), options, task) as Result;
  }

  private at(hour: number) {
    mock.timers.reset();
    mock.timers.enable({ apis: ['Date'], now: Date.parse(timeOf(hour)) });
    this.model.now = hour;
  }

  private newest(call: Call) {
    return call.list('medications', { batchId: this.batchId, active: true, $eager: { schedules: true } })[0]!;
  }

  private fieldsOf({ start, times, amount }: Prescribed, id?: string) {
    const schedule = { frequencyTypeId: 'daily', doseTypeId: 'value', doseMeasurementId: 'mg' } as const;
    const dose = { value: String(amount) };
    const clock = (times ?? []).map((time) => ({ time: `${String(time).padStart(2, '0')}:00` }));
    return {
      isPrn: !times,
      schedules: times ? [{ ...(id && { id }), ...schedule, dose, dtstart: timeOf(start), times: clock }] : [],
    };
  }

  private change(data: object, options = {}) {
    this.work((call) => {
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
    const { batchId } = this.work((call) => call.create('medications', { ...fields, ...this.fieldsOf(prescribed) }));
    this.batchId = batchId;
    this.model.versions.push({ ...prescribed, endsAt: Infinity });
    this.compare(`prescribe ${JSON.stringify(prescribed)}`);
  }

  /** A new version. After the medication has ended, it begins again. */
  update(prescribed: Prescribed) {
    const { newest, now } = this.model;
    const isOver = newest.endsAt <= now;
    const again = { statusId: 'active', heldAt: null, holdTill: null, discontinuedAt: null, changeReason: null };
    this.change({ ...this.fieldsOf(prescribed), ...(isOver && again) });
    const start = prescribed.times ? prescribed.start : now;
    this.model.versions.push({ ...prescribed, start, endsAt: isOver ? Infinity : newest.endsAt });
    this.compare(`update ${JSON.stringify(prescribed)}`);
  }

  /** A mistake in the newest version. If its times change, what was recorded of it is reset. */
  correct(prescribed: Prescribed) {
    const { newest, recorded } = this.model;
    this.work((call) => {
      const { id, schedules } = this.newest(call);
      editMedication(call, true, { id, data: this.fieldsOf(prescribed, schedules[0]?.id), query: {} } as never);
    });
    const timing = ({ start, times }: Prescribed) => JSON.stringify([start, times]);
    if (timing(newest) !== timing(prescribed))
      for (const [hour, { version }] of recorded) if (version === newest) recorded.delete(hour);
    Object.assign(newest, prescribed);
    this.compare(`correct ${JSON.stringify(prescribed)}`);
  }

  hold(from = this.now) {
    this.change({ statusId: 'hold', heldAt: timeOf(from), changeReason: 'Nausea' });
    this.model.hold = { from, till: Infinity };
    this.compare(`hold ${from}`);
  }

  resume(till = this.now) {
    this.change({ statusId: 'active', changeReason: null, holdTill: null }, { $activateAt: timeOf(till) });
    if (till > this.now) this.model.hold.till = till;
    else this.model.release(till);
    this.compare(`resume ${till}`);
  }

  end(at = this.now) {
    this.change({ statusId: 'dc', discontinuedAt: timeOf(at), changeReason: 'Cured' });
    for (const version of this.model.versions) if (version.endsAt > this.now) version.endsAt = at;
    if (at <= this.now) this.model.hold = { from: Infinity, till: Infinity };
    this.compare(`end ${at}`);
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
    for (const [hour, { state }] of recorded) if (hour > now && state !== 'given') recorded.delete(hour);
    this.compare('leave');
  }

  comeBack() {
    this.work((call) => call.patch('residents', this.residentId, { statusId: 'active', dischargedAt: null }));
    this.model.away.at(-1)!.till = this.now;
    this.compare('come back');
  }

  /** Tries to give a dose. Whether that is possible must be what the model says. */
  give(hour: number, givenAt?: number) {
    const version = this.model.inForce(hour);
    const isAllowed = this.model.mayGive(hour, givenAt);
    const [task] = this.tasks().filter((one) => one.hour === hour && one.state === 'open');
    const amount = { amountTypeId: 'total', amount: String(version.amount), strength: '10' } as const;
    const change = {
      ...{ currentState: 'pass', amounts: [amount] },
      ...(givenAt !== undefined && { performedAt: timeOf(givenAt) }),
    } as const;
    let refusal = '';
    try {
      this.work((call) => call.patch('medicationTasks', task!.id, change as never));
    } catch (error) {
      refusal = (error as Error).message;
    }
    this.steps.push(`give ${hour} ${givenAt ?? ''}`);
    assert.equal(!refusal, isAllowed, `${this.steps.join('\n')}\n${refusal || 'It was given.'}`);
    if (isAllowed) this.model.recorded.set(hour, { state: 'given', version });
    this.compare('given');
  }

  takeBack(hour: number) {
    const [task] = this.tasks().filter((one) => one.hour === hour && one.state === 'given');
    this.work((call) => call.patch('medicationTasks', task!.id, { currentState: 'created' }));
    this.model.recorded.delete(hour);
    this.compare(`take back ${hour}`);
  }

  /** Time goes on, with the timed work of the server. */
  wait(hour: number) {
    const { model } = this;
    const days = Math.floor(hour / 24) - Math.floor(model.now / 24);
    this.at(hour);
    server.work(serverIn(ids.organization, ids.A), {}, medications.everyMinute);
    if (days) server.work(serverIn(ids.organization, ids.A), {}, medications.everyDay);
    if (model.hold.till <= hour) model.release(model.hold.till);
    if (model.newest.endsAt <= hour) model.hold = { from: Infinity, till: Infinity };
    this.compare(`wait ${hour}`);
  }

  private tasks() {
    return server.work(serverIn(ids.organization, ids.A), {}, (call) => {
      const of = { medicationBatchId: this.batchId, scheduledFor: { $lt: timeOf(LAST_DAY * 24) } };
      const doses = Object.fromEntries(
        call
          .list('medicationSchedules', { 'medication.batchId': this.batchId })
          .map(({ id, dose }) => [id, (dose as { value: string }).value]),
      );
      return call
        .list('medicationTasks', { ...of, $sort: { scheduledFor: 1 } })
        .map(({ id, scheduledFor, medicationScheduleId, currentState }) => {
          const state = { created: 'open', pass: 'given' }[currentState as string] ?? 'omitted';
          return { id, hour: hourOf(scheduledFor), amount: doses[medicationScheduleId], state };
        });
    });
  }

  compare(step: string) {
    this.steps.push(`${this.now}: ${step}`);
    assert.deepEqual(
      this.tasks().map(({ hour, amount, state }) => `${hour} ${amount} ${state}`),
      this.model.doses(LAST_DAY * 24),
      this.steps.join('\n'),
    );
  }

  remove() {
    const call = (task: (call: Call) => void) => server.work(serverIn(ids.organization, ids.A), {}, task);
    call((one) => one.removeAll('medications', { batchId: this.batchId }));
    call((one) => one.remove('residents', this.residentId));
  }
}

/** The same numbers for the same seed. */
function random(seed: number) {
  let state = seed * 2654435761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const below = (limit: number) => Math.floor(next() * limit);
  const oneOf = <T>(all: readonly T[]) => all[below(all.length)]!;
  return { below, oneOf };
}

const HOURS = [8, 9, 14, 20, 21];

function sequence(seed: number) {
  const { below, oneOf } = random(seed);
  const trial = new Trial();
  const { model } = trial;
  let amount = 0;
  const prescribed = (starts: readonly number[], asNeeded = true): Prescribed => {
    const times = HOURS.filter(() => below(5) < 2);
    const isAsNeeded = asNeeded && !below(8);
    return { start: oneOf(starts), times: isAsNeeded ? null : times.length ? times : [8], amount: ++amount };
  };
  const day = () => Math.floor(trial.now / 24) * 24;
  const starts = () => [trial.now, day(), day() + 14, day() + 21, day() + 24, day() + 48, day() + 56];
  const change = () => {
    const { now, newest, hold, away, recorded } = model;
    if (away.at(-1)?.till === Infinity) return below(3) ? trial.wait(now + 1 + below(30)) : trial.comeBack();
    const isOver = newest.endsAt <= now;
    const open = model.doses(day() + 24).filter((line) => line.endsWith('open'));
    const given = [...recorded].filter(([, { state }]) => state === 'given').map(([hour]) => hour);
    const pick = below(20);
    if (pick < 4) return trial.update(prescribed(starts()));
    if (pick < 6 && newest.times) return trial.correct(prescribed([newest.start, ...starts()], false));
    if (pick < 8 && !isOver) {
      if (hold.from === Infinity) return trial.hold(oneOf([now, now - 3, now + 5, day() + 31]));
      if (hold.from <= now) return trial.resume(oneOf([now, now - 2, day() + 32, now + 7]));
    }
    if (pick < 10 && !isOver) return trial.end(oneOf([now, now, now + 6, day() + 36, day() + 60]));
    if (pick < 11) return trial.leave();
    if (pick < 15 && open.length) return trial.give(Number(oneOf(open).split(' ')[0]));
    if (pick < 16 && given.length) return trial.takeBack(oneOf(given));
    return trial.wait(now + 1 + below(20));
  };
  trial.prescribe(prescribed([0, 0, 8, 24]));
  for (let step = 0; step < 12 && trial.now < (LAST_DAY - 3) * 24; step++) change();
  trial.remove();
}

test(`${SEQUENCES} random sequences of changes have exactly the doses of the version in force`, () => {
  const seeds = SEED ? [Number(SEED)] : Array.from({ length: Number(SEQUENCES) }, (_, at) => at + 1);
  const failed: string[] = [];
  for (const seed of seeds)
    try {
      sequence(seed);
    } catch (error) {
      failed.push(`SEED=${seed}\n${(error as Error).message}`);
      if (failed.length > 4) break;
    }
  mock.timers.reset();
  assert.ok(!failed.length, failed.join('\n\n'));
});
