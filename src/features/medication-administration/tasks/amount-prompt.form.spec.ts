/*
 * Checks the amount form against a simulated server: what it sends, when it closes and with which
 * result. `open` puts the medication, schedule and task into the store through server events, then
 * opens the form and types a quantity. The tests press buttons and compare the recorded calls with
 * `world.result()`, which is 'open' as long as the form is.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { beforeEach, describe, expect, it } from 'vitest';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import { dose, rules } from '../testing/doses';
import VrmAmountPrompt from './amount-prompt.form';
import { FacilityRulesService } from './facility-rules';

let world: ReturnType<typeof startForms>;

// TestBed accepts overrides only until its first injection, so the facility rules are replaced
// before `startForms` is called.
beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  TestBed.overrideProvider(FacilityRulesService, { useValue: { current: signal(rules()), at: () => rules() } });
  world = startForms();
});

/** One or two tablets. The dose is also in the store. */
async function open(inputs = {}, quantity = '2') {
  // The range leaves a choice between 10 and 20 mg, which is why there is an amount to ask for.
  const schedule = { id: 's1', dose: { min: '10', max: '20' }, doseMeasurementId: 'mg' as const };
  const stored = { id: 't1', currentState: 'created' as const, medicationId: 'm1', medicationScheduleId: 's1' };
  const task = dose({ task: stored, schedule });
  world.server.send('medications', 'created', task.medication!);
  world.server.send('medication-schedules', 'created', schedule);
  world.server.send('medication-tasks', 'created', stored);
  const screen = await FormScreen.open(VrmAmountPrompt, { task, step: 'give', ...inputs });
  // An empty `quantity` leaves the field untouched, for the test that switches to a total first.
  if (quantity) await screen.type('Quantity', quantity);
  return screen;
}

describe('the amount of a dose', () => {
  it('is sent again as it was entered, as the same request, and the form closes once it is saved', async () => {
    const screen = await open();
    await screen.press('Ok');
    const first = world.server.last;
    expect(first.data).toMatchObject({ id: 't1', currentState: 'pass', amounts: [{ amount: '2' }] });
    // A 503 must leave the form open with its input. The second press then has to repeat the same
    // data and `requestId`, so that both attempts count as one request.
    await first.fail({ code: 503, className: 'unavailable', message: 'Closed for a moment' });
    await screen.stable();
    expect([world.result(), screen.field('Quantity').value]).toEqual(['open', '2']);
    await screen.press('Ok');
    const { data, params } = world.server.last;
    expect([world.server.calls.length, data, params.requestId]).toEqual([2, first.data, first.params.requestId]);
    await world.server.last.answer({ id: 't1', currentState: 'pass' });
    expect(world.result()).not.toBe('open');
  });

  it('can be a total from the start', async () => {
    const screen = await open({}, '');
    await screen.press('Total');
    await screen.type('Total Dose', '20');
    await screen.press('Ok');
    expect(world.server.last.data).toMatchObject({ amounts: [{ amountTypeId: 'total', amount: '20 mg' }] });
  });

  // Each event arrives after the form has opened and before "Ok". The first two change the state
  // of the task or remove it. The third leaves the task alone and puts its medication on hold, so
  // the step is refused although the dose itself is the same.
  it.each([
    ['given', 'medication-tasks', 'patched', { id: 't1', currentState: 'pass' }, / has changed in the meantime/],
    ['removed with its prescription', 'medication-tasks', 'removed', { id: 't1' }, / has changed in the meantime/],
    ['put on hold', 'medications', 'patched', { id: 'm1', statusId: 'hold' }, /: On hold/],
  ])('is not recorded where it was %s in the meantime', async (_, path, event, record, news) => {
    const screen = await open();
    world.server.send(path, event, record);
    await screen.press('Ok');
    expect([world.told, world.server.calls]).toEqual([[expect.stringMatching(news)], []]);
    expect(world.result()).toBeUndefined();
  });

  it('is not asked for any more once the server says that a colleague gave it', async () => {
    const screen = await open();
    await screen.press('Ok');
    // The list in `outdated` is what closes the form; the 503 above comes without one and keeps it
    // open.
    const data = { outdated: [{ id: 't1', currentState: 'pass' }] };
    await world.server.last.fail({ code: 409, className: 'conflict', message: 'Dana Ortiz gave Lisinopril.', data });
    expect(world.result()).toBeUndefined();
    expect(world.screen.shown).toEqual(['failed: Dana Ortiz gave Lisinopril.']);
  });

  it('of several is only answered: they are sent together', async () => {
    const screen = await open({ isOneOfMany: true });
    await screen.press('Ok');
    expect([world.result(), world.server.calls]).toEqual([
      expect.objectContaining({ amounts: [expect.objectContaining({ amount: '2' })] }),
      [],
    ]);
  });

  it('of several can be skipped', async () => {
    const screen = await open({ isOneOfMany: true });
    // An empty `amounts` list marks a skipped dose, unlike `undefined`, the result when the form
    // closes because the dose is no longer due.
    await screen.press('Skip This Dose');
    expect(world.result()).toMatchObject({ amounts: [] });
  });
});
