/*
 * Plays random sequences of doses and corrections against a running server and keeps a plain model
 * of them beside it. Each step changes the model and the server together, then `check` compares
 * the recorded amounts and what is left in each package with the model. A second test uses fixed
 * numbers for as-needed doses and their limit over 24 hours. Both tests share one server and one
 * mocked clock, which moves only when `work` is called.
 */
import assert from 'node:assert/strict';
import { after, before, mock, test } from 'node:test';
import { DateTime } from 'luxon';
import { without } from '../../src/core/helpers/without.ts';
import { ids } from '../demo/demo-facility.ts';
import { serverIn } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import { startServer, type Server } from '../test/client.ts';
import { random } from '../test/random.ts';

// not static imports, because they use files of the app: see app-files.ts
const { editMedication } = await import('./medications/versions.ts');
const { rightsOf } = await import('../session/rights.ts');
const { quantityLeft } = await import('./medications/package-history.ts');

/*
 * Doses between corrections of strengths, units, packages and doses, in any order. Whatever is corrected, the tablets that
 * somebody took stay. `SEQUENCES=1000` runs more of them, and `SEED=17` repeats the one that a failure names.
 */
const { SEED = '1', SEQUENCES = process.env['SEED'] ? '1' : '40' } = process.env;
/**
 * More than a sequence can use up: 25 steps of at most 4 tablets are 100.
 */
const FULL = 1000;

let server: Server;
before(async () => {
  server = await startServer();
  mock.timers.enable({ apis: ['Date'], now: Date.now() });
});
after(() => {
  mock.timers.reset();
  return server.stop();
});

/** Somebody with every permission. Unlike the server itself, they can be refused. */
const nurse = () => ({
  ...without(serverIn(ids.organization, ids.A), 'isServer'),
  rights: rightsOf([], true),
});
const work = <Result>(task: (call: Call) => Result, options = {}) => {
  // The mocked clock stands still by itself, so without this tick two changes in a row could carry
  // the same time.
  mock.timers.tick(1);
  return server.work(nurse(), options, task) as Result;
};
/** The same for what is asked about first. */
const sure = (task: (call: Call) => unknown) => {
  try {
    work(task);
  } catch (error) {
    // A refusal that lists its reasons is a question, so the same task runs again with those
    // reasons confirmed. An error without reasons is a real failure.
    const $confirmed = (error as { data?: { reasons?: string[] } }).data?.reasons;
    if (!$confirmed) throw error;
    work(task, { $confirmed });
  }
};

type Unit = 'mg' | 'mcg';
interface Strength {
  value: string;
  unit: Unit;
}
const textOf = ({ value, unit }: Strength) => `${value} ${unit}`;

/** What somebody has in their hand. */
interface Taken {
  id: string;
  tablets: number;
  /** Which package it comes from. Without one, it has the strength of the prescription. */
  from: number | null;
  state: 'prepared' | 'given';
  /**
   * Set by a correction after the dose was prepared. `give` must then be refused, even if the dose
   * was given in between and taken back.
   */
  isOutdated: boolean;
}

function sequence(seed: number) {
  const { below, oneOf } = random(seed);
  const steps: string[] = [];
  const start = DateTime.now().setZone('America/Los_Angeles').startOf('day');
  const prescribed: Strength = { value: '5', unit: 'mg' };
  const schedule = { frequencyTypeId: 'daily', doseTypeId: 'value', doseMeasurementId: 'mg' } as const;
  const times = ['08', '12', '16', '20'].map((hour) => ({ time: `${hour}:00` }));
  const residentId = work((call) => call.create('residents', { firstName: 'Ada', lastName: `Moss ${seed}` })).id;
  const medication = work((call) =>
    call.create('medications', {
      residentId,
      genericName: 'Example',
      formId: 'tablet',
      strength: '5',
      measurementId: 'mg',
      schedules: [{ ...schedule, dtstart: start.toISO()!, times, dose: { value: '10' } }],
    }),
  );
  // the last one doesn't say its strength
  const packages = [{ value: '5', unit: 'mg' } as const, { value: '10', unit: 'mg' } as const, null].map((own) => {
    const item = { medicationId: medication.id, amountTypeId: 'qty', amount: String(FULL) } as const;
    const strength = own && textOf(own);
    const { id } = work((call) => call.create('medicationInventoryItems', { ...item, strength }));
    // The last package shares the `prescribed` object, so it follows each correction of the
    // prescription by itself. The others get copies, which can change alone.
    return { id, strength: own ? { ...own } : prescribed };
  });
  const taken: Taken[] = [];
  // Looked up anew for each check: once 5 mg is corrected to 10 mg, 2 tablets are expected as `2
  // of 10 mg`.
  const strengthOfDose = ({ from }: Taken) => (from === null ? prescribed : packages[from]!.strength);

  /** A package or, without one, the prescription has changed. */
  const outdate = (isAffected: (dose: Taken) => boolean) => {
    // Given doses are marked as well, because `takeBack` may make them prepared again.
    for (const dose of taken) if (isAffected(dose)) dose.isOutdated = true;
  };
  const correct = (changes: object, doseChanges: object = {}) =>
    sure((call) => {
      const schedules = call
        .list('medicationSchedules', { medicationId: medication.id })
        .map(({ id }) => ({ id, ...doseChanges }));
      editMedication(call, true, { id: medication.id, data: { ...changes, schedules }, query: {} } as never);
    });

  const actions = {
    prepare() {
      const used = new Set(taken.map(({ id }) => id));
      const task = work((call) => call.list('medicationTasks', { medicationId: medication.id })).find(
        ({ id }) => !used.has(id),
      )!;
      const from = oneOf([0, 0, 1, 2, null]);
      const dose: Taken = { id: task.id, tablets: oneOf([0.5, 1, 2, 4]), from, state: 'prepared', isOutdated: false };
      const { value, unit } = strengthOfDose(dose);
      // About one dose in three is written as a total, the others as a number of tablets: 2
      // tablets of 5 mg are `10 mg` or `2`. Both must still be 2 tablets after a correction.
      const isTotal = !below(3);
      const amount = {
        medicationInventoryItemId: from === null ? null : packages[from]!.id,
        amountTypeId: isTotal ? ('total' as const) : ('qty' as const),
        amount: isTotal ? `${dose.tablets * Number(value)} ${unit}` : String(dose.tablets),
        strength: `${value} ${unit}`,
      };
      const change = { currentState: 'pop', amounts: [amount], amountNotes: 'One tablet fell' };
      work((call) => call.patch('medicationTasks', task.id, change as never));
      taken.push(dose);
      return `${dose.tablets} of ${textOf({ value, unit })} from ${from}`;
    },
    give() {
      const dose = taken.find(({ state }) => state === 'prepared');
      if (!dose) return 'nothing';
      const give = () => work((call) => call.patch('medicationTasks', dose.id, { currentState: 'pass' }));
      // An outdated dose that is accepted fails the sequence, and so does a current one that is
      // refused.
      if (dose.isOutdated) assert.throws(give, /has changed since this was prepared/);
      else give();
      if (!dose.isOutdated) dose.state = 'given';
      else {
        // A refused dose leaves the model, so its tablets count as back in the package and its
        // task can be prepared again.
        work((call) => call.patch('medicationTasks', dose.id, { currentState: 'created' }));
        taken.splice(taken.indexOf(dose), 1);
      }
      return dose.isOutdated ? 'refused' : 'given';
    },
    takeBack() {
      const dose = taken.find(({ state }) => state === 'given');
      if (!dose) return 'nothing';
      work((call) => call.patch('medicationTasks', dose.id, { currentState: 'pop' }));
      dose.state = 'prepared';
      return '';
    },
    correctPackage() {
      // The third package is kept out: its strength is the `prescribed` object, so a new value
      // here would change the prescription in the model.
      const at = below(2);
      const { id, strength } = packages[at]!;
      const value = oneOf(['2.5', '5', '10']);
      // Compared before the value is overwritten. The same value is still sent to the server, but
      // must not outdate anything.
      if (value !== strength.value) outdate(({ from }) => from === at);
      strength.value = value;
      work((call) => call.patch('medicationInventoryItems', id, { strength: textOf(strength) }));
      return `${at} to ${textOf(strength)}`;
    },
    correctStrength() {
      const value = oneOf(['5', '10']);
      // A new strength outdates every dose, even from packages with a strength of their own.
      if (value !== prescribed.value) outdate(() => true);
      prescribed.value = value;
      correct({ strength: value });
      return textOf(prescribed);
    },
    correctUnit() {
      const mistaken = textOf(prescribed);
      prescribed.unit = prescribed.unit === 'mg' ? 'mcg' : 'mg';
      // A package that said exactly the same as the prescription is expected to change with it: 5
      // mg becomes 5 mcg, while 10 mg stays. That is why the old text is taken before the unit
      // changes.
      for (const { strength } of packages) if (textOf(strength) === mistaken) strength.unit = prescribed.unit;
      outdate(() => true);
      correct({ measurementId: prescribed.unit }, { doseMeasurementId: prescribed.unit });
      return textOf(prescribed);
    },
    correctDose() {
      outdate(() => true);
      // Here `steps` holds only the finished steps, so no two corrections in a sequence give the
      // same dose: after 7 steps it is 17.
      const value = String(10 + steps.length);
      correct({}, { dose: { value } });
      return value;
    },
  };

  const names = Object.keys(actions) as (keyof typeof actions)[];
  for (let step = 0; step < 25; step++) {
    // With all seven names added, `prepare` and `give` have three of the eleven places each, and
    // every other action has one.
    const name = oneOf(['prepare', 'prepare', 'give', 'give', ...names] as const);
    steps.push(name);
    try {
      steps.push(`${steps.pop()} ${actions[name]()}`);
      check();
    } catch (error) {
      throw new Error(`${steps.join('\n')}\n${(error as Error).message}`);
    }
  }

  function check() {
    const recorded = (call: Call, { id: medicationTaskId }: Taken) => {
      const [one] = call.list('medicationTaskAmounts', { medicationTaskId });
      const { amountTypeId, amount, strength } = one!;
      // A total is divided by the strength recorded with it: `20 mg` of `10 mg` is 2. `parseFloat`
      // drops the units, so only the strength in the result shows a wrong one.
      const tablets = amountTypeId === 'qty' ? Number(amount) : parseFloat(amount!) / parseFloat(strength!);
      return `${tablets} of ${strength}`;
    };
    work((call) => {
      const expected = taken.map((dose) => `${dose.tablets} of ${textOf(strengthOfDose(dose))}`);
      assert.deepEqual(
        taken.map((dose) => recorded(call, dose)),
        expected,
      );
      for (const [at, { id }] of packages.entries()) {
        // Prepared tablets have left the package too, not only the given ones.
        const gone = taken.filter(({ from }) => from === at).reduce((sum, { tablets }) => sum + tablets, 0);
        assert.equal(quantityLeft(call, call.get('medicationInventoryItems', id)), FULL - gone);
      }
    });
  }
}

test(`whatever is corrected in ${SEQUENCES} random sequences, the number of tablets that were taken stays`, () => {
  const seeds = Array.from({ length: Number(SEQUENCES) }, (_, index) => Number(SEED) + index);
  for (const seed of seeds)
    try {
      sequence(seed);
    } catch (error) {
      assert.fail(`SEED=${seed}\n${(error as Error).message}`);
    }
});

test('after a correction, as-needed doses count as what was in the syringe or the cup', () => {
  const injection = { formId: 'injection', measurementId: 'unitml', doseMeasurementId: 'unit' } as const;
  const syrup = { formId: 'liquid', measurementId: 'mgml', doseMeasurementId: 'mg' } as const;
  // 0.14 mL at 100 units per mL are 14 units. Read with the corrected 300, the same syringe would
  // hold 42. For the syrup, 10/5 and 2/1 are both 2 mg per mL, so its 10 mg must stay.
  for (const { drug, from, to, dose, taken, isPacked } of [
    { drug: injection, from: '100', to: '300', dose: '14', taken: '0.14 mL', isPacked: true },
    { drug: syrup, from: '10/5', to: '2/1', dose: '10', taken: '10 mg', isPacked: false },
  ]) {
    const residentId = work((call) => call.create('residents', { firstName: 'Ada', lastName: drug.formId })).id;
    const limits = { isPrn: true, dose: { value: dose }, maxDose: '20', maxDosePeriodHours: 24 } as const;
    const prescribed = { residentId, genericName: 'Example', strength: from, ...drug, ...limits };
    const { id: medicationId } = work((call) => call.create('medications', prescribed));
    const bottle = {
      medicationId,
      amountTypeId: 'total',
      amount: '10',
      amountMeasurementId: 'ml',
      strength: from,
    } as const;
    const item = isPacked ? work((call) => call.create('medicationInventoryItems', bottle)).id : null;
    const give = (amount: string, strength: string) =>
      work((call) => {
        const amounts = [{ amountTypeId: 'total', amount, strength, medicationInventoryItemId: item }] as const;
        const prn = { residentId, medicationId, reason: 'Pain', givenAt: new Date().toISOString() };
        return call.create('prns', { ...prn, amounts });
      });
    give(taken, from);
    // The limit is 20. After one injection of 14 units, another would make 28. Two syrup doses of
    // 10 mg make exactly 20, which is still allowed, so only a third is refused.
    if (!isPacked) give(taken, from);
    const unit = drug.doseMeasurementId;
    assert.throws(() => give(`${dose} ${unit}`, from), /24 hours/);
    sure((call) =>
      item
        ? call.patch('medicationInventoryItems', item, { strength: to })
        : editMedication(call, true, { id: medicationId, data: { strength: to }, query: {} } as never),
    );
    assert.throws(() => give(`${dose} ${unit}`, to), /24 hours/);
    const amounts = work((call) => call.list('prnAmounts', { 'prn.medicationId': medicationId }));
    // The injection was given as a volume but now reads in units. Both syrup doses read the same,
    // so the set holds them once.
    assert.deepEqual(new Set(amounts.map(({ amount }) => amount)), new Set([isPacked ? '14 units' : '10 mg']));
  }
});
