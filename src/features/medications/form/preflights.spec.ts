/*
 * Checks how the server's answer to a trial change becomes a question, a message and a yes or no.
 * Each case starts one of the two preflights, lets the fake server answer or fail its last
 * request, and then compares what the user was told with what the preflight resolved to. The first
 * table holds answers that are known for the action, once confirmed and once declined. The second
 * holds those after which the change must not be made.
 */
import { TestBed } from '@angular/core/testing';
import { settled } from '../../../data/testing/fake-server';
import { startForms } from '../../../ui/forms/testing/form-screen';
import { MedicationPreflights } from './preflights';

/**
 * The later start comes first on purpose: the question has to name March 8, so taking the first
 * entry would fail. 16:00 UTC is 8:00 AM on the facility's clock.
 */
const schedules = [
  { id: 's1', dtstart: '2024-03-09T16:00:00.000Z' },
  { id: 's2', dtstart: '2024-03-08T16:00:00.000Z' },
];

describe('a change of a medication that was given already', () => {
  let world: ReturnType<typeof startForms>;
  beforeEach(() => {
    world = startForms();
    // The abbreviation of the record depends on the state; the expected texts say "MOR" because of
    // this one.
    world.facility.set({ state: 'US-FL' });
  });

  const ask = async (way: 'Edit' | 'Update', changes: object, answer: object | Error, yes = true) => {
    world.answers.yes = yes;
    // Not awaited yet: the promise settles only after the server has answered below, so waiting
    // here would hang.
    const goesOn = TestBed.inject(MedicationPreflights)[`preflightMedication${way}`]({ id: 'm1', ...changes });
    const { last } = world.server;
    await (answer instanceof Error ? last.fail(answer) : last.answer(answer));
    await settled();
    return { goesOn: await goesOn, told: world.told.at(-1) ?? '', sent: last };
  };

  it.each([
    ['Edit', { schedules }, 'CLEAN', /^$/],
    ['Edit', { schedules }, 'DOSE_CHANGE', /^<p>You have modified the dose .* already has MOR entries/],
    ['Edit', { schedules }, 'DELETE_SCHEDULES', /^DELETE: <p>You have removed one or more schedules/],
    ['Edit', { schedules }, 'REBUILD_ALL', /^RESET ALL: .* will be deleted, and the corrected doses are due again/],
    ['Update', { schedules }, 'CLEAN', /^$/],
    ['Update', { schedules }, 'DELETE_MAR_ENTRIES', /^CONFIRM: .* since March 8, 2024 at 8:00 AM.* stay on the MOR/],
    ['Update', { heldAt: '2024-03-09T16:00:00.000Z' }, 'DELETE_MAR_ENTRIES', /March 9.* still open are put on hold/],
    ['Update', { discontinuedAt: '2024-03-09T16:00:00.000Z' }, 'DELETE_MAR_ENTRIES', /still open are removed/],
  ] as const)('(%s %o), of which the server says "%s", asks for it', async (way, changes, editType, question) => {
    const { goesOn, told, sent } = await ask(way, changes, { editType });
    expect(told).toMatch(question);
    expect(goesOn).toBe(true);
    const action = way === 'Edit' ? 'editMedication' : 'updateMedication';
    expect(sent.params.query).toEqual({ $actions: [{ [action]: { preflight: true } }] });
    // Declining stops every change except a clean one, for which nobody is asked.
    expect((await ask(way, changes, { editType }, false)).goesOn).toBe(editType === 'CLEAN');
  });

  // The first two answers are valid, but only for the other action, so each has to be refused like
  // a failure.
  it.each([
    ['Edit', { editType: 'DELETE_MAR_ENTRIES' }, 'An error occurred while editing the medication'],
    ['Update', { editType: 'DOSE_CHANGE' }, 'An error occurred while attempting to update the medication.'],
    ['Update', new Error('No answer came'), 'An error occurred while attempting to update the medication.'],
    [
      'Update',
      Object.assign(new Error('No answer'), { className: 'timeout' }),
      'The server did not respond in time. Nothing was changed.',
    ],
  ] as const)('(%s) is not made when nobody can tell: %o', async (way, answer, message) => {
    expect(await ask(way, { schedules }, answer)).toMatchObject({ goesOn: false, told: message });
  });
});
