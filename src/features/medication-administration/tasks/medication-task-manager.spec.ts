/*
 * Runs `MedicationTaskManager` against a fake server and a stubbed overlay, and compares two
 * records: `told`, what the user was shown or asked, and `sent()`, the data of the requests.
 * Before each test the clock, the overlay's answers, the store and the manager are set up anew. A
 * step that sends something stays pending until the test answers or fails the request, so such
 * calls are started with `void` and followed by `settled()`. Only steps that end without a request
 * are awaited directly.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { settled } from '../../../data/testing/fake-server';
import { startStore } from '../../../data/testing/store';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { byPressure, dose, DUE } from '../testing/doses';
import { MedicationTaskManager } from './medication-task-manager';

let world: ReturnType<typeof startStore>;
/**
 * One entry for each alert, question, form, error or toast, in order, so its length also tells how
 * often the user was interrupted.
 */
let told: string[];
/**
 * `yes` answers confirmations, `denied` lists permission ids the user lacks, and `modals` is a
 * queue: each form that opens takes the first entry. An empty queue yields `undefined`, which the
 * manager treats as a closed form.
 */
let answers: { yes: boolean; modals: unknown[]; denied: string[] };
let manager: MedicationTaskManager;
/** Changes that others make while a form is open. */
let meanwhile: () => void;

beforeEach(() => {
  // Only `Date` is replaced, so real timers keep running and asynchronous work can finish while
  // the time of day stands still.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(DUE) });
  told = [];
  meanwhile = () => undefined;
  answers = { yes: true, modals: [], denied: [] };
  const overlay: Partial<OverlayService> = {
    // The user counts as still on the page, so a round of questions ends here only through a
    // closed form.
    here: () => () => true,
    showAlert: async (message) => void told.push(message),
    // Records the values of the options, not the first argument. Where the manager passes a plain
    // title instead, as for doses that are due much later, these are its single characters, so
    // tests count such entries and don't read them.
    confirm: async (_, options) => (told.push(Object.values(options ?? {}).join(' ')), answers.yes),
    // `meanwhile` runs before the answer is handed back, so its changes arrive while the manager
    // still waits for the form. The form itself is never loaded.
    showModal: async () => (told.push('modal'), meanwhile(), answers.modals.shift() as undefined),
    showErrorMessage: async (error) => void told.push(String(error)),
    showToast: async (_, message) => void told.push(message),
  };
  const settings = signal({ 'general.medication.inventoryCount': { value: true } });
  // Has to come before the first `inject`, after which TestBed accepts no further providers.
  TestBed.configureTestingModule({
    providers: [
      { provide: OverlayService, useValue: overlay },
      { provide: CurrentFacility, useValue: { settings, record: signal({ state: 'US-FL' }), me: () => 'u1' } },
      { provide: PermissionService, useValue: { hasPermission: (id: string) => !answers.denied.includes(id) } },
    ],
  });
  world = startStore();
  manager = TestBed.inject(MedicationTaskManager);
});
afterEach(() => void vi.useRealTimers());
/**
 * A single dose appears as an object, a request for several doses as an array of changes.
 */
const sent = () => world.server.calls.map(({ data }) => data);

describe('one dose', () => {
  it('is prepared and given as it is prescribed, and what was prepared is what is given', async () => {
    void manager.take('prep', dose());
    await settled();
    const amount = { amountTypeId: 'total', amount: '10 mg', strength: '10 mg', medicationInventoryItemId: 'item' };
    const amounts = [{ ...amount, medicationTaskId: 't1' }];
    // This dose is already prepared, so its change carries no amounts: the ones saved with the
    // preparation stay in force.
    void manager.take('give', dose({ task: { id: 't2', currentState: 'pop' } }));
    await settled();
    expect(sent()).toEqual([
      { id: 't1', currentState: 'pop', amounts, amountNotes: null },
      { id: 't2', currentState: 'pass' },
    ]);
  });

  it('takes drops from no package where that is measured in percent, and asks where it has another strength', async () => {
    const drops = { formId: 'eyedrops' as const, measurementId: 'pct' as const, strength: '0.005' };
    const schedule = { dose: { value: '1' }, doseMeasurementId: 'unit' as const };
    const from = (strength: string) =>
      dose({ medication: drops, schedule, items: [{ id: 'item', strength, amountMeasurementId: 'pct' }] });
    void manager.take('give', from('0.005'));
    await settled();
    expect(sent()).toMatchObject([{ amounts: [{ amount: '1 unit', medicationInventoryItemId: null }] }]);
    // The first dose is still pending under `t1`, and another tap on that id would be ignored. The
    // new id makes sure that it is the strength that opens the form.
    await manager.take('give', { ...from('0.01'), id: 't2' });
    expect([told, sent().length]).toEqual([['modal'], 1]);
  });

  it('is recorded once after a double tap, and another one does not wait for it', async () => {
    // `take` registers the dose before it first waits, so the second `t1` is turned away even
    // though all three calls start in the same tick.
    for (const id of ['t1', 't1', 't2']) void manager.take('give', dose({ task: { id } }));
    await settled();
    expect(world.server.calls.map(({ id }) => id)).toEqual(['t1', 't2']);
    expect(manager.updating('t1')).toBe('give');
    // A failed request has to release the dose as well, or its button would stay blocked.
    await world.server.calls[0]!.fail({ message: 'Alex gave it', className: 'conflict' });
    expect(manager.updating('t1')).toBeUndefined();
  });

  it('takes no other step while the form for its amount is opening', async () => {
    const narcotic = dose({ medication: { isNarcotic: true } });
    // Giving may normally overtake a preparation that is being saved. Here nothing has been sent
    // yet, so `updating` is still empty and both later steps are dropped.
    for (const step of ['prep', 'give', 'omit'] as const) void manager.take(step, narcotic);
    await settled();
    expect(told).toEqual(['modal']);
  });

  it('is not given again by a tap on a button that does not show the response yet', async () => {
    const given = { id: 't1', currentState: 'pass', updatedBy: 'u1' };
    // The store already has the dose as given by `u1`, the current user, while the `dose()` passed
    // below still looks untouched, like a card that hasn't been redrawn.
    world.server.send('medication-tasks', 'created', given);
    await manager.take('give', dose());
    expect([told, sent()]).toEqual([[], []]);
    // what a colleague did is told by the server
    world.server.send('medication-tasks', 'patched', { ...given, updatedBy: 'u2' });
    void manager.take('give', dose());
    await settled();
    expect(sent()).toHaveLength(1);
  });

  // Each row has the button, the state before and the change expected. Undoing goes back one step:
  // a given dose is prepared again, and an omission returns to the state it was made from. Only
  // undoing the preparation clears the amounts.
  it.each([
    ['prep', 'pop', { currentState: 'created', amounts: [], amountNotes: null }],
    ['give', 'pass', { currentState: 'pop' }],
    ['omit', 'omit', { currentState: 'created' }],
    ['omit', 'popOmitted', { currentState: 'pop' }],
    ['omit', 'passOmitted', { currentState: 'pass' }],
  ] as const)('%s is taken back from %s, after a question', async (step, currentState, change) => {
    const task = dose({ task: { currentState } });
    answers.yes = false;
    await manager.take(step, task);
    // Declining also ends the step, otherwise the second tap below would be ignored as a
    // repetition.
    expect([told.length, sent().length]).toEqual([1, 0]);
    answers.yes = true;
    void manager.take(step, task);
    await settled();
    expect(sent()).toEqual([{ id: 't1', ...change }]);
  });

  // The dose is due on March 8 at 8:00 PM in Los Angeles, eight hours behind UTC. 5:05 PM is 2 h
  // 55 min early and 10:55 PM as much late, both within the three hours that need no question.
  it.each([
    ['after a question at 11:58 PM the evening before', '2024-03-08T07:58:00Z', 1],
    ['after a question at 12:04 AM, when last night’s may still be open', '2024-03-08T08:04:00Z', 1],
    ['after a question at 8:05 AM, when the dose of the morning is given', '2024-03-08T16:05:00Z', 1],
    ['at once at 5:05 PM', '2024-03-09T01:05:00Z', 0],
    ['at once at 10:55 PM', '2024-03-09T06:55:00Z', 0],
  ])('of 8:00 PM is given %s', async (_, time, questions) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) });
    TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
    // Where a question is expected it is answered with no, so each row ends with either one
    // question or one request.
    answers.yes = !questions;
    void manager.take('give', dose({ task: { scheduledFor: '2024-03-09T04:00:00.000Z' } }));
    await settled();
    expect([told.length, sent().length]).toEqual([questions, 1 - questions]);
  });

  it.each([
    ['Just Now', false, { currentState: 'pass' }, 0],
    ['Enter Time', true, undefined, 1],
    ['no answer', undefined, undefined, 0],
  ])('of yesterday may have been given then: %s', async (_, isEarlier, change, forms) => {
    // 8:05 AM on the next day, about twelve hours late. The question needs both: an earlier
    // calendar day and more than three hours.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-09T16:05:00Z') });
    TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
    const asked = vi.fn(async () => isEarlier);
    // The shared overlay stub has no `ask`, so it is added to the same object that the manager has
    // injected.
    TestBed.inject(OverlayService).ask = asked;
    void manager.take('give', dose({ task: { scheduledFor: '2024-03-09T04:00:00.000Z', currentState: 'pop' } }));
    await settled();
    // No resident is stored, so the name is empty and leaves two spaces after "for".
    const question = 'Lisinopril 10\u00a0mg for  was due Mar 8 at 8:00 PM. When was it given?';
    expect(asked).toHaveBeenCalledExactlyOnceWith(question, expect.anything());
    // "Enter Time" opens the form with details, and the manager itself sends nothing. Closing the
    // question does neither.
    expect([sent()[0], told.length]).toEqual([change && { id: 't1', ...change }, forms]);
  });

  it('asks for the amount where there is a choice or a narcotic to count, and sends nothing without an answer', async () => {
    const choices = [
      dose({ schedule: { dose: { min: '10', max: '20' } } }),
      dose({ schedule: { dose: ['10', '20'] } }),
      dose({ medication: { isNarcotic: true } }),
    ];
    // These doses aren't given separate ids, so each call has to end before the next one starts.
    for (const task of choices) await manager.take('give', task);
    expect([told, sent()]).toEqual([['modal', 'modal', 'modal'], []]);
  });

  it('names the missing permission as the page of roles does, and asks nothing', async () => {
    answers.denied = ['medication.tasks.delete'];
    await manager.take('give', dose({ task: { currentState: 'pass' } }));
    // The permission is checked before the confirmation, so the message is the only entry.
    expect(told).toEqual([expect.stringContaining('"Undo Prep, Give, & Omit Medication Tasks"')]);
  });
});

/** What a question about one of several doses answers with "Skip This Dose". */
const SKIPPED = { amounts: [], amountNotes: null };

describe('all doses of a time', () => {
  const at = (id: string, parts: Parameters<typeof dose>[0] = {}) => dose({ ...parts, task: { id, ...parts.task } });

  it('records all that can be given, and names what was left out', async () => {
    // Doses 1 and 2 go out together. 3 and 4 are refused beforehand and named, while 5 and 6,
    // omitted and already given, are passed over without a word. The three skipped doses in the
    // message are 3, 4 and the one the server refuses.
    const done = manager.takeAll('give', [
      at('1'),
      at('2', { task: { currentState: 'pop' } }),
      at('3', { medication: { genericName: 'Trazodone', statusId: 'hold' } }),
      at('4', { schedule: { dose: byPressure } }),
      at('5', { task: { currentState: 'omit' } }),
      at('6', { task: { currentState: 'pass' } }),
    ]);
    await settled();
    expect(sent()).toEqual([
      [expect.objectContaining({ id: '1', currentState: 'pass' }), { id: '2', currentState: 'pass' }],
    ]);
    // the server refuses the whole request because of one dose
    await world.server.last.fail({
      code: 409,
      className: 'conflict',
      message: 'Dana Ortiz gave Lisinopril at 8:05 PM.',
    });
    // After the refusal of the whole request, the doses are sent one by one. This second failure
    // belongs to dose 1 alone, and the answer below to dose 2.
    await world.server.last.fail({
      code: 409,
      className: 'conflict',
      message: 'Dana Ortiz gave Lisinopril at 8:05 PM.',
    });
    await world.server.last.answer({ id: '2' });
    await done;
    expect(world.server.calls.slice(1).map(({ id }) => id)).toEqual(['1', '2']);
    expect(told).toEqual([
      expect.stringMatching(
        /^3 doses were skipped: Trazodone 10\smg \(on hold\), Lisinopril 10\smg \(needs a log first\)\. Dana Ortiz gave Lisinopril at 8:05 PM\.$/,
      ),
    ]);
  });

  it.each([
    ['given', 'medication-tasks', 'patched', { id: 't1', currentState: 'pass' }, / has changed in the meantime/],
    ['removed with its prescription', 'medication-tasks', 'removed', { id: 't1' }, / has changed in the meantime/],
    ['put on hold', 'medications', 'patched', { id: 'm1', statusId: 'hold' }, /: On hold/],
  ])('records none that was %s while the questions were open', async (_, path, event, record, news) => {
    const schedule = { id: 's1', dose: ['10', '20'], doseMeasurementId: 'mg' as const };
    const stored = { id: 't1', currentState: 'created' as const, medicationId: 'm1', medicationScheduleId: 's1' };
    const task = dose({ task: stored, schedule });
    // The records have to be in the store before the questions open, so that the events sent by
    // `meanwhile` change something known.
    world.server.send('medications', 'created', task.medication!);
    world.server.send('medication-schedules', 'created', schedule);
    world.server.send('medication-tasks', 'created', stored);
    const amount = { id: null, amountTypeId: 'total', amount: '10', strength: '10' };
    // The first dose gets an amount and the second is skipped, so the change that arrives in
    // between takes away the only dose left to record.
    answers.modals = [{ amounts: [amount], amountNotes: null }, SKIPPED];
    meanwhile = () => world.server.send(path, event, record);
    await manager.takeAll('give', [task, at('2', { schedule })]);
    expect([told, sent()]).toEqual([['modal', 'modal', expect.stringMatching(news)], []]);
  });

  it.each([
    ['leaves out the one that is skipped', SKIPPED, [[expect.objectContaining({ id: '1' })]], []],
    [
      'records none once a question is closed',
      undefined,
      [],
      [expect.stringMatching(/^No dose was recorded: Lisinopril 10\smg, Lisinopril 10\smg\.$/)],
    ],
  ])('%s', async (_, answer, changes, news) => {
    answers.modals = [answer];
    const schedule = { dose: ['10', '20'] };
    const held = at('3', { medication: { statusId: 'hold' } });
    // The dose on hold is never asked about. It isn't mentioned in either case: the first request
    // is still unanswered, and after a closed question the list of skipped doses is left out.
    void manager.takeAll('give', [at('1'), at('2', { schedule }), held]);
    await settled();
    expect([told, sent()]).toEqual([['modal', ...news], changes]);
  });

  it('says once that the connection was lost after a dose was refused', async () => {
    const done = manager.takeAll('give', [at('1'), at('2'), at('3')]);
    const refusal = { code: 409, className: 'conflict', message: 'Dana Ortiz gave Lisinopril at 8:05 PM.' };
    await settled();
    await world.server.last.fail(refusal);
    await world.server.last.fail(refusal);
    // Dose 2 fails for lack of a connection, which ends the round: dose 3 is not tried, and only
    // the refused dose 1 counts as skipped.
    await world.server.last.fail({ code: 503, className: 'no-connection', message: 'You are offline' });
    await done;
    expect(told).toEqual([`1 dose was skipped. ${refusal.message}`]);
    expect(world.screen.shown).toEqual(['failed: Not All Doses Were Recorded: You are offline']);
  });

  it('takes all back only where nothing is left to do', async () => {
    const given = ['1', '2'].map((id) => at(id, { task: { currentState: 'pass' } }));
    void manager.takeAll('give', given);
    await settled();
    expect(told).toEqual([
      expect.stringMatching(/^Undo all given medications\? Lisinopril 10\smg, Lisinopril 10\smg\s·\sDue\s3:00\sPM$/),
    ]);
    // Both go back to prepared in one request. A single dose still to be given would have made the
    // same tap give that one instead.
    expect(sent()).toEqual([['1', '2'].map((id) => ({ id, currentState: 'pop' }))]);
  });
});
