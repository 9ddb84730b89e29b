/*
 * Drives the medication form as a user would, by field labels and button names, and checks both
 * the questions it puts and the requests it sends. A test opens the page through `open` or
 * `change`, types into the screen, then answers the fake server by hand, so the order of replies
 * is part of the test. The shared `world`, rebuilt before each test, holds the server's calls, the
 * texts of the questions in `told` and the answers they get. A correction takes two requests: a
 * preflight, whose reply decides whether another question follows, and then the real save.
 * Expected start dates depend on the faked clock.
 */
import { MedicalProfessional, Medication, MedicationSchedule } from '../../../data/entities/records';
import { Store } from '@ngrx/store';
import { TestBed } from '@angular/core/testing';
import { settled } from '../../../data/testing/fake-server';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmMedicationFormPage from './medication-form.page';
import { added } from '../../../data/testing/store';

/**
 * A strength of 10 mg and a dose of 10 mg make one tablet, which is also what the instructions
 * say. Tests that change one of the three upset this balance, and the form is expected to ask
 * about it. The object is shared by the whole file, so vary it by spreading it into a new one.
 */
const medication = {
  id: 'm1',
  batchId: 'b1',
  residentId: 'r1',
  statusId: 'active',
  genericName: 'Lisinopril',
  displayName: 'Blood pressure pill',
  measurementId: 'mg',
  strength: '10',
  formId: 'tablet',
  routeId: 'oral',
  foodRequirementId: 'none',
  instructions: 'One tablet every morning.',
  medicalProfessionalId: 'p1',
  doseTypeId: 'value',
  isPrn: false,
} as Medication;
/**
 * The start at 16:00Z is 8:00 AM at UTC-8. The clocks go forward on March 10, so from that day on
 * the same 8:00 AM appears as 15:00Z. The time has no leading zero here, while the form shows it
 * as 08:00.
 */
const morning = {
  id: 's1',
  isActive: true,
  dtstart: '2024-03-01T16:00:00.000Z',
  until: '2024-05-01T06:59:00.000Z',
  frequencyTypeId: 'daily',
  weekInterval: null,
  dayInterval: 1,
  doseTypeId: 'value',
  doseMeasurementId: 'mg',
  dose: { value: '10' },
  times: [{ time: '8:00' }],
} as MedicationSchedule;

describe('the medication form', () => {
  let world: ReturnType<typeof startForms>;

  beforeEach(() => {
    // Only Date is replaced, so timers still run and code that waits is not stuck. The faked clock
    // stands still until a test calls setSystemTime. It shows 1:00 PM at UTC-7, after that day's
    // 8:00 AM dose, which is why a new daily schedule starts on March 11.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2024-03-10T20:00:00Z') });
    world = startForms();
    world.facility.set({ state: 'US-FL' });
    // A question whose text matches this pattern is declined, and the others are answered as
    // `answers.yes` says. Declining this one by default lets a test change a dose and still reach
    // the request. Tests about the question itself replace the pattern.
    world.answers.no = /^<p>The dose has changed/; // the instructions stay
    const ravi = { id: 'p1', firstName: 'Ravi', lastName: 'Menon' } as MedicalProfessional;
    // The prescriber has to be in the store before a form opens: `medication` refers to p1, and
    // the tests that fill in an empty form pick him by his name.
    TestBed.inject(Store).dispatch(added('medicalProfessionals', [ravi]));
  });
  afterEach(() => vi.useRealTimers());

  const open = (inputs: object = {}) => FormScreen.open(VrmMedicationFormPage, { residentId: 'r1', ...inputs });
  // `more` is spread last, so a test can replace the medication or the schedules while the rest
  // stays as it is.
  const change = (action: string, more: object = {}) =>
    open({ action, medication, existingSchedules: { s1: morning }, ...more });
  // Leaves out the find calls, because the search for what the resident takes already goes to the
  // same path. What remains are preflights and real saves, so for a correction index 0 is the
  // preflight and index 1 the save.
  const asked = (path: string) => world.server.calls.filter((call) => call.path === path && call.method !== 'find');
  // Replies to the latest request that is not a search, so call it right after the press that sent
  // the preflight. The real save that follows then becomes the last entry, which is why tests read
  // it with `at(-1)`.
  const answerPreflight = (editType: string) => asked('medications').at(-1)!.answer({ editType });

  it('writes a prescription down, from this morning on and in the facility’s time', async () => {
    const screen = await open();
    // The line break, as it may come with pasted text, has to arrive as a single space in the
    // request below.
    await screen.type('Generic Name', 'Hydrocodone and\nAcetaminophen');
    await screen.choose('Dosage Form', 'Tablet');
    await screen.type('Strength', '5/325');
    await screen.type('Instructions', 'One tablet for pain.');
    await screen.choose('Prescriber', 'Ravi Menon');
    await screen.press('Add Schedule');
    // it is 1:00 PM, and today's earlier doses may have been given elsewhere
    const start = () => [screen.field('Start Date').value, screen.field('Start Time').value];
    expect(start()).toEqual(['2024-03-11', '08:00']);
    await screen.press('Add Time');
    expect(screen.field('Time 2').value).toBe('');
    // The second time equals the first, so Create has to stop at the form with a note on the later
    // row. A duplicate would mean two doses at one moment.
    await screen.type('Time 2', '08:00');
    await screen.press('Create');
    expect(screen.note('Time 2')).toBe('Already chosen in another row');
    // 14:30 is still ahead at 1:00 PM, so the next dose is today's and the proposed start moves
    // back from March 11 to March 10.
    await screen.type('Time 2', '14:30');
    expect(start()).toEqual(['2024-03-10', '14:30']);
    // from tomorrow on, the morning is meant, too
    for (const halfTyped of ['', '2024-03-10', '']) await screen.type('Start Date', halfTyped);
    // On a later day no dose has passed yet, so the start time goes back to 08:00, the earliest of
    // the two times. The half-typed dates before this must not disturb that.
    await screen.type('Start Date', '2024-03-12');
    expect(start()).toEqual(['2024-03-12', '08:00']);
    await screen.type('Start Date', '2024-03-10');
    // A start time that the user types has to survive the change to weekdays that follows.
    await screen.type('Start Time', '14:30');
    await screen.press('Weekdays');
    await screen.press('Create');
    expect([
      screen.note('Dose Amount'),
      screen.text('.inline + vrm-field-note, vrm-checkbox-group vrm-field-note'),
    ]).toEqual(['Required', 'One or more days required']);
    // Both parts of the combined strength have to give the same count: 10 / 5 = 2 and 650 / 325 =
    // 2, hence two tablets.
    await screen.type('Dose Amount', '10/650');
    expect(screen.note('Dose Amount')).toBe('Amount taken at one time 2 Tablet(s)');
    await screen.tick('Mo');
    await screen.press('Create');
    // Before a new prescription is created, the form searches for others of the resident. The
    // create request goes out only after this reply, and an empty list raises no question.
    await world.server.last.answer({ data: [] });
    // 14:30 at UTC-7 is 21:30Z. March 10 is a Sunday and only Monday is ticked, yet the start that
    // the user typed is sent as it is.
    expect(asked('medications')[0]!.data).toMatchObject({
      residentId: 'r1',
      statusId: 'active',
      brandName: null,
      genericName: 'Hydrocodone and Acetaminophen',
      strength: '5/325',
      isPrn: false,
      schedules: [
        {
          dtstart: '2024-03-10T21:30:00.000Z',
          until: null,
          frequencyTypeId: 'weekdays',
          mo: true,
          tu: false,
          dose: { value: '10/650' },
          times: [{ time: '08:00' }, { time: '14:30' }],
        },
      ],
    });
    // With doses at fixed times the amount belongs to the schedule. A dose on the medication
    // itself is for one taken as needed.
    expect(asked('medications')[0]!.data).not.toHaveProperty('dose');
  });

  // A row holds what differs in the other prescription, what differs in its schedule, and the
  // question expected, or undefined for none. The limits are tight: the one that is over ended at
  // 19:00Z, an hour before now, and the one that ends on March 11 at 07:00Z stops at midnight,
  // eight hours before the new one begins.
  it.each([
    [
      'on hold',
      { statusId: 'hold' },
      {},
      / for <b translate="no">LISINOPRIL 10\smg<\/b> \(on hold\)\. With this one, both/,
    ],
    ['in force', {}, {}, /Ada Moss<.span> already has a prescription for <b translate="no">LISINOPRIL/],
    ['planned', {}, { dtstart: '2024-03-20T15:00:00.000Z', until: null }, /already has/],
    ['over', {}, { until: '2024-03-10T19:00:00.000Z' }, undefined],
    ['going to end before it', { discontinuedAt: '2024-03-11T07:00:00.000Z' }, {}, undefined],
    ['of another drug', { genericName: 'Losartan' }, {}, undefined],
  ])('asks before it adds a drug beside a prescription that is %s', async (_, more, ofSchedule, question) => {
    const { formId, strength, measurementId, routeId, instructions, medicalProfessionalId, genericName } = medication;
    const changes = { formId, strength, measurementId, routeId, instructions, medicalProfessionalId, genericName };
    const screen = await open({ proposedChange: { id: 'c1', action: 'create', changes } });
    const resident = { firstName: 'Ada', lastName: 'Moss' };
    // The name is in capitals while the new one says Lisinopril, so the comparison must ignore
    // case. Without a display name the question has to use the generic one.
    const other = { ...medication, displayName: null, batchId: 'b2', genericName: 'LISINOPRIL', resident, ...more };
    const answer = async () => {
      const data = [{ ...other, version: 1, createdAt: '2024-03-01', schedules: [{ ...morning, ...ofSchedule }] }];
      // Picks the last call to this path, including searches, which `asked` would leave out. The
      // search is repeated at every press of Create, so the helper is used after each of them.
      await world.server.calls.findLast(({ path }) => path === 'medications')!.answer({ data });
      await screen.stable();
    };
    await screen.press('Add Schedule'); // from tomorrow on
    await screen.type('Dose Amount', '10');
    await screen.press('Create');
    await answer();
    expect(world.told.filter((text) => text.includes('already has'))).toEqual(
      question ? [expect.stringMatching(question)] : [],
    );
    // The default answer takes the button that goes back, so a question means that nothing has
    // been sent. Without a question the create request is already out.
    expect(asked('medications')).toHaveLength(question ? 0 : 1);
    if (!question) return;
    // The second press searches and asks again, and this time the other button lets both
    // prescriptions stand.
    world.answers.yes = false; // "Give Both"
    await screen.press('Create');
    await answer();
    expect(asked('medications')).toHaveLength(1);
  });

  it('begins with the next dose, unless the user means the earlier ones, too', async () => {
    const screen = await open();
    await screen.press('Add Schedule');
    const start = () => [screen.field('Start Date').value, screen.field('Start Time').value].join(' ');
    expect(start()).toBe('2024-03-11 08:00');
    // Three days pass while the form is open. The start was only proposed, not typed, so once the
    // page becomes visible again it has to move on to the next dose, March 14.
    vi.setSystemTime(Date.parse('2024-03-13T20:00:00Z'));
    document.dispatchEvent(new Event('visibilitychange'));
    await screen.stable();
    expect(start()).toBe('2024-03-14 08:00');
    await screen.type('Time 1', '07:00');
    expect(start()).toBe('2024-03-14 07:00');

    // today's dose was five hours ago
    const { medicalProfessionalId, ...rest } = medication;
    const changes = { ...rest, medicalProfessionalId };
    // Hands the open form a proposal, which fills in what Create needs. The schedule that was
    // added by hand stays, with its time of 07:00.
    await screen.give({ proposedChange: { id: 'c1', action: 'create', changes } });
    await screen.type('Dose Amount', '10');
    await screen.type('Start Date', '2023-03-13');
    // Create first triggers the search, which is answered as empty, and then sends the request
    // whose start is returned. Each use therefore needs a form that is still open.
    const created = async () => {
      await screen.press('Create');
      await world.server.last.answer({ data: [] });
      return (asked('medications').at(-1)!.data as { schedules: MedicationSchedule[] }).schedules[0]!.dtstart;
    };
    // Declining keeps the start as typed: 7:00 AM at UTC-7 on March 13, 2023 is 14:00Z.
    world.answers.no = /Begin with the next dose/;
    expect(await created()).toBe('2023-03-13T14:00:00.000Z');
    expect(world.told.at(-1)).toMatch(/Begin with the next dose, <b>Mar 14 at 7:00 AM<\/b>\?/);
    // A failed save leaves the form open with its contents, so the same screen can try the other
    // answer.
    await asked('medications').at(-1)!.fail(new Error('No'));
    await screen.stable();
    // The pattern matches just an empty text, so no question is declined from here on. Accepting
    // replaces the typed date with the next dose, March 14, 2024 at 7:00 AM.
    world.answers.no = /^$/;
    await screen.type('Start Date', '2023-03-14');
    expect(await created()).toBe('2024-03-14T14:00:00.000Z');

    // the same again, because the response was lost: it may be there already
    await asked('medications')
      .at(-1)!
      .fail(Object.assign(new Error('No answer'), { className: 'timeout' }));
    await screen.stable();
    const { length } = world.server.calls;
    await screen.press('Create');
    // After a timeout the retry skips the search, since that could find the very prescription
    // whose reply was lost and ask about it as if it were another one.
    expect(world.server.calls.slice(length).map(({ method }) => method)).toEqual(['create']);
  });

  it('begins every second Wednesday with the next one, unless the user chooses a start', async () => {
    const screen = await open();
    await screen.press('Add Schedule');
    const start = () => screen.field('Start Date').value;
    await screen.press('Weekdays');
    await screen.tick('We');
    // March 10 is a Sunday, so the next Wednesday is March 13. The proposal follows the ticked day
    // as long as nobody has entered a date.
    expect(start()).toBe('2024-03-13');
    await screen.type('Start Date', '2024-03-20');
    // Friday, March 15, would now be the next dose. The start stays on March 20 because the user
    // chose it.
    await screen.tick('Fr');
    expect(start()).toBe('2024-03-20');
  });

  it('leaves the focus where somebody types while the first dose passes', async () => {
    const screen = await open();
    await screen.press('Add Schedule');
    // 13:05 is five minutes ahead of the clock, so the start is today. Moving the clock to 13:06
    // lets that dose pass and pushes the start to March 11.
    await screen.type('Time 1', '13:05');
    const dose = screen.field('Dose Amount');
    dose.focus();
    // The value is set by hand with an input event alone, so the field keeps the focus as it does
    // in the middle of typing. If the form rebuilt its fields when the start moves, the last check
    // would find another element focused.
    dose.value = '1';
    dose.dispatchEvent(new Event('input', { bubbles: true }));
    vi.setSystemTime(Date.parse('2024-03-10T20:06:00Z'));
    document.dispatchEvent(new Event('visibilitychange'));
    await screen.stable();
    expect(screen.field('Start Date').value).toBe('2024-03-11');
    expect([document.activeElement, dose.value]).toEqual([screen.field('Dose Amount'), '1']);
  });

  it('sends what a correction changes, and nothing that nobody touched', async () => {
    const screen = await change('edit');
    // The first request is a dry run. It names just the ids, because neither the proposed defaults
    // nor the way a time is displayed counts as a change.
    await screen.press('Save');
    expect(asked('medications')[0]).toMatchObject({
      data: { id: 'm1', schedules: [{ id: 's1' }] },
      params: { query: { $actions: [{ editMedication: { preflight: true } }] } },
    });
    expect(Object.keys(asked('medications')[0]!.data as object)).toEqual(['id', 'schedules']);
    // This reply calls for no question, so the real save follows by itself.
    await answerPreflight('CLEAN');
    expect(world.told).toEqual([]);
    expect(asked('medications')[1]!.params.query).toMatchObject({ $actions: [{ editMedication: true }] });
  });

  it('asks for what an imported schedule lacks, instead of guessing midnight', async () => {
    // Neither the date nor the time has the format that the form reads. Both fields stay empty for
    // the user to fill in, because a default would pass for a time that somebody had ordered.
    const imported = { ...morning, dtstart: '3/5/2024', times: [{ time: '8 AM' }] };
    const screen = await change('edit', { existingSchedules: { s1: imported } });
    const empty = ['Time 1', 'Start Date'].map((name) => screen.field(name).value);
    expect(empty).toEqual(['', '']);
  });

  it('stays open with all that was typed when the user shrinks back from what it rewrites', async () => {
    const screen = await change('edit', {
      proposedChange: { id: 'c1', action: 'update', changes: { strength: '20' } },
    });
    expect(screen.field('Strength').value).toBe('20');
    // The proposal doubles the strength and the user doubles the dose, so it is still one tablet
    // and no question about the amount gets in the way.
    await screen.type('Dose Amount', '20');
    await screen.press('Save');
    // Set after the press, so it applies to the question that the preflight reply brings up. Here
    // the accepting button is the one that goes on, and declining has to leave the form open with
    // a single request sent.
    world.answers.yes = false;
    await answerPreflight('DOSE_CHANGE');
    await screen.stable();
    expect(world.told.at(-1)).toContain('this medication already has MOR entries');
    expect([asked('medications').length, world.result(), screen.field('Dose Amount').value]).toEqual([1, 'open', '20']);
    world.answers.yes = true;
    await screen.press('Save');
    await answerPreflight('DOSE_CHANGE');
    const { data, params } = asked('medications').at(-1)!;
    // A changed schedule is sent whole, with its time still written as 8:00, while of the
    // medication just the changed field goes along.
    expect(data).toEqual({ id: 'm1', strength: '20', schedules: [{ ...morning, dose: { value: '20' } }] });
    // `$was` holds the earlier values of what is sent. The measurement and the dose type come
    // along although they are unchanged, as the old strength can't be read without them.
    const measured = { strength: '10', measurementId: 'mg', doseTypeId: 'value' };
    expect(params.query!.$was).toEqual({ id: 'm1', ...measured, schedules: [morning] });
    expect(params.query!.$actions).toEqual([
      { editMedication: true },
      { updateProposedChange: { proposedChangeId: 'c1' } },
    ]);
  });

  it('asks whether the instructions still fit another dose', async () => {
    const screen = await change('edit');
    await screen.type('Dose Amount', '5');
    // Now the question is accepted, which means going back to correct the instructions. That is
    // why nothing is sent and the focus is on that field.
    world.answers.no = /^$/;
    await screen.press('Save');
    expect(world.told).toEqual([expect.stringContaining('<b>One tablet every morning.</b>')]);
    expect([asked('medications'), document.activeElement]).toEqual([[], screen.field('Instructions')]);
    await screen.type('Instructions', 'Half a tablet every morning.');
    await screen.press('Save');
    // The instructions were edited after the dose, so the second save asks nothing more and its
    // preflight goes out.
    expect([world.told.length, asked('medications').length]).toEqual([1, 1]);
  });

  // 10 mg in 5 mL are 2 mg/mL, so the spoonful of 5 mL below is a dose of 10 mg. The strengths in
  // the table are compared with this.
  const syrup = { ...medication, measurementId: 'mgml', strength: '10/5', formId: 'liquid' };
  // For a medication taken as needed these fields sit on the medication itself, so it is opened
  // without a schedule.
  const asNeeded = { isPrn: true, doseTypeId: 'value', doseMeasurementId: 'ml', dose: { value: '5' } };
  const spoonful = { ...morning, doseMeasurementId: 'ml', dose: { value: '5' } };

  /** Saves twice: once with the button that is filled, which leads to a field, and once with the other one. */
  async function insist(screen: Awaited<ReturnType<typeof open>>, button = 'Save') {
    const save = async () => {
      await screen.press(button);
      const { last } = world.server;
      // a new one is compared with what the resident takes already
      if (last.method === 'find') await last.answer({ data: [] });
      await screen.stable();
    };
    // First round: nothing is declined, so a question leads to the field it is about.
    world.answers.no = /^$/;
    const before = world.told.length;
    await save();
    const { length } = world.told;
    // Without a question the first save has already sent its request. A second one would send
    // another and spoil the count that the callers check.
    if (length === before) return { told: [] };
    // Has to be read before the second save, which may move the focus.
    const focused = document.activeElement;
    // Second round: each question is declined, so all of them come up one after the other and the
    // request goes out at the end.
    world.answers.no = /./;
    await save();
    const read = (text: string) => new DOMParser().parseFromString(text, 'text/html').body.textContent;
    // Keeps the texts of the second round, because the first stops at the first question. Markup,
    // zero-width spaces and runs of white space are removed so that callers can compare plain
    // sentences.
    const told = world.told.slice(length).map((text) => read(text).replaceAll('\u200b', '').replace(/\s+/g, ' '));
    return { focused, told };
  }

  // The old strength is 2 mg/mL for the syrups. At 20/1 the same 5 mL hold 100 mg instead of 10,
  // and a maximum of 20 mL holds 400 mg instead of 40. 2/1 is the same ratio as 10/5, so nothing
  // is asked. Tablets of 20 mg turn a dose of 10 mg into half a tablet.
  it.each([
    ['a syrup', syrup, spoonful, '20/1', ["20 mg/mL, but the dose hasn't changed: 5 mL are 100 mg, not 10 mg."]],
    ['the same in other words', syrup, spoonful, '2/1', []],
    [
      'a syrup that is taken as needed',
      { ...syrup, ...asNeeded, maxDose: '20', maxDosePeriodHours: 24 },
      undefined,
      '20/1',
      ["the dose hasn't changed: 5 mL are 100 mg", "the maximum hasn't changed: 20 mL are 400 mg, not 40 mg."],
    ],
    ['tablets', medication, morning, '20', ['is now 20 mg. The dose is still 10 mg: half a tablet, not 1.']],
  ])('asks whether the dose still fits another strength: %s', async (_, before, schedule, strength, questions) => {
    const screen = await change('edit', { medication: before, existingSchedules: schedule ? { s1: schedule } : {} });
    await screen.type('Strength', strength);
    const { focused, told } = await insist(screen);
    expect(told).toEqual(questions.map((text) => expect.stringContaining(text)));
    if (questions.length) expect(focused).toBe(screen.field('Dose Amount'));
    // Exactly one request in either case: from the first save if nothing was asked, otherwise from
    // the second.
    expect(asked('medications')).toHaveLength(1);
  });

  it('asks about rules that don’t do what their order on paper says, until they are moved', async () => {
    // A rule without an amount is one that holds the dose.
    const rule = (id: string, operator: string, value: string, amount?: string) => ({
      id,
      conditions: [{ field: 'level', operator, value }],
      action: amount ? { type: 'give', doseTypeId: 'value', dose: { value: amount } } : { type: 'hold' },
    });
    // The first rule that matches applies. A level of 320 already matches the second, above 150,
    // so the third, above 300, is out of reach. Between 70 and 150 there is no rule at all.
    const rules = [rule('a', '<', '70'), rule('b', '>', '150', '2'), rule('c', '>', '300', '8')];
    const insulin = { ...medication, measurementId: 'unitml', strength: '100/1', formId: 'injection' };
    const scale = { ...morning, doseTypeId: 'log', doseMeasurementId: 'unit', dose: { type: 'bs', rules } };
    const screen = await change('edit', { medication: insulin, existingSchedules: { s1: scale } });
    await screen.press('Save');
    expect(world.told).toEqual([]); // nobody has changed the rules
    await answerPreflight('CLEAN');
    // Failing the real save keeps the form open, so the same screen can go on to the case in which
    // the rules are touched.
    await asked('medications').at(-1)!.fail(new Error('No'));
    await screen.stable();
    world.told.length = 0;

    // Index 1 is the second amount on the screen and belongs to the third rule, because the first
    // one holds and has no amount.
    await screen.type('Dose Amount', '10', 1);
    const { focused, told } = await insist(screen);
    expect(told).toEqual([
      expect.stringMatching(
        /^Rule 3 never applies\. At 320, 2 units are given, not 10 units\..*No rule applies at 110/,
      ),
      expect.stringContaining('The dose has changed'),
    ]);
    // The question leads to the rule that can't apply, the third one, and not to the amount that
    // was just typed.
    expect(focused).toBe(screen.field('Field', 2));
    await answerPreflight('CLEAN');
    await asked('medications').at(-1)!.fail(new Error('No'));
    await screen.stable();

    await screen.press('Move Rule 3 up');
    // With the third rule above the second, 320 gives 10 units. Raising the first rule to 150, and
    // including 150 itself, closes the gap in which 110 had no rule. Just the question about the
    // instructions is left.
    await screen.type('Value', '150', 0);
    await screen.choose('Operator', 'Less Than or Equal To', 0);
    world.told.length = 0;
    expect((await insist(screen)).told).toEqual([expect.stringContaining('The dose has changed')]);
    const [{ dose }] = (asked('medications').at(-1)!.data as { schedules: [{ dose: { rules: { id: string }[] } }] })
      .schedules;
    // The order in the list decides which rule applies, so the move has to arrive in the request,
    // with the ids staying on their rules.
    expect(dose.rules.map(({ id }) => id)).toEqual(['a', 'c', 'b']);
  });

  it('asks about the instructions of a changed dose only if they name an amount', async () => {
    // The dose is halved both times. The first instructions would be right for any dose, the
    // second would contradict it.
    for (const [instructions, isAsked] of [
      ['With food.', false],
      ['Take half a pill.', true],
    ] as const) {
      // Empties the shared array in place, so that the second round doesn't see the question of
      // the first.
      world.told.length = 0;
      const screen = await change('edit', { medication: { ...medication, instructions } });
      await screen.type('Dose Amount', '5');
      await screen.press('Save');
      expect(world.told).toEqual(isAsked ? [expect.stringContaining(instructions)] : []);
    }
  });

  it('asks what was left out of a new one: the narcotic, and how often it may be taken', async () => {
    // The question about narcotics is tested with the inventory count turned on.
    world.settings.set({ 'general.medication.inventoryCount': { value: true } });
    const screen = await open();
    await screen.type('Generic Name', 'OXYCODONE HCL');
    await screen.choose('Dosage Form', 'Tablet');
    await screen.type('Strength', '5');
    await screen.type('Instructions', 'One tablet every 8 hours as needed.');
    await screen.choose('Prescriber', 'Ravi Menon');
    await screen.tick('PRN');
    await screen.type('Dose Amount', '5');
    // The tick for PRN without an interval or a maximum sets no limit, though the instructions
    // name 8 hours. The form asks about that instead of reading the interval out of the text.
    const { focused, told } = await insist(screen, 'Create');
    expect(told).toEqual([
      'Oxycodone is usually counted. Is it a narcotic?',
      "Caregivers aren't stopped from giving this again at once. The instructions: One tablet every 8 hours as needed.",
    ]);
    expect(focused).toBe(screen.field('Narcotic'));
    // Insisting sends what the form shows: no narcotic, and null for the limits that were not
    // entered.
    expect(asked('medications')[0]!.data).toMatchObject({ isNarcotic: false, doseIntervalHours: null, maxDose: null });
  });

  // The count is the dose divided by the strength: 125 / 0.125 = 1,000 tablets, and 0.5 / 25 =
  // 0.02 of one. Both extremes point to a mistaken unit, so one row covers each direction.
  it.each([
    ['0.125', '125', '1,000'],
    ['25', '0.5', '0.02'],
  ])('asks about %s mg and a dose of %s, which has the wrong unit', async (strength, dose, tablets) => {
    const screen = await change('edit', { medication, existingSchedules: { s1: morning } });
    await screen.type('Strength', strength);
    await screen.type('Dose Amount', dose);
    const { focused, told } = await insist(screen);
    expect(told[0]!.replaceAll('\u00a0', ' ')).toContain(`A dose would be ${tablets} x ${strength} mg.`);
    expect(focused).toBe(screen.field('Dose Amount'));
  });

  it('goes on with the version that a colleague has made, beside what was entered for the earlier one', async () => {
    const earlier = { ...medication, version: 1, active: false };
    const screen = await change('edit', { medication: earlier });
    await screen.type('Instructions', 'One tablet every evening.');
    await screen.type('Dose Amount', '20');
    const next = { ...medication, id: 'm2', version: 2, active: true, instructions: 'Two tablets at noon.' };
    // The newer version arrives in the store while the user is editing the old one, first the
    // medication and then its schedule.
    TestBed.inject(Store).dispatch(added('medications', [next]));
    const noon = { ...morning, id: 's2', medicationId: 'm2', dose: { value: '5' }, times: [{ time: '12:00' }] };
    TestBed.inject(Store).dispatch(added('medicationSchedules', [noon]));
    // This press must not send anything: the entries were made for m1, and m2 has replaced it. The
    // form takes over the values of m2 and lists the user's own in the callout, to be entered
    // again if they still apply.
    await screen.press('Save');
    expect(asked('medications')).toEqual([]);
    expect(screen.text('vrm-callout')).toMatch(/Instructions: One tablet every evening\..*Schedule: .*20 mg/);
    const shown = ['Instructions', 'Dose Amount', 'Time 1'].map((name) => screen.field(name).value);
    expect(shown).toEqual(['Two tablets at noon.', '5', '12:00']);

    await screen.type('Instructions', 'Two tablets at noon, with food.');
    await screen.press('Save');
    // The request goes to the new version, and its schedule is s2.
    expect(asked('medications')[0]).toMatchObject({
      id: 'm2',
      data: { instructions: 'Two tablets at noon, with food.', schedules: [{ id: 's2' }] },
    });
  });

  it('follows what a colleague corrects, and shows both doses before one replaces the other', async () => {
    const tell = (path: string, event: string, record: object) => world.server.send(path, event, record);
    const schedule = { ...morning, medicationId: 'm1' };
    // Both records are in the store before the form opens, so the later patches count as changes
    // to something that the form is showing.
    tell('medications', 'created', medication);
    tell('medication-schedules', 'created', schedule);
    const screen = await change('edit', { existingSchedules: { s1: schedule } });
    await screen.type('Dose Amount', '20');
    // The colleague changes one thing that the user left alone, the instructions, and one that
    // both changed, the dose. The first is to be taken over silently, the second to be shown as a
    // conflict.
    tell('medications', 'patched', { ...medication, instructions: 'With food' });
    tell('medication-schedules', 'created', { ...schedule, id: 's2', times: [{ time: '21:00' }] });
    tell('medication-schedules', 'patched', { ...schedule, dose: { value: '5' }, times: [{ time: '07:00' }] });
    await screen.stable();
    expect([screen.field('Instructions').value, screen.field('Time 1').value]).toEqual(['With food', '07:00']);
    expect([screen.text('vrm-rivals-note dt'), screen.text('vrm-rivals-note dd')]).toEqual([
      'Schedule 1, Dose',
      '5 mg (yours: 20 mg)',
    ]);
    await screen.press('Save'); // the button that is filled leads back to the form
    expect([asked('medications'), world.told.length]).toEqual([[], 1]);
    // The answers are unchanged, so if the question came up again it would lead back once more. It
    // has been put once, and the second press goes through.
    await screen.press('Save');
    await answerPreflight('CLEAN');
    const { data, params } = asked('medications').at(-1)!;
    const told = (sent: unknown) =>
      (sent as { schedules: MedicationSchedule[] }).schedules.map(({ dose, times }) => [dose, times[0]!.time]);
    // The result is merged: the user's 20 mg with the colleague's 07:00, and the added schedule at
    // 21:00 as it was entered.
    expect(told(data)).toEqual([
      [{ value: '20' }, '07:00'],
      [{ value: '10' }, '21:00'],
    ]);
    // The earlier dose is the colleague's 5 mg, not the 10 mg with which the form was opened, so
    // `$was` matches the record that is being replaced.
    expect(told(params.query!.$was)[0]).toEqual([{ value: '5' }, '07:00']);
  });

  it('shows both doses as a whole if two people change one rule of them', async () => {
    const rule = (value: string, amount: string) => ({
      id: 'r1',
      conditions: [{ field: 'systolic', operator: '<', value }],
      action: { type: 'give', doseTypeId: 'value', dose: { value: amount } },
    });
    const by = (value: string, amount: string) => ({
      ...morning,
      medicationId: 'm1',
      doseTypeId: 'log',
      dose: { type: 'bp', rules: [rule(value, amount)] },
    });
    const tell = (event: string, record: object) => world.server.send('medication-schedules', event, record);
    world.server.send('medications', 'created', medication);
    tell('created', by('100', '10'));
    const screen = await change('edit', { existingSchedules: { s1: by('100', '10') } });
    await screen.type('Dose Amount', '20');
    tell('patched', by('90', '10'));
    await screen.stable();
    // The user changed the amount and the colleague the limit. Merged field by field this would
    // become 20 mg below 90, a rule that neither of them wrote, so the two versions are shown in
    // full.
    expect(screen.text('vrm-rivals-note dd')).toBe('10 mg if Systolic < 90 (yours: 20 mg if Systolic < 100)');
  });

  it('asks before a dose is due twice, because a colleague has entered the same time', async () => {
    const store = TestBed.inject(Store);
    const schedule = { ...morning, medicationId: 'm1' };
    store.dispatch(added('medications', [medication]));
    store.dispatch(added('medicationSchedules', [schedule]));
    const screen = await change('edit', { existingSchedules: { s1: schedule } });
    await screen.type('Time 1', '21:00');
    // The user has moved the dose to 21:00 and a second schedule arrives for the same time.
    // Neither entry is wrong alone, so the clash has to be noticed across the two.
    store.dispatch(added('medicationSchedules', [{ ...schedule, id: 's2', times: [{ time: '21:00' }] }]));
    await screen.stable();
    await screen.press('Save'); // the button that is filled goes back
    expect([asked('medications'), world.told.at(-1)]).toEqual([[], expect.stringMatching(/10\smg and 10\smg/)]);
    world.answers.yes = false;
    await screen.press('Save');
    expect(asked('medications')).toHaveLength(1);
  });

  it('lets a lower dose follow the one above, and asks when both are due at the same time', async () => {
    // The end is the last millisecond of March 12 at UTC-7, so the schedule that follows starts on
    // March 13 without a gap or an overlap.
    const endsSoon = { ...morning, until: '2024-03-13T06:59:59.999Z' };
    const screen = await change('edit', { existingSchedules: { s1: endsSoon } });
    await screen.press('Add Schedule');
    const start = () => [screen.field('Start Date', 1).value, screen.field('Start Time', 1).value];
    expect(start()).toEqual(['2024-03-13', '08:00']);
    // The last argument picks the second field with this label, the one in the added schedule.
    await screen.type('Time 1', '07:00', 1);
    expect(start()).toEqual(['2024-03-13', '07:00']);
    await screen.type('Dose Amount', '5', 1);
    await screen.type('Time 1', '08:00', 1);
    // The typed start is one day too early: on March 12 at 8:00 AM the 10 mg above are still due,
    // and so are the 5 mg below.
    await screen.type('Start Date', '2024-03-12', 1);
    await screen.press('Save');
    expect(world.told.at(-1)).toMatch(/10\smg and 5\smg.* on Tuesday, March 12, at 8:00 AM/);
    // Back on March 13 the schedules no longer meet. The two questions counted below are both from
    // the first save, the one about the instructions and the one about the double dose.
    await screen.type('Start Date', '2024-03-13', 1);
    await screen.press('Save');
    // nor does it ask about the instructions again
    expect([world.told.length, asked('medications').length]).toEqual([2, 1]);
  });

  it('applies every field that the review of a proposal lists', async () => {
    // The empty generic name is no change worth showing or sending. The form must not blank the
    // name of the drug because of it.
    const changes = { isNarcotic: true, hasBlackBoxWarning: true, sideEffects: 'Drowsiness', genericName: '' };
    const screen = await change('edit', { proposedChange: { id: 'c1', action: 'update', changes } });
    expect(screen.text('vrm-diff')).toContain('Narcotic');
    expect(screen.text('vrm-diff')).not.toContain('Generic Name');
    await screen.press('Save');
    expect(asked('medications')[0]!.data).toMatchObject({ isNarcotic: true, hasBlackBoxWarning: true });
    expect(asked('medications')[0]!.data).not.toHaveProperty('genericName');
  });

  it('makes a new version of a whole prescription, which begins when the user says', async () => {
    // The promise is kept and not awaited, because opening the form requests the image of the
    // prescription and that has to be answered first.
    const opening = change('update', { medication: { ...medication, scriptImageFileId: 'f1' } });
    await settled();
    await asked('files')[0]!.answer({ url: '/script.png', contentType: 'image/png' });
    const screen = await opening;
    await screen.press('Update');
    // A new version needs a start of its own. The old one is not proposed, so the form can't be
    // sent without a date.
    expect([screen.note('Start Date'), asked('medications')]).toEqual(['Required', []]);
    await screen.type('Start Date', '2024-03-09');
    expect(screen.field('Start Time').value).toBe('08:00');
    world.answers.no = /Begin with the next dose/;
    await screen.press('Update');
    // This reply means that entries since the new start are affected, so the user has to confirm,
    // with the date and time in the question.
    await answerPreflight('DELETE_MAR_ENTRIES');
    expect(world.told.at(-1)).toMatch(
      /^CONFIRM: .*since March 9, 2024 at 8:00 AM.*stay on the MOR as they were recorded/,
    );
    const { data, params } = asked('medications').at(-1)!;
    // Unlike a correction, a new version carries the whole prescription and not just what has
    // changed.
    expect(data).toMatchObject({ residentId: 'r1', genericName: 'Lisinopril', strength: '10' });
    // March 9 is the day before the clocks change, so 8:00 AM is still 16:00Z.
    expect(data).toMatchObject({ schedules: [{ id: 's1', dtstart: '2024-03-09T16:00:00.000Z' }] });
    // The image belongs to the earlier version, so a second action copies it for the new one.
    expect(params.query!.$actions).toEqual([
      { updateMedication: true },
      { duplicateFile: { fileId: 'f1', medicationId: 'm1' } },
    ]);
  });

  // A row gives the status, the day on which the medication ends, the start that is typed, and the
  // date the question should name. In the last row 8:00 AM on March 9 is before the end at noon,
  // but that dose is past, so the question names the next one, March 11.
  it.each([
    ['after a medication is discontinued', 'dc', '09', '2024-03-20', 'Mar 20'],
    ['after a medication is going to end', 'active', '12', '2024-03-20', 'Mar 20'],
    ['in the morning of the day on which it was discontinued', 'dc', '09', '2024-03-09', 'Mar 11'],
  ])('a change that begins %s has it taken again, if that is meant', async (_, statusId, day, start, begins) => {
    const discontinuedAt = `2024-03-${day}T20:00:00.000Z`;
    const screen = await change('update', { medication: { ...medication, statusId, discontinuedAt } });
    await screen.type('Start Date', start);
    await screen.press('Update'); // the button that is filled keeps it discontinued
    expect(world.told.at(-1)).toContain(`take it again from ${begins}, 2024`);
    expect(asked('medications')).toEqual([]);
    // Declining the question takes the medication up again. As that adds to what the resident
    // takes, a search comes before the preflight, and both need a reply.
    world.answers.no = /take it again/;
    await screen.press('Update');
    await world.server.last.answer({ data: [] });
    await answerPreflight('CLEAN');
    // The end and its reason must be cleared, otherwise the new version would begin as a
    // discontinued one.
    expect(asked('medications').at(-1)!.data).toMatchObject({ discontinuedAt: null, changeReason: null });
  });

  it('asks anew for what may have changed when a discontinued one is taken up again', async () => {
    const screen = await change('resume');
    // These are the fields that may differ after a break, so the form empties them and has the
    // user enter them again. The name of the drug stays.
    const emptied = ['Strength', 'Dosage Form', 'Instructions', 'Prescriber', 'Start Date'];
    await screen.press('Resume');
    expect(emptied.map((label) => screen.note(label))).toEqual(emptied.map(() => 'Required'));
    expect(screen.field('Generic Name').value).toBe('Lisinopril');
  });

  it('offers no strength of the drug that was looked up before', async () => {
    const screen = await open();
    const strengths = () => [...document.querySelectorAll('mat-option')].map((option) => option.textContent.trim());
    const found = () => world.server.calls.filter(({ path, method }) => path === 'drugs' && method === 'find');
    screen.field('Lookup Drug').focus();
    await screen.type('Lookup Drug', 'Metoprolol');
    // The search may start some time after the typing, so the test polls for the request instead
    // of expecting it at once.
    await expect.poll(() => found().length).toBe(1);
    await found()[0]!.answer([{ displayName: 'Metoprolol', strengths: [{ strength: '25 mg', rxcui: '1' }] }]);
    await screen.stable();
    expect(strengths()).toEqual(['25 mg']);
    await screen.type('Lookup Drug', 'Carvedilol');
    // The old strengths have to go as soon as the text changes, before the reply. Otherwise a
    // strength of Metoprolol could be picked for Carvedilol.
    expect(strengths()).toEqual([]);
    const hint = () => document.querySelector('#drug-search-hint')!.textContent;
    expect(hint()).toBe('Enter 3 or more characters');
    await expect.poll(() => found().length).toBe(2);
    await found()[1]!.answer([]);
    await screen.stable();
    expect(hint()).toBe('No drugs match “Carvedilol”');
  });

  it('takes over what the drug database says, and no name of the drug before', async () => {
    const screen = await change('edit', {
      medication: { ...medication, rxcui: '1', rxNormName: 'Lisinopril 10 mg tablet' },
    });
    // A medication with an RxCUI is looked up when the form opens. This reply has to be given
    // first, so that the next request is the one from the button.
    await settled();
    await asked('drugs')[0]!.answer({ rxcui: '1' });
    await screen.stable();
    await screen.press('Clear RxCUI');
    await screen.type('RxCUI', '2');
    await screen.press('Search RxCUI');
    await asked('drugs')
      .at(-1)!
      .answer({
        rxcui: '2',
        genericName: 'Guaifenesin',
        rxNormName: 'Guaifenesin 100 mg/5 mL liquid',
        measurement: 'mgml',
        strength: '100/5',
        form: { id: 'liquid' },
        route: { id: 'oral' },
      });
    await screen.stable();
    expect(screen.field('RxCUI').disabled).toBe(true);
    // The title already uses the new drug and its strength, and no longer the display name of the
    // earlier one.
    expect(screen.text('.medication')).toBe('Guaifenesin 100 mg/5 mL');
    await screen.press('Save');
    expect(screen.note('Dose Amount')).toBe('Required'); // 10 mg of another drug would be 10 mL
    await screen.type('Dose Amount', '5');
    await screen.press('Save');
    // The display name is null because it described the drug before. 5 mL at 100 mg per 5 mL are a
    // dose of 100 mg, and the schedule keeps its id while its unit changes from mg to mL.
    expect(asked('medications')[0]!.data).toMatchObject({
      rxcui: '2',
      genericName: 'Guaifenesin',
      rxNormName: 'Guaifenesin 100 mg/5 mL liquid',
      displayName: null,
      strength: '100/5',
      schedules: [{ id: 's1', doseMeasurementId: 'ml', dose: { value: '5' } }],
    });
  });

  it('takes the drug that was searched last, whichever reply comes last, and tells a failure', async () => {
    const screen = await open();
    // Returns the request without answering it, so that a test can reply to several in the order
    // it likes.
    const search = async (rxcui: string) => {
      await screen.type('RxCUI', rxcui);
      await screen.press('Search RxCUI');
      return asked('drugs').at(-1)!;
    };
    const [first, second] = [await search('1'), await search('2')];
    await second.answer({ rxcui: '2', genericName: 'Guaifenesin' });
    // The reply to the older search arrives last and must be ignored, or the form would show a
    // drug that doesn't match the number entered.
    await first.answer({ rxcui: '1', genericName: 'Lisinopril' });
    await screen.stable();
    expect(screen.field('Generic Name').value).toBe('Guaifenesin');
    await screen.press('Clear RxCUI');
    await (await search('3')).fail({ className: 'no-connection', message: 'No line' });
    await screen.stable();
    // The failure is reported once and leaves the fields as they were.
    expect([world.told.length, screen.field('Generic Name').value]).toEqual([1, 'Guaifenesin']);
  });

  // From mg to mcg the number stays and is not converted. Between a plain weight and a ratio it is
  // emptied, because 10 can't stand for both. For units the field is filled with 1 and locked.
  it.each([
    ['mg', 'mcg', '10', false],
    ['mg', 'mgml', '', false],
    ['mgml', 'mg', '', false],
    ['mg', 'unit', '1', true],
  ])('of a strength of 10 %s that is now measured in %s makes "%s"', async (before, now, strength, isLocked) => {
    const names: Record<string, string> = {
      mg: 'Milligrams (mg)',
      mcg: 'Micrograms (mcg)',
      mgml: 'Milligrams to Milliliters (mg/mL)',
      unit: 'Units Generic unit of measurement, e.g. # of pills',
    };
    const screen = await change('edit', { medication: { ...medication, measurementId: before } });
    await screen.choose('Strength Measurement', names[now]!);
    const field = screen.field(now === 'unit' ? 'Base Unit' : 'Strength');
    expect([field.value, field.disabled]).toEqual([strength, isLocked]);
  });

  it('gives a medication as needed within limits, each for one amount', async () => {
    const screen = await change('edit', { medication: { ...medication, measurementId: 'mgml', strength: '100/5' } });
    await screen.tick('PRN');
    expect(screen.text('vrm-dose-amount .unit')).toBe('mL');
    await screen.type('Dose Amount', '10');
    // A range is fine for some doses but not for a maximum, where it would leave open at which
    // amount to stop.
    await screen.type('Max Dose', '5-10');
    await screen.press('Save');
    expect(screen.note('Max Dose')).toContain('Enter one amount, such as 10');
    await screen.type('Max Dose', '40');
    world.answers.no = /./;
    await screen.press('Save');
    // The period of 24 hours was never typed; the form fills it in. At 100 mg per 5 mL the dose
    // and the maximum are in mL, so 40 stands for 40 mL.
    expect(asked('medications')[0]!.data).toMatchObject({
      isPrn: true,
      dose: { value: '10' },
      doseMeasurementId: 'ml',
      maxDose: '40',
      maxDosePeriodHours: 24,
    });
  });

  it('keeps doses and limits after a wrong choice that is taken back', async () => {
    const dose = { doseTypeId: 'range', doseMeasurementId: 'mg', dose: { min: '10', max: '20' } };
    const prn = { ...medication, ...dose, isPrn: true, doseIntervalHours: 6, maxDose: '60', maxDosePeriodHours: 24 };
    const screen = await change('edit', { medication: prn });
    const entered = () =>
      ['Strength', 'Min Dose Amount', 'Max Dose Amount', 'Every', 'Max Dose'].map((name) => screen.field(name).value);
    const before = entered();
    // Each wrong measurement is chosen and then taken back. Along the way fields may be emptied or
    // locked, but the values have to be there again once the first measurement returns.
    for (const other of ['Micrograms (mcg)', 'Milligrams to Milliliters (mg/mL)', 'Units'])
      for (const measurement of [other, 'Milligrams (mg)']) await screen.choose('Strength Measurement', measurement);
    expect(entered()).toEqual(before);
    for (const type of ['Value', 'Range']) await screen.choose('Dose Type', type);
    await screen.tick('PRN');
    await screen.tick('PRN');
    expect(entered()).toEqual(before);
    // what was right for another strength may be wrong now
    await screen.choose('Dose Type', 'Value');
    // The range is out of sight when the strength changes, so its kept values have to be dropped
    // and come back empty. The interval and the maximum stay.
    await screen.type('Strength', '20');
    await screen.choose('Dose Type', 'Range');
    expect(entered()).toEqual(['20', '', '', '6', '60']);
  });

  it('asks before a medication that becomes PRN loses its doses at fixed times', async () => {
    const screen = await change('update');
    // The schedule is not thrown away silently: the form keeps it, and the question leads back to
    // it. Once the user has removed it, the update goes through without another question.
    await screen.tick('PRN');
    await screen.type('Dose Amount', '10');
    await screen.type('Every', '8');
    await screen.type('Start Date', '2024-03-20');
    await screen.press('Update');
    expect(world.told.at(-1)).toContain('no doses at fixed times');
    expect(asked('medications')).toEqual([]);
    await screen.press('Remove Schedule 1');
    await screen.press('Update');
    expect([world.told.length, asked('medications').length]).toEqual([1, 1]);
  });

  /** A version of the prescription in the store, and the inputs to correct it. */
  function versionOf(version: number, dtstart: string, more: object = {}) {
    // The number makes the ids, so version 2 is m2 with schedule s2. The versions share the batch
    // and the resident of `medication`, and no schedule ends by itself, so a later version has to
    // replace the one before.
    const id = `m${version}`;
    const own = { ...medication, id, version, active: version > 1, createdAt: '2024-03-01T16:00:00.000Z', ...more };
    const schedule = { ...morning, id: `s${version}`, medicationId: id, dtstart, until: null };
    TestBed.inject(Store).dispatch(added('medications', [own]));
    TestBed.inject(Store).dispatch(added('medicationSchedules', [schedule]));
    return { medication: own, existingSchedules: { [schedule.id]: schedule } };
  }

  it('asks before the correction of a planned change replaces one that is planned earlier', async () => {
    versionOf(1, '2024-03-01T16:00:00.000Z');
    versionOf(2, '2024-03-14T15:00:00.000Z');
    const screen = await change('edit', versionOf(3, '2024-03-16T15:00:00.000Z'));
    // Version 3 would now begin on March 12, before version 2 on March 14, and take its place. On
    // March 15 it would follow version 2 again, and nothing is asked.
    await screen.type('Start Date', '2024-03-12');
    await screen.press('Save');
    expect(world.told.at(-1)).toMatch(/from Mar 14: 10\smg daily at 8:00\sAM.*from Mar 12: 10\smg daily/);
    await screen.type('Start Date', '2024-03-15');
    await screen.press('Save');
    expect([world.told.length, asked('medications').length]).toEqual([1, 1]);
  });

  it('asks before a correction moves a planned change behind the next one, which would replace it at once', async () => {
    versionOf(1, '2024-03-01T16:00:00.000Z');
    const planned = versionOf(2, '2024-03-14T15:00:00.000Z');
    versionOf(3, '2024-03-16T15:00:00.000Z');
    const screen = await change('edit', planned);
    // The reverse of the test above: moved to March 20, version 2 would come after version 3,
    // which begins on March 16. March 15 keeps the order.
    await screen.type('Start Date', '2024-03-20');
    await screen.press('Save');
    expect(world.told.at(-1)).toContain('planned from Mar 16');
    expect(asked('medications')).toEqual([]);
    await screen.type('Start Date', '2024-03-15');
    await screen.press('Save');
    expect([world.told.length, asked('medications').length]).toEqual([1, 1]);
  });

  it('asks before a change takes back what an earlier planned one changes, because the form shows what applies today', async () => {
    const today = versionOf(1, '2024-03-01T16:00:00.000Z');
    // Version 2 changes the strength and the instructions from March 14 on. The form opens with
    // version 1, so a change from March 20 on would bring the old values back without anybody
    // having typed them.
    versionOf(2, '2024-03-14T15:00:00.000Z', { strength: '20', instructions: 'One tablet, without grapefruit.' });
    const screen = await change('update', today);
    await screen.type('Dose Amount', '30');
    await screen.type('Start Date', '2024-03-20');
    await screen.press('Update');
    expect(world.told.at(-1)).toMatch(
      /from Mar 14 on.*on Mar 20:.*Strength:<.b> “20”, then “10” again.*Instructions:<.b> “One tablet, without grapefruit\.”, then/,
    );
    expect(asked('medications')).toEqual([]);
    // With both values entered as planned, nothing is taken back. 30 mg of 20 mg tablets are one
    // and a half, which the new instructions say as well.
    await screen.type('Strength', '20');
    await screen.type('Instructions', 'One and a half tablets, without grapefruit.');
    await screen.press('Update');
    expect([world.told.length, asked('medications').length]).toEqual([1, 1]);
  });

  it('lets a schedule that is planned start with its first dose, also when that gets another time', async () => {
    const planned = { ...morning, dtstart: '2024-03-12T15:00:00.000Z', times: [{ time: '08:00' }, { time: '20:00' }] };
    const screen = await change('edit', { existingSchedules: { s1: planned } });
    const start = () => `${screen.field('Start Date').value} ${screen.field('Start Time').value}`;
    // The time is emptied first, as happens in typing. The start must not lose its tie to this
    // dose while the field is blank.
    for (const time of ['', '07:00']) await screen.type('Time 1', time);
    expect(start()).toBe('2024-03-12 07:00');
    await screen.press('Add Time');
    await screen.type('Time 3', '06:30');
    expect(start()).toBe('2024-03-12 06:30');
    // Now the user ties the start to the second dose. Changing the first one to 09:00 leaves it
    // alone, but when the second moves to 19:00 the start moves along.
    await screen.type('Start Time', '20:00');
    await screen.type('Time 1', '09:00');
    expect(start()).toBe('2024-03-12 20:00');
    await screen.type('Time 2', '19:00');
    expect(start()).toBe('2024-03-12 19:00');
  });

  it('begins a change with the first dose of its day, also when that was entered last', async () => {
    const evening = { ...morning, times: [{ time: '20:00' }] };
    const screen = await change('update', { existingSchedules: { s1: evening } });
    await screen.press('Add Time');
    // The morning dose is in the second row, so the start has to be found by the time and not by
    // the position.
    await screen.type('Time 2', '08:00');
    await screen.type('Start Date', '2024-03-12');
    expect(screen.field('Start Time').value).toBe('08:00');
  });

  it('leaves out the steps of a dose that are over when the prescription changes', async () => {
    // This step ended on March 4, the last millisecond before midnight at UTC-8. A change from now
    // on can't affect it, so its 40 mg must not show up in the form.
    const first = { ...morning, id: 's0', until: '2024-03-05T07:59:59.999Z', dose: { value: '40' } };
    const screen = await change('update', { existingSchedules: { s0: first, s1: morning } });
    expect([screen.field('Dose Amount').value, screen.text('form')]).toEqual(['10', expect.not.stringContaining('40')]);
  });

  it('asks no kind of log for what it lacks', async () => {
    // Incomplete on purpose: the rules have no ids, a limit is a number instead of a text, and the
    // upper amount includes its unit.
    const rules = [
      {
        conditions: [{ field: 'systolic', operator: '<', value: 100 }],
        action: { type: 'hold', doseTypeId: null, dose: null },
      },
      { conditions: [], action: { type: 'give', doseTypeId: 'range', dose: { min: '5', max: '10 mg' } } },
    ];
    // In module code a write to a frozen object throws, so the test fails if the form changes the
    // rules themselves instead of a copy. The freeze is shallow and doesn't cover the conditions
    // or actions inside.
    rules.forEach((rule) => Object.freeze(rule)); // as in the store
    const schedule = { ...morning, doseTypeId: 'log', dose: { type: 'bp', rules } };
    const screen = await change('edit', { existingSchedules: { s1: schedule } });
    await screen.press('Save');
    expect(screen.note('Max Dose Amount')).toContain('Invalid amount');
    await screen.type('Min Dose Amount', '0');
    expect(screen.note('Min Dose Amount')).toContain('For no dose, choose the action "Hold"');
    await screen.type('Min Dose Amount', '5');
    await screen.type('Max Dose Amount', '3');
    expect(screen.note('Max Dose Amount')).toContain('Must be greater than or equal to 5');
    await screen.type('Max Dose Amount', '10');

    // wrong taps that are taken back
    for (const answer of ['Give', 'Hold', 'Value', 'Range']) await screen.press(answer);
    // Switching the kind of log and back has to restore the condition. The limit of 100 comes back
    // as text, as fields hold it.
    for (const type of ['Bowel Movement', 'Blood Pressure']) await screen.choose('Log Type', type);
    expect(screen.field('Value').value).toBe('100');
    await screen.choose('Log Type', 'Bowel Movement');
    await screen.press('Save');
    // Systolic is no field of the other kind of log, so the condition is emptied and must be
    // entered again before anything is sent.
    expect([screen.note('Field'), screen.note('Value')]).toEqual(['Required', 'Required']);
    expect(asked('medications')).toEqual([]);
    await screen.choose('Field', 'Size');
    await screen.choose('Value', 'Large');
    await screen.press('Save');
    const [{ dose }] = (asked('medications')[0]!.data as { schedules: [{ dose: object }] }).schedules;
    const conditions = [{ field: 'bmSizeId', operator: '=', value: 'lg' }];
    // The round trip through JSON compares what would go over the wire. The rules get their
    // positions as ids, the held one keeps its null fields, and the amount is sent without the
    // unit.
    expect(JSON.parse(JSON.stringify(dose))).toEqual({
      type: 'bm',
      rules: [
        { id: '0', ...rules[0], conditions },
        { id: '1', conditions: [], action: { type: 'give', doseTypeId: 'range', dose: { min: '5', max: '10' } } },
      ],
    });
  });
});
