/*
 * Drives the form for as-needed doses through its screen, against a fake server and a clock that
 * stands still. A test opens the form, answers the requests for residents, earlier doses and other
 * prescriptions by hand, and then types and submits. It checks the message that keeps a dose back,
 * and the data and parameters of the request that would save it. Events sent through
 * `world.server` play the part of colleagues who change something meanwhile. The list of calls
 * grows during a test, so the order matters: the first entry is the oldest request, and `.at(-1)`
 * the one just made.
 */
import type { WritableSignal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { Prn } from '../../../data/entities/records';
import { CurrentFacility } from '../../../store/session/current-facility';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { entitySlices } from '../../../store/slices';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { byPressure } from '../testing/doses';
import VrmGivePrnFormComponent from './give-prn.form';
import { prnGraph } from './prn';

/**
 * This is 1:00 PM on the facility's clock, seven hours behind UTC, so a typed "09:00" is 16:00
 * UTC, four hours ago. The expected texts below, such as "Next dose after 2:00 PM", are worked out
 * from this moment and change with it.
 */
const NOW = Date.parse('2024-03-10T20:00:00Z');
/**
 * Takes fractions and negative numbers, too: 0.1 is six minutes ago, and -48 is two days ahead.
 */
const hoursAgo = (hours: number) => new Date(NOW - hours * 3_600_000).toISOString();

/**
 * Created 99 hours ago, which is before any time that the tests type. A version made with
 * `hoursAgo(3)` therefore follows this one at 10:00 AM.
 */
const common = {
  createdAt: hoursAgo(99),
  active: true,
  statusId: 'active',
  isPrn: true,
  formId: 'tablet',
  measurementId: 'mg',
  version: 1,
};
/**
 * The package comes after `more`, so `more` can't replace it. The batch stands for the
 * prescription: a copy with another `id` but the same `batchId` is another version of it, while a
 * new call with a new id makes a separate prescription.
 */
const medication = (id: string, residentId: string, genericName: string, strength: string, more = {}) => ({
  ...common,
  id,
  batchId: `batch of ${id}`,
  residentId,
  genericName,
  strength,
  doseMeasurementId: 'mg',
  doseTypeId: 'value',
  dose: { value: strength },
  ...more,
  batchInventoryItems: [{ id: `item of ${id}`, medicationBatchId: `batch of ${id}`, strength, itemNumber: 1 }],
});
/**
 * The one medication here with limits: four hours between doses, and 2,000 mg in 24 hours. A
 * tablet has 500 mg, so a quantity of 2 is 1,000 mg, half of what a day allows.
 */
const painkiller = medication('m1', 'r1', 'Acetaminophen', '500', {
  dose: { min: '500', max: '1000' },
  doseIntervalHours: 4,
  maxDose: '2000',
  maxDosePeriodHours: 24,
});
/**
 * Its dose depends on a blood pressure log. The tests below rely on a systolic value of 90 holding
 * it back and 120 giving one tablet.
 */
const tablet = medication('m2', 'r1', 'Metoprolol', '25', { dose: byPressure });
/**
 * The empty list is set after the call because `medication` adds a package to whatever it makes.
 */
const narcotic = { ...medication('m4', 'r1', 'Oxycodone', '5', { isNarcotic: true }), batchInventoryItems: [] };
/**
 * Has neither an interval nor a maximum, so the form has no limit to check it against.
 */
const syrup = medication('m3', 'r2', 'Loperamide', '2');
const residents = [
  { id: 'r1', firstName: 'Harold', lastName: 'Lind', statusId: 'active', medications: [painkiller, tablet, narcotic] },
  { id: 'r2', firstName: 'Rosa', lastName: 'Diaz', statusId: 'active', medications: [syrup] },
];
/**
 * The amount is a total in the unit of the prescription, not a number of tablets: "1000" is 1,000
 * mg of the painkiller. As `amounts` comes after `more`, a test that needs other amounts replaces
 * them in the result.
 */
const taken = (id: string, hours: number, amount: string, more: Partial<Prn> = {}) => ({
  id,
  residentId: 'r1',
  medicationId: 'm1',
  medicationBatchId: 'batch of m1',
  givenAt: hoursAgo(hours),
  ...more,
  amounts: [{ id: `amount of ${id}`, prnId: id, amountTypeId: 'total', amount, strength: '500' }],
});

/**
 * The text of an option, by which `choose` finds it: name, strength and dose. For the tablet, a
 * request to record the log stands in the place of the dose.
 */
const PAINKILLER = 'Acetaminophen 500 mg 500 mg to 1,000 mg';
const TABLET = 'Metoprolol 25 mg Record log for dose';

describe('giving a dose as needed', () => {
  let world: ReturnType<typeof startForms>;
  // Filters anew on each use, so that requests made since the last look are included. Loading is
  // the default method.
  const calls = (path: string, method = 'find') =>
    world.server.calls.filter((call) => call.path === path && call.method === method);

  // Just `Date` is faked. It stays at `NOW` until a test moves it, while timers and promises run
  // on, so that waiting for the screen still ends.
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'], now: NOW });
    world = startForms(entitySlices);
  });
  afterEach(() => vi.useRealTimers());

  // The residents bring their medications along, so both selects have options once this request is
  // answered. With a `residentId` the resident is already chosen, and with a `prn` the form
  // corrects that dose.
  async function open(inputs = {}) {
    const screen = await FormScreen.open(VrmGivePrnFormComponent, inputs);
    await calls('residents')[0]!.answer(residents);
    await screen.stable();
    return screen;
  }
  // Choosing a medication makes the form ask for its earlier doses, and the last request is the
  // one for this choice. A test that wants to see the form waiting uses `screen.choose` instead,
  // which answers nothing.
  async function choose(screen: FormScreen<unknown>, name: string, earlier: object[] = []) {
    await screen.choose('PRN Medication', name);
    await calls('prns').at(-1)!.answer(earlier);
    await answerOthers();
    await screen.stable();
  }
  /** The resident's other prescriptions, which the form asks for, too. */
  async function answerOthers() {
    // Answers with what the store already has, so that loading ends without changing any
    // medication. Prescriptions that a test has sent before are included.
    const all = world.store.selectSignal(MedicationsSelectors.selectAll)();
    for (const { params, answer } of calls('medications')) {
      const { residentId } = params.query!;
      if (residentId) await answer(all.filter((one) => one.residentId === residentId));
    }
  }
  // An empty text means that nothing keeps the dose back. Errors at a field are separate, and are
  // read with `screen.note`.
  const waitsFor = (screen: FormScreen<unknown>) => screen.text('[frame-message]');
  const saved = () => calls('prns', 'create');

  it('waits until earlier doses are known, and sends what was chosen', async () => {
    const screen = await open();
    await screen.choose('Resident', 'Harold Lind');
    // Chosen without the helper `choose`, which would answer the two requests at once and hide
    // that the form waits for each of them.
    await screen.choose('PRN Medication', PAINKILLER);
    expect(waitsFor(screen)).toBe('Loading earlier doses...');
    await calls('prns')[0]!.answer([]);
    await screen.stable();
    expect(waitsFor(screen)).toBe('Loading earlier doses...'); // of the same drug under another prescription
    await answerOthers();
    await screen.stable();
    expect(waitsFor(screen)).toBe('');
    await screen.type('Quantity', '2');
    await screen.type('Reason', 'Headache');
    await screen.press('Submit');
    // Compares the whole dose, so that a value meant for the form alone, such as `override`, would
    // be noticed if it were sent. The strength and the package come from the prescription, not
    // from what was typed.
    expect(saved()[0]!.data).toEqual({
      residentId: 'r1',
      medicationId: 'm1',
      medicationBatchId: 'batch of m1',
      reason: 'Headache',
      givenBy: 'u1',
      amountNotes: null, // the server sets the time
      amounts: [
        {
          id: expect.any(String),
          amountTypeId: 'qty',
          amount: '2',
          strength: '500 mg',
          medicationInventoryItemId: 'item of m1',
        },
      ],
    });
    // the live event for this dose arrives before the reply, and must not look like a refusal
    world.server.send('prns', 'created', taken('p1', 0, '1000'));
    await screen.stable();
    // While no save is under way, a dose given at this moment leads to "Next dose after 5:00 PM",
    // as later tests show. Here the user's own dose must not cause that.
    expect(waitsFor(screen)).toBe('');
  });

  it('offers what is daily from Monday on until then, and no longer what is daily now', async () => {
    const screen = await open({ residentId: 'r1' });
    // Keeps the batch and takes version 2, so that the daily medication continues the as-needed
    // prescription instead of standing beside it.
    const daily = (of: object, dtstart: string) => {
      const id = `${(of as typeof syrup).id} daily`;
      const schedule = {
        id: `schedule of ${id}`,
        medicationId: id,
        isActive: true,
        dtstart,
        times: [{ time: '08:00' }],
      };
      return { ...of, id, version: 2, isPrn: false, schedules: [schedule] };
    };
    // Both as-needed versions are inactive now. What tells them apart is the start of the
    // schedule: two days ahead for the painkiller, which is still offered until then, and two days
    // ago for the tablet, which is not.
    const [later, before] = [painkiller, tablet].map((one) => ({ ...one, active: false }));
    world.server.send('medications', 'patched', later!);
    world.server.send('medications', 'patched', before!);
    await screen.stable();
    await calls('medications')
      .at(-1)!
      .answer([later, before, daily(painkiller, hoursAgo(-48)), daily(tablet, hoursAgo(48))]);
    await screen.stable();
    await screen.tick('PRN Medication');
    // The first word of an option is the name of the drug, which is enough to tell these apart.
    const options = [...document.querySelectorAll('[role=option]')].map((one) => one.textContent?.trim().split(' ')[0]);
    expect(options).toEqual(['Acetaminophen', 'Oxycodone']);
  });

  it('does not recommend what was just given under another prescription', async () => {
    const other = medication('m5', 'r1', 'Acetaminophen', '500', { instructions: 'For fever' });
    const screen = await open({ residentId: 'r1' });
    world.server.send('medications', 'created', other);
    await choose(screen, PAINKILLER);
    const dose = { medicationId: 'm5', medicationBatchId: 'batch of m5' };
    const given = (hours: number) => taken('p5', hours, '500', dose);
    // Each prescription is asked for by its batch. The dose belongs to the other one, so the
    // painkiller itself has no earlier dose, and anything that holds back the recommendation comes
    // from the same drug elsewhere.
    for (const { params, answer } of calls('prns'))
      await answer(params.query!.medicationBatchId === other.batchId ? [given(1)] : []);
    for (const { answer } of calls('medication-tasks')) await answer([]);
    await screen.stable();
    expect(screen.text('vrm-same-drug')).toContain('Last dose: 500 mg');
    expect(screen.text('vrm-last-given')).not.toContain('May be given now');
    // The same dose, moved from one hour ago to five. That is past the painkiller's interval of
    // four hours, so the recommendation appears.
    world.server.send('prns', 'patched', given(5));
    await screen.stable();
    expect(screen.text('vrm-last-given')).toContain('May be given now');
  });

  it('says that the prescription has changed, unless the dose was given before that', async () => {
    const screen = await open({ residentId: 'r2' });
    await choose(screen, 'Loperamide 2 mg 2 mg');
    expect(waitsFor(screen)).toBe('');
    // Spread from the syrup, so it has the same batch and is its next version, in force from this
    // moment.
    const next = { ...syrup, id: 'm3 lower', version: 2, dose: { value: '1' }, createdAt: hoursAgo(0) };
    world.server.send('medications', 'created', next);
    world.server.send('medications', 'patched', { ...syrup, active: false });
    await screen.stable();
    expect(waitsFor(screen)).toMatch(/^This prescription has changed\. The dose is now 1\smg\. Choose it again, or/);
    expect(screen.text('vrm-last-given')).not.toContain('May be given now');
    expect(screen.note('PRN Medication')).toBe('This can no longer be given. Choose again');
    // Kept so that the test can return to the present. Typing the time shown at the start makes it
    // a dose given now again.
    const { value: time } = screen.field('Given Time');
    // Half past midnight is before the new version was created. The old dose of 2 mg applied then,
    // so both messages disappear and the medication stays chosen.
    await screen.type('Given Time', '00:30');
    expect([waitsFor(screen), screen.note('PRN Medication')]).toEqual(['', '']);
    expect(screen.field('PRN Medication').textContent).toContain('Loperamide');
    await screen.type('Given Time', time);
    await choose(screen, 'Loperamide 2 mg 1 mg');
    expect(waitsFor(screen)).toBe('');
  });

  it('says that the instructions have changed since they were read, but not those of an earlier time', async () => {
    const screen = await open({ residentId: 'r2' });
    // The first version holds from 99 hours ago, and the second from 10:00 AM. The version numbers
    // have to follow the same order as the times.
    const before = { ...syrup, id: 'before', version: 0, active: false, instructions: 'Before meals' };
    const now = { ...syrup, instructions: 'After each loose stool', createdAt: hoursAgo(3) };
    for (const one of [before, now]) world.server.send('medications', 'patched', one);
    await screen.stable();
    await choose(screen, 'Loperamide 2 mg 2 mg');
    // The instructions that apply, and the callout that says they have changed.
    const news = () => [screen.text('.instructions'), screen.text('section vrm-callout')];
    expect(news()).toEqual(['After each loose stool', '']);
    const { value: time } = screen.field('Given Time');
    // 9:00 AM falls under the earlier version. Its text differs from what was read at first, but
    // there is no callout: the user went back in time, and nobody changed the prescription.
    await screen.type('Given Time', '09:00');
    expect(news()).toEqual(['Before meals', '']);
    await screen.type('Given Time', time);
    world.server.send('medications', 'patched', { ...now, instructions: 'NOT today: stool sample' });
    await screen.stable();
    const told = 'The instructions have changed since you opened this form.';
    expect(news()).toEqual(['NOT today: stool sample', told]);
  });

  it('keeps back what comes too soon after a dose of an earlier version, and says until when', async () => {
    const screen = await open({ residentId: 'r1' });
    // Measured in grams, unlike the current version. The 0.5 below is therefore 500 mg, and read
    // with the current unit it would count as next to nothing.
    const earlier = { ...painkiller, id: 'version 0', active: false, doseMeasurementId: 'g' };
    // Brings its own version along, as the store has no medication with this id.
    const dose = { ...taken('p1', 3, '0.5', { medicationId: earlier.id }), medication: earlier };
    await choose(screen, PAINKILLER, [dose]);
    expect(screen.text('vrm-last-given > p:last-child')).toBe('In the last 24 hours: 500 mg of at most 2,000 mg');
    // Given three hours ago, at 10:00 AM. With the interval of four hours the next dose is due
    // after 2:00 PM, in one hour.
    expect(waitsFor(screen)).toBe('Next dose after 2:00 PM');
    expect(screen.text('vrm-last-given .state')).toBe('Next dose after 2:00 PM (in 1 h 0 min)');
    expect(screen.has('Reason') && !screen.has('Amount Type')).toBe(true);
    await screen.press('Submit');
    expect(saved()).toEqual([]);
  });

  // The columns after the name are the doses that are new in the second answer, the error that
  // replaces it, the message afterwards, and how many doses are sent.
  it.each([
    ['nothing new is known', [], undefined, '', 1],
    ['a colleague was faster', [taken('p2', 0, '500')], undefined, 'Next dose after 5:00 PM', 0],
    ['they can’t be loaded', [], { className: 'timeout' }, 'Earlier doses could not be loaded.', 0],
  ])('keeps earlier doses in sight after a cut line, and is sent once they are up to date: %s', async (...args) => {
    const [, news, error, obstacle, sent] = args;
    // Six hours ago is past the interval, and its 1,000 mg with the two tablets typed below make
    // exactly the 2,000 mg allowed. Without news, nothing stands in the way.
    const before = taken('p1', 6, '1000');
    const screen = await open({ residentId: 'r1' });
    await choose(screen, PAINKILLER, [before]);
    await screen.type('Quantity', '2');
    await screen.type('Reason', 'Headache');
    // A new connection makes the form load the earlier doses a second time, since events may have
    // been missed. Meanwhile it shows the known ones and no message.
    world.server.reconnects.update((count) => count + 1);
    await screen.stable();
    const again = calls('prns').at(-1)!;
    expect([calls('prns').length, waitsFor(screen)]).toEqual([2, '']);
    expect(screen.text('vrm-last-given')).toContain('In the last 24 hours: 1,000 mg of at most 2,000 mg');
    // Pressed once, while the second request is open. The submission waits for the answer and then
    // goes on or stops by itself, so the test doesn't press again.
    await screen.press('Submit');
    expect(saved()).toEqual([]);
    await (error ? again.fail({ message: 'No answer', ...error }) : again.answer([before, ...news]));
    await screen.stable();
    expect([saved().length, waitsFor(screen)]).toEqual([sent, obstacle]);
    expect(screen.text('vrm-last-given')).toContain('In the last 24 hours');
  });

  it('takes no note about an amount along to another medication', async () => {
    const screen = await open({ residentId: 'r1' });
    await choose(screen, PAINKILLER);
    await screen.tick('Override Amount');
    await screen.type('Amount Notes', 'The doctor said three');
    // Unticked and ticked once more to show that this alone keeps the note. The empty field at the
    // end must then come from the change of medication.
    await screen.tick('Override Amount');
    await screen.tick('Override Amount');
    expect(screen.field('Amount Notes').value).toBe('The doctor said three');
    await screen.choose('Resident', 'Rosa Diaz');
    await choose(screen, 'Loperamide 2 mg 2 mg');
    await screen.tick('Override Amount');
    expect(screen.field('Amount Notes').value).toBe('');
  });

  it('counts what another facility gave before the resident moved here', async () => {
    const screen = await open({ residentId: 'r1' });
    const amounts = [{ amountTypeId: 'qty', amount: '1', strength: '500' }];
    const context = { medication: { strength: '500', measurementId: 'mg' }, doseMeasurementId: 'mg' };
    // One tablet of 500 mg, three hours ago. It moves the next dose to 2:00 PM, which the
    // painkiller's own dose six hours ago would not do, and raises the total from 1,000 to 1,500
    // mg.
    const givenElsewhere = [{ givenAt: hoursAgo(3), amounts, context }];
    world.server.send('medications', 'patched', { ...painkiller, givenElsewhere });
    await choose(screen, PAINKILLER, [taken('p1', 6, '1000')]);
    expect(waitsFor(screen)).toBe('Next dose after 2:00 PM');
    expect(screen.text('vrm-last-given > p:last-child')).toBe('In the last 24 hours: 1,500 mg of at most 2,000 mg');
  });

  it('stands back when a colleague was faster, and looks again after a failure', async () => {
    const screen = await open({ residentId: 'r1' });
    await choose(screen, PAINKILLER);
    await screen.type('Quantity', '2');
    await screen.type('Reason', 'Headache');
    await screen.press('Submit');
    // After a timeout nobody knows whether the dose was saved. The form stays open, keeps what was
    // typed, and asks for the earlier doses a second time.
    await saved()[0]!.fail({ className: 'timeout', message: 'No answer' });
    await screen.stable();
    expect([world.result(), calls('prns').length]).toEqual(['open', 2]);
    await calls('prns').at(-1)!.answer([]);
    await screen.stable();
    expect([screen.field('Quantity').value, waitsFor(screen)]).toEqual(['2', '']);
    // The id of its amount is not one that this form has sent, so it counts as a colleague's dose
    // and blocks the next one for four hours.
    world.server.send('prns', 'created', taken('p1', 0, '500'));
    await screen.stable();
    expect(waitsFor(screen)).toBe('Next dose after 5:00 PM');
    // not a colleague's, but the one whose answer was lost
    const own = taken('p2', 0, '1000');
    // The form gave this id to the first amount before sending it. It is how a dose that arrives
    // as an event is recognized as the user's own, so the form closes with it.
    const { id } = (saved()[0]!.data as { amounts: { id: string }[] }).amounts[0]!;
    world.server.send('prns', 'created', { ...own, amounts: [{ ...own.amounts[0], id }] });
    await screen.stable();
    expect(world.result()).toMatchObject({ id: 'p2' });
  });

  it('closes if a dose turns out to be saved, and never takes the next one for the same', async () => {
    const screen = await open({ residentId: 'r1' });
    // Sends a dose whose answer gets lost. The error makes the form load the earlier doses afresh,
    // and that request has to be answered before the form can go on.
    const lose = async (name: string, quantity: string) => {
      await choose(screen, name);
      await screen.type('Quantity', quantity);
      await screen.type('Reason', 'Headache');
      await screen.press('Submit');
      await saved().at(-1)!.fail({ className: 'timeout', message: 'No answer' });
      await calls('prns').at(-1)!.answer([]);
      await screen.stable();
    };
    await lose(PAINKILLER, '2');
    await screen.choose('Resident', 'Rosa Diaz');
    await lose('Loperamide 2 mg 2 mg', '1');
    // Another resident is another dose, so `choose` takes a new request id for it. With the old
    // one, the second dose would go out under the identity of the first.
    const ids = saved().map(({ params }) => params.requestId);
    expect(new Set(ids).size).toBe(2);
    expect(world.result()).toBe('open');
    // Sends the dose under the amount id of the given attempt, as if the server had saved that
    // attempt after all.
    const arrive = async (index: number, dose: { id: string; amounts: readonly object[] }) => {
      const { id } = (saved()[index]!.data as { amounts: { id: string }[] }).amounts[0]!;
      world.server.send('prns', 'created', { ...dose, amounts: [{ ...dose.amounts[0], id }] });
      await screen.stable();
    };
    // The first dose arrives late, when the form is already about the second. Closing now would
    // pass off the painkiller as the syrup just entered, so the form stays open until the second
    // one arrives.
    await arrive(0, taken('p1', 0, '2'));
    expect(world.result()).toBe('open');
    await arrive(1, taken('p2', 0, '1', { medicationId: 'm3' }));
    expect(world.result()).toMatchObject({ id: 'p2' });
  });

  it('counts what was given in a day', async () => {
    const screen = await open({ residentId: 'r1' });
    // The dose from 25 hours ago has left the period, so 1,500 mg count. Two tablets would make
    // 2,500 mg and are refused; one makes exactly 2,000 mg and is sent.
    await choose(screen, PAINKILLER, [taken('p3', 5, '1000'), taken('p2', 23, '500'), taken('p1', 25, '1000')]);
    await screen.type('Reason', 'Headache');
    await screen.type('Quantity', '2');
    await screen.press('Submit');
    expect(screen.text('vrm-form-rows [role=alert]')).toContain('The maximum dose allowed in 24 hours is 2,000 mg.');
    await screen.type('Quantity', '1');
    await screen.press('Submit');
    expect(saved().length).toBe(1);
  });

  it('tells two prescriptions of one drug by what they are for', async () => {
    const screen = await open({ residentId: 'r1' });
    // Name, strength and dose could be the same as the painkiller's, so the instructions are what
    // the user can tell it by.
    const other = medication('m5', 'r1', 'Acetaminophen', '500', { instructions: 'For fever above 101 °F' });
    world.server.send('medications', 'created', other);
    await screen.stable();
    expect(await screen.options('PRN Medication')).toMatch(
      /^Acetaminophen 500\smg 500\smg · For fever above 101\s°F$/m,
    );
  });

  // "May be given now" needs a limit that was checked. The syrup has none, so the form points to
  // the instructions, and after a dose six minutes ago asks for a comparison with them.
  it.each([
    ['r1', PAINKILLER, [], 'May be given now'],
    ['r2', 'Loperamide 2 mg 2 mg', [], 'Follow the instructions.'],
    [
      'r2',
      'Loperamide 2 mg 2 mg',
      [taken('p1', 0.1, '2', { medicationId: 'm3', medicationBatchId: syrup.batchId })],
      'No limit is entered. Compare the last dose with the instructions.',
    ],
  ])('may be given now if a limit says so (%s, %s)', async (residentId, name, earlier, told) => {
    const screen = await open({ residentId });
    await choose(screen, name, earlier);
    expect(screen.text('vrm-last-given > p')).toBe(told);
  });

  it('says until when the highest dose of a day is reached', async () => {
    const screen = await open({ residentId: 'r1' });
    // These add up to the full 2,000 mg, and the last one is past the interval. The oldest leaves
    // the period in one hour, at 2:00 PM. That leaves 1,500 mg, and the smallest dose of 500 mg
    // fits again, so the user needn't wait for the second oldest.
    await choose(screen, PAINKILLER, [taken('p3', 5, '1000'), taken('p2', 22, '500'), taken('p1', 23, '500')]);
    expect(screen.text('vrm-last-given .state')).toBe('Maximum dose reached until 2:00 PM (in 1 h 0 min)');
    expect(screen.text('vrm-last-given > p:last-child')).toBe('In the last 24 hours: 2,000 mg of at most 2,000 mg');
  });

  it('needs a package if narcotics are counted', async () => {
    const settings = TestBed.inject(CurrentFacility).settings as unknown as WritableSignal<object>;
    // Set before the form opens. The narcotic is the one medication here without a package, and
    // other tests choose it without this setting and get no such message.
    settings.set({ 'general.medication.inventoryCount': { value: true } });
    const screen = await open({ residentId: 'r1' });
    await choose(screen, 'Oxycodone 5 mg 5 mg');
    expect(waitsFor(screen)).toBe("This narcotic has no package in the app. Add it in the resident's medications.");
  });

  describe('that depends on a log', () => {
    // Leads up to a recorded log with the given systolic value. The tests go on from there, with
    // the tablet chosen and its dose decided by the log.
    const begin = async (systolic: number) => {
      const screen = await open({ residentId: 'r1' });
      await choose(screen, TABLET);
      expect(waitsFor(screen)).toBe('Record the blood pressure first.');
      const log = { id: 'log', residentId: 'r1', systolic, diastolic: 80, pulse: 70 };
      // Stands in for the modal in which the log is entered, and returns the finished log at once.
      Object.assign(TestBed.inject(OverlayService), { showModalSingleton: async () => log });
      await screen.press('Record Log');
      return screen;
    };

    it('is held back where the log says so, and follows a new one', async () => {
      const screen = await begin(90);
      expect(waitsFor(screen)).toBe('Hold this medication because of the blood pressure.');
      await screen.press('Remove Blood Pressure log');
      // The log is gone only when the server says so. After that, the form is back where it was
      // before the log and asks for one again.
      await calls('blood-pressure-logs', 'remove')[0]!.answer({ id: 'log' });
      await screen.stable();
      expect(waitsFor(screen)).toBe('Record the blood pressure first.');
    });

    it('takes its log along', async () => {
      const screen = await begin(120);
      await screen.type('Reason', 'Headache');
      await screen.press('Submit');
      // At 120 the log allows the dose, and the form fills in one tablet without any typing.
      expect(saved()[0]!.data).toMatchObject({ medicationId: 'm2', amounts: [{ amount: '1' }] });
      const { query } = saved()[0]!.params as { query: object };
      // The log was saved before the dose existed, so the request for the dose also asks the
      // server to link the two.
      expect(query).toMatchObject({ $actions: [{ linkLog: { logType: 'bp', logId: 'log' } }] });
    });

    it.each(['the user keeps it', 'the log can’t be deleted'])('keeps all as it was when %s', async (reason) => {
      const screen = await begin(120);
      // A yes to this question keeps the log. With a no it is to be deleted, and that request
      // fails below. Either way the log still exists, so the old resident and medication must come
      // back with it.
      world.answers.yes = reason === 'the user keeps it';
      await screen.choose('Resident', 'Rosa Diaz');
      expect(world.told.at(-1)).toContain('Changing the resident will discard the log');
      if (!world.answers.yes) await calls('blood-pressure-logs', 'remove')[0]!.fail({ message: 'No answer' });
      await screen.stable();
      expect([screen.text('h2'), waitsFor(screen)]).toEqual(['Metoprolol', '']);
      await screen.type('Reason', 'Headache');
      await screen.press('Submit');
      expect(saved()[0]!.data).toMatchObject({ residentId: 'r1', medicationId: 'm2' });
    });

    it.each(['kept', 'discarded'])('asks what becomes of the log when no dose follows: it is %s', async (answer) => {
      const screen = await begin(120);
      // A pattern for the questions that get a no, which here means that the log is discarded.
      if (answer === 'discarded') world.answers.no = /keep it/;
      await screen.press('Cancel');
      expect(world.told.at(-1)).toBe('You have recorded a log. Would you like to discard it or keep it?');
      const [removal] = calls('blood-pressure-logs', 'remove');
      // `'open'` means that the form is still there, and `undefined` that it closed without a
      // dose. A log that is kept needs no request, so the form closes at once; one that is
      // discarded keeps it open until the deletion is answered.
      expect([!removal, world.result()]).toEqual(answer === 'kept' ? [true, undefined] : [false, 'open']);
      await removal?.answer({ id: 'log' });
      await screen.stable();
      expect(world.result()).toBeUndefined();
    });

    it('carries nothing over to another resident', async () => {
      const screen = await begin(120);
      world.answers.yes = false;
      await screen.choose('Resident', 'Rosa Diaz');
      await calls('blood-pressure-logs', 'remove')[0]!.answer({ id: 'log' });
      await screen.type('Reason', 'Headache');
      await screen.press('Submit');
      // Discarding the log also clears the medication, as the tablet isn't one of Rosa's. The
      // first submission has a reason but no medication and sends nothing.
      expect([saved(), screen.text('h2')]).toEqual([[], '']);
      await choose(screen, 'Loperamide 2 mg 2 mg');
      await screen.press('Submit');
      expect(saved()[0]!.data).toMatchObject({ residentId: 'r2', medicationId: 'm3' });
      expect(saved()[0]!.params).toMatchObject({ query: {} });
    });
  });

  it('is recorded if it was given before, however close to others and however much', async () => {
    const screen = await open({ residentId: 'r1' });
    // The interval runs until 4:00 PM, and the maximum of 2,000 mg is already reached. Given now,
    // this dose would fail on both counts.
    await choose(screen, PAINKILLER, [taken('p2', 1, '1000'), taken('p1', 10, '1000')]);
    expect(waitsFor(screen)).toContain('Next dose after');
    await screen.type('Reason', 'Headache');
    // Four hours ago, between the two others. An entered time means that the dose is a fact to
    // record, so neither limit is checked: the two tablets bring the day to 3,000 mg, and the time
    // is sent along.
    await screen.type('Given Time', '09:00');
    expect([waitsFor(screen), screen.text('vrm-last-given .state')]).toEqual(['', '']);
    await screen.type('Quantity', '2');
    await screen.press('Submit');
    expect(saved()[0]!.data).toMatchObject({ givenAt: '2024-03-10T16:00:00.000Z', amounts: [{ amount: '2' }] });
  });

  it('has the dose that was prescribed at the entered time, also of a medication that is daily now', async () => {
    const screen = await open({ residentId: 'r2' });
    const schedule = {
      id: 's',
      medicationId: 'daily',
      isActive: true,
      dtstart: hoursAgo(1),
      times: [{ time: '12:00' }],
    };
    // Three versions of one prescription: 2 mg from the start, 1 mg from 10:00 AM, and daily from
    // noon. They share a batch, and the version in force at the entered time decides the dose.
    const versions = [
      { ...syrup, active: false },
      { ...syrup, id: 'lower', version: 2, active: false, dose: { value: '1' }, createdAt: hoursAgo(3) },
      { ...syrup, id: 'daily', version: 3, isPrn: false, createdAt: hoursAgo(1), schedules: [schedule] },
    ];
    const arrive = async (...some: object[]) => {
      for (const version of some) world.server.send('medications', 'patched', version);
      await screen.stable();
    };
    // The lower dose arrives as the active version at first, so that it can be chosen before the
    // medication becomes daily.
    await arrive(versions[0]!, { ...versions[1], active: true });
    await choose(screen, 'Loperamide 2 mg 1 mg');
    await screen.type('Given Time', '09:30');
    expect(screen.text('.dose b')).toBe('2 mg');
    await screen.type('Given Time', '11:00');
    expect(screen.text('.dose b')).toBe('1 mg');

    // The entered 11:00 lies before the change to daily at noon, so the form has no objection
    // although no version is given as needed any longer.
    await arrive(versions[1]!, versions[2]!);
    await calls('medications').at(-1)!.answer(versions);
    await screen.stable();
    expect([waitsFor(screen), screen.note('PRN Medication')]).toEqual(['', '']);
    // This is the present, where the daily version applies, so the form asks for the time of an
    // earlier dose.
    await screen.type('Given Time', '13:00');
    expect(waitsFor(screen)).toMatch(
      /^This prescription has changed\. It is no longer given as needed\. Enter the time/,
    );
    await screen.type('Given Time', '09:30');
    await screen.type('Reason', 'Diarrhea');
    await screen.press('Submit');
    // One tablet of 2 mg under the first version, although the 1 mg version was the one chosen.
    expect(saved()[0]!.data).toMatchObject({ medicationId: 'm3', amounts: [{ amount: '1', strength: '2 mg' }] });
  });

  // The last two columns are what the option says about the state, and what the form answers to
  // 12:30. The end of the medication and the death are at noon, so 12:30 is too late for them and
  // 11:30 is not. The hold began long ago, but does not rule out an entered time.
  it.each([
    [
      'its medication was on hold',
      'medications',
      { ...syrup, statusId: 'hold', heldAt: hoursAgo(400) },
      'On Hold · ',
      /^$/,
    ],
    [
      'its medication had ended',
      'medications',
      { ...syrup, statusId: 'dc', discontinuedAt: hoursAgo(1) },
      'Discontinued · ',
      /discontinued. Enter/,
    ],
    [
      'its resident had died',
      'residents',
      { id: 'r2', statusId: 'deceased', deceasedAt: hoursAgo(1) },
      '',
      /died. Enter/,
    ],
  ] as const)('can be recorded afterwards, although %s by now', async (_, path, news, state, tooLate) => {
    const screen = await open();
    world.answers.no = /since you opened this form/;
    world.server.send(path, 'patched', news);
    await screen.stable();
    await screen.choose('Resident', 'Rosa Diaz');
    await choose(screen, `Loperamide 2 mg ${state}2 mg`);
    expect(waitsFor(screen)).toContain('Enter the time if it was');
    await screen.type('Given Time', '12:30');
    expect(waitsFor(screen)).toMatch(tooLate);
    await screen.type('Given Time', '11:30');
    expect([waitsFor(screen), screen.note('PRN Medication')]).toEqual(['', '']);
    await screen.type('Reason', 'Diarrhea');
    world.answers.no = /has died since you opened this form/; // saves it all the same
    await screen.press('Submit');
    expect(saved()[0]!.data).toMatchObject({ medicationId: 'm3', amounts: [{ amount: '1' }] });
  });

  it('names the last dose under another prescription to those who may not view scheduled doses', async () => {
    // Without this permission the form still has to find doses of the same drug among the
    // as-needed ones.
    world.denied.add('medication.tasks.view');
    const screen = await open({ residentId: 'r1' });
    const other = medication('m5', 'r1', 'Acetaminophen', '325');
    world.server.send('medications', 'created', other);
    await choose(screen, PAINKILLER);
    await calls('medications').at(-1)!.answer([painkiller, other]);
    await screen.stable();
    // The painkiller's own doses are known by now. What is still loading are those of the other
    // prescription.
    expect(waitsFor(screen)).toBe('Loading earlier doses...');
    const dose = taken('p1', 2, '325', { medicationId: 'm5', medicationBatchId: other.batchId });
    await calls('prns').at(-1)!.answer([dose]);
    await screen.stable();
    // Two hours ago is within the interval of the painkiller, but the dose was given under another
    // prescription. It is shown as a warning and doesn't keep this one back.
    expect(waitsFor(screen)).toBe('');
    expect(screen.text('vrm-same-drug')).toMatch(/Acetaminophen 325\smg.*Last dose: 325\smg on .*\(2 hours ago\)$/);
  });

  it('asks when the dose was given if the form has been open for long', async () => {
    const screen = await open({ residentId: 'r1' });
    await choose(screen, PAINKILLER);
    await screen.type('Quantity', '2');
    await screen.type('Reason', 'Headache');
    // Eight hours later, far beyond the five minutes in which the form takes the current time
    // without asking.
    vi.setSystemTime(NOW + 8 * 3_600_000);
    // A no to "Just Now". As no time was entered, this means "Enter Time", so the form stays open
    // and sends nothing.
    world.answers.yes = false;
    await screen.press('Submit');
    expect(world.told.at(-1)).toBe('This form has been open since 1:00 PM. When was the dose given?');
    expect(saved()).toEqual([]);
    await screen.type('Given Time', '13:05');
    // No question this time: an entered time no longer depends on when the form is submitted. The
    // request also tells when the form was opened, which is still 1:00 PM.
    await screen.press('Submit');
    expect(saved()[0]).toMatchObject({
      data: { givenAt: '2024-03-10T20:05:00.000Z' },
      params: { query: { $openedAt: new Date(NOW).toISOString() } },
    });
  });

  it('is given "Just Now", or when it was first submitted without a connection', async () => {
    const screen = await open({ residentId: 'r1' });
    await choose(screen, PAINKILLER);
    await screen.type('Quantity', '2');
    await screen.type('Reason', 'Headache');
    const submit = async (hours: number, isNow: boolean) => {
      vi.setSystemTime(NOW + hours * 3_600_000);
      // Moving the clock fires no event, so the test announces the return to the page as a browser
      // does.
      document.dispatchEvent(new Event('visibilitychange'));
      world.answers.yes = isNow;
      await screen.press('Submit');
      await saved().at(-1)!.fail({ className: 'no-connection' });
      await calls('prns').at(-1)!.answer([]);
      await screen.stable();
      return (saved().at(-1)!.data as Prn).givenAt;
    };
    await submit(0, true);
    // Two hours after opening, the form asks, and "Just Now" lets the time follow the clock. It is
    // left out of the request.
    expect(await submit(2, true)).toBeUndefined(); // the server sets the time
    const before = new Date(NOW + 2 * 3_600_000).toISOString();
    // At four hours the form asks again, and a no now means the time of the attempt at two hours.
    // That time counts as entered from then on, so the attempt at five hours repeats it without a
    // question. This makes two questions in all.
    expect([await submit(4, false), await submit(5, false)]).toEqual([before, before]);
    expect(world.told.filter((text) => text.includes('When was the dose given?')).length).toBe(2);
  });

  it('keeps an entered amount while its time is typed, and fills in that of another medication', async () => {
    const screen = await open({ residentId: 'r1' });
    const capsule = medication('m6', 'r1', 'Docusate', '100', { formId: 'capsule', version: 2 });
    // The earlier version gives 200 mg, which is two capsules, and the later one gives 100 mg from
    // 10:00 AM. A typed 01:58 falls under the first, and 11:58 under the second.
    const earlier = { ...capsule, id: 'm6 earlier', version: 1, active: false, dose: { value: '200' } };
    const later = { ...capsule, createdAt: hoursAgo(3) };
    for (const one of [earlier, later]) world.server.send('medications', 'created', one);
    await screen.stable();
    await choose(screen, 'Oxycodone 5 mg 5 mg');
    await choose(screen, 'Docusate 100 mg 100 mg');
    expect(screen.field('Quantity').value).toBe('1');
    await screen.type('Given Time', '01:58');
    // The quantity was still the one that the form had filled in, so it follows the version.
    expect([screen.text('.dose b'), screen.field('Quantity').value]).toEqual(['200 mg', '2']);
    await screen.type('Given Time', '11:58');
    // From here on the quantity is the user's own. Passing through the other version and back must
    // not replace it with 2 or 1.
    await screen.type('Quantity', '0.5');
    await screen.type('Given Time', '01:58');
    await screen.type('Given Time', '11:58');
    expect([screen.text('.dose b'), screen.field('Quantity').value]).toEqual(['100 mg', '0.5']);
    // An empty time is not read as "now". The form reports it at the field and sends nothing.
    await screen.type('Given Time', '');
    await screen.press('Submit');
    expect([saved(), screen.note('Given Date')]).toEqual([[], 'Enter the time']);
  });

  it('corrects a dose without asking for the interval, and sends only what differs', async () => {
    // The dose is handed over without its amounts, which arrive with the answer to the first
    // request.
    const { amounts, ...prn } = taken('p1', 1, '1000', { reason: 'Headache', givenBy: 'u1' });
    const screen = await open({ prn: prnGraph(prn as Prn, {}) });
    await calls('prns')[0]!.answer([{ ...prn, amounts }]);
    await screen.stable();
    // Ended at 12:30 PM, after the dose was given at noon. Correcting it must still be possible,
    // also within the interval of four hours.
    world.server.send('medications', 'patched', { ...painkiller, statusId: 'dc', discontinuedAt: hoursAgo(0.5) });
    await screen.type('Reason', 'Back pain');
    await screen.type('Given Time', '11:50');
    await screen.press('Submit');
    const data = { reason: 'Back pain', givenAt: '2024-03-10T18:50:00.000Z' };
    expect(calls('prns', 'patch')).toMatchObject([{ id: 'p1', data }]);
    // `toMatchObject` accepts additional fields, so the names are compared as well. Amounts or a
    // medication that nobody changed would show up here.
    expect(Object.keys(calls('prns', 'patch')[0]!.data as object)).toEqual(Object.keys(data));
  });
});
