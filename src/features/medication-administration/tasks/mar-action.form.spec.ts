/*
 * Opens the form for one dose against a fake server and checks what the user reads, what is sent
 * and when the form closes. Each test goes through `open`, which puts the dose's records into the
 * store by server events and then shows the form with the same dose. Later events change the dose
 * under the open form, as a colleague's work would. The date is fixed an hour after the dose is
 * due, so defaults and comparisons of times come out the same on each run.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MedicationTask } from '../../../data/entities/records';
import { settled } from '../../../data/testing/fake-server';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { dose, DUE, rules } from '../testing/doses';
import { FacilityRulesService } from './facility-rules';
import VrmMedicationMarActionModal from './mar-action.form';
import type { StepId } from './dose-steps';

let world: ReturnType<typeof startForms>;
const HOUR = 3_600_000;

// Only `Date` is faked, so timers and promises still run and the awaited steps can finish. The
// dose is due at 8:00 AM and the clock says 9:00, which makes the scheduled time a past one that
// the form may offer as its default.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(DUE) + HOUR });
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  // `current` stays constant here, while `at` passes on the moment that the form asks about when
  // it is submitted.
  TestBed.overrideProvider(FacilityRulesService, {
    useValue: { current: signal(rules()), at: (now: number) => rules({ now }) },
  });
  world = startForms();
});
afterEach(() => vi.useRealTimers());

const prepared = { id: 'a1', medicationTaskId: 't1', amountTypeId: 'qty', amount: '1', strength: '10' };
/**
 * These ids tie the task to its medication, schedule and batch. They go into both the dose that
 * the form receives and the stored task, so that the two can be joined.
 */
const belongings = { medicationId: 'm1', medicationScheduleId: 's1', medicationBatchId: 'b1' };

/** Opens the form for a dose that is also in the store. */
async function open(step: StepId, task: Partial<MedicationTask> = {}, amounts: object[] = []) {
  const graph = dose({ task: { ...belongings, ...task } });
  const { medication, availableInventoryItems } = graph;
  const records = {
    medications: [medication],
    'medication-schedules': [{ id: 's1', dose: { value: '10' }, doseMeasurementId: 'mg' }],
    'medication-inventory-items': availableInventoryItems.map((item) => ({ ...item, medicationBatchId: 'b1' })),
    'medication-task-amounts': amounts.map((amount) => ({ ...amount, medicationInventoryItemId: 'item' })),
    'medication-tasks': [{ ...belongings, id: 't1', currentState: graph.currentState }],
  };
  // The records must be in the store before the form opens, because it joins its dose with them.
  for (const [path, list] of Object.entries(records))
    for (const record of list) world.server.send(path, 'created', record);
  const screen = await FormScreen.open(VrmMedicationMarActionModal, { task: graph, step });
  // `sent` is a function because the last request exists only after a submission.
  return { screen, sent: () => world.server.last.data as Record<string, any> };
}

it('records who gave a dose when, and how much', async () => {
  // Two units of 10 mg make 20 mg, while 10 mg are due. The first submission therefore sends
  // nothing, and the second one passes with an override and a note.
  const { screen, sent } = await open('give');
  await screen.type('Quantity', '2');
  await screen.press('Submit');
  expect(world.server.calls).toEqual([]);
  expect(screen.text('form')).toContain('The total amount must equal the expected dose');
  await screen.tick('Override Amount');
  await screen.type('Amount Notes', 'Doctor called');
  await screen.press('Submit');
  // The match is exact. `performedAt` is the scheduled 8:00, not the 9:00 at which the form is
  // submitted.
  expect(sent()).toEqual({
    id: 't1',
    currentState: 'pass',
    performedAt: DUE,
    performedBy: 'u1',
    amountNotes: 'Doctor called',
    amounts: [
      {
        id: expect.any(String),
        amountTypeId: 'qty',
        amount: '2',
        strength: '10 mg',
        medicationInventoryItemId: 'item',
        medicationTaskId: 't1',
      },
    ],
  });
});

it('a note about another amount goes with it, and stays with the one that it explains', async () => {
  const half = { ...prepared, amount: '0.5' };
  const task = { currentState: 'pop', amountNotes: 'Dropped the other half' } as const;
  // The stored note explains the 0.5. It disappears at 1, and comes back once 0.5 is entered
  // again.
  const { screen, sent } = await open('give', task, [half]);
  const note = () => screen.text('form').includes('Amount Notes: Dropped the other half');
  await screen.type('Quantity', '1');
  expect(note()).toBe(false);
  await screen.type('Quantity', '0.5');
  expect(note()).toBe(true);
  await screen.type('Quantity', '1');
  await screen.tick('Override Amount');
  await screen.type('Amount Notes', 'Again');
  await screen.tick('Override Amount');
  await screen.tick('Override Amount');
  expect(screen.field('Amount Notes').value).toBe('Again');
  // This tick switches the override off again, so "Again" isn't sent. The amount has changed to 1,
  // and the null removes the note that belonged to 0.5.
  await screen.tick('Override Amount');
  await screen.press('Submit');
  expect(sent()).toMatchObject({ amounts: [{ amount: '1' }], amountNotes: null });
});

it('a dose that is prepared ahead was not prepared in the future', async () => {
  // It is 7:00 now. The scheduled 8:00 lies ahead, so the form leaves the time without a default.
  vi.setSystemTime(Date.parse(DUE) - HOUR);
  document.dispatchEvent(new Event('visibilitychange')); // the clock looks again
  const { screen, sent } = await open('prep');
  await screen.press('Submit');
  expect(sent()['performedAt']).toBeUndefined(); // the server sets it
});

// The three cases take different ways to the same result: nothing was prepared, the prepared
// amount is unchanged, or there are no rows to ask about. What was prepared is listed in the
// omission instead, as far as it is known.
it.each<[string, Partial<MedicationTask>, object[], string[]]>([
  ['not prepared', {}, [], []],
  ['prepared', { currentState: 'pop' }, [prepared], ['1']],
  ['prepared, but nobody has loaded how much', { currentState: 'pop' }, [], []],
])('an omission of what was %s leaves the amounts as they are', async (_, task, amounts, omitted) => {
  const { screen, sent } = await open('omit', task, amounts);
  // Without a reason, the omission is rejected before anything is sent.
  await screen.press('Submit');
  expect(world.told).toEqual([expect.stringContaining('Validation Error')]);
  await screen.choose('Reason', 'Refused');
  await screen.press('Submit');
  expect(sent()).not.toHaveProperty('amounts');
  expect(sent()['omission'].amounts.map(({ amount }: { amount: string }) => amount)).toEqual(omitted);
  expect(sent()['omission']).toMatchObject({ reasonId: 'refused', destructionReason: 'refused-by-resident' });
});

it('a dose whose amount is corrected keeps the time at which it was recorded, if that was late', async () => {
  // The preparation was recorded at 8:30. That is later than the scheduled 8:00 and earlier than
  // the current 9:00, so it becomes the default.
  const performedAt = new Date(Date.parse(DUE) + HOUR / 2).toISOString();
  world.server.send('medication-mars', 'created', { id: 'e1', medicationTaskId: 't1', state: 'pop', performedAt });
  const { screen, sent } = await open('give', { currentState: 'pop' }, [prepared]);
  await screen.press('Submit');
  expect(sent()['performedAt']).toBe(performedAt);
});

it('what was prepared before an omission is given without a new amount', async () => {
  // This state counts as prepared but has no amounts here, so the form neither shows a quantity
  // nor sends one.
  const { screen, sent } = await open('give', { currentState: 'popOmitted' });
  expect(screen.has('Quantity')).toBe(false);
  await screen.press('Submit');
  expect(sent()).toEqual({ id: 't1', currentState: 'pass', performedAt: DUE, performedBy: 'u1' });
});

it('during a hold, accepts a dose that was already given, and says so', async () => {
  const { screen, sent } = await open('give');
  // The hold begins at 8:15. At 9:00, the current time, the dose is refused. 8:30 is accepted
  // although it is after the hold began, because it says that the dose was already given.
  const held = new Date(Date.parse(DUE) + HOUR / 4).toISOString();
  world.server.send('medications', 'patched', { id: 'm1', batchId: 'b1', statusId: 'hold', heldAt: held });
  await screen.stable();
  expect(screen.text('vrm-dose .state')).toBe('On Hold, due 8:00 AM');
  await screen.type('Time', '09:00');
  await screen.press('Submit');
  expect(world.told).toEqual([expect.stringContaining('On hold. Enter the time if it was already given.')]);
  // by mistake, which the server asks about
  await screen.type('Time', '08:30');
  await screen.press('Submit');
  expect(sent()).toMatchObject({
    currentState: 'pass',
    performedAt: new Date(Date.parse(DUE) + HOUR / 2).toISOString(),
  });
});

it('says at once when the dose was lowered in the meantime, before the resident takes the earlier one', async () => {
  const { screen } = await open('give');
  const daily = { isActive: true, frequencyTypeId: 'daily', dtstart: DUE, times: [{ time: '15:00' }] };
  const change = (version: number, value: string) => {
    const { medication } = dose();
    const id = `m${version}`;
    // Each version is created a few milliseconds after the last one in the same batch, so version
    // 2 follows version 1.
    const createdAt = new Date(Date.parse(DUE) + version).toISOString();
    world.server.send('medications', 'created', { ...medication, id, batchId: 'b1', version, createdAt, active: true });
    const schedule = { ...daily, id: `s${version}`, medicationId: id, doseMeasurementId: 'mg', dose: { value } };
    world.server.send('medication-schedules', 'created', schedule);
  };
  // A new version with the same 10 mg must not alarm anybody. Only the step down to 5 mg shows the
  // message and keeps the submission from being sent.
  change(1, '10');
  await screen.stable();
  expect(screen.text('vrm-form-modal')).not.toContain('has changed');
  change(2, '5');
  await screen.stable();
  expect(screen.text('vrm-form-modal')).toMatch(/The prescription has changed\. The dose is now 5\smg/);
  await screen.press('Submit');
  expect(world.server.calls).toEqual([]);
});

it('closes by itself if the response was lost, and the dose turns out to be recorded', async () => {
  const { screen } = await open('give');
  await screen.press('Submit');
  // After a timeout, the form can't know whether the dose was saved, so it stays open. It closes
  // only when the store shows both the state of this step and this user as the one who updated it.
  await world.server.last.fail({ className: 'timeout', message: 'No answer' });
  await settled();
  expect(world.result()).toBe('open');
  world.server.send('medication-tasks', 'patched', { id: 't1', currentState: 'pass', updatedBy: 'u1' });
  await settled();
  expect(world.result()).toBe(true);
});

it('names somebody else only with the right to', async () => {
  world.denied.add('facilityUser.general.overrideRecordedBy');
  // The denied rights add up: without the first, the field is shown but fixed, and without the
  // second as well, it is gone.
  expect((await open('give')).screen.field('Employee')).toHaveProperty('disabled', true);
  world.denied.add('medication.tasks.update');
  expect((await open('give')).screen.has('Employee')).toBe(false);
});
