/*
 * Tests the package form through its screen: a test opens it with a medication, answers requests
 * on the fake server and reads the fields. The form works out its start values from what has
 * arrived, so `stable()` has to follow an answer before a field is read. The tests cover where the
 * prescriber, strength, amount and expiration date come from, and that stored dates don't block an
 * update.
 */
import type { MedicationInventoryItem } from '../../../data/entities/records';
import { added } from '../../../data/testing/store';
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmInventoryItemFormPage from './inventory-item.form';

// Removes the rendered form, so that the next test doesn't find its fields.
afterEach(() => document.body.replaceChildren());

// The form requests the prescriber by id, apart from the resident's own professionals. Only that
// answer brings the name here.
it('starts the first package with who prescribed the medication, even if they care for other residents only', async () => {
  const { server } = startForms();
  const medication = { id: 'm1', batchId: 'b1', residentId: 'r1', formId: 'tablet', medicalProfessionalId: 'p1' };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication });
  const asked = server.calls.find(({ path }) => path === 'medical-professionals')!;
  await asked.answer({ id: 'p1', firstName: 'June', lastName: 'Adler' });
  await screen.stable();
  expect(screen.field('Prescriber').textContent).toContain('June Adler');
});

// The refills are typed before any answer arrives, to show that input outlasts start values that
// are worked out again.
it('has the strength of a package entered anew when a colleague changes the prescription while the form is open', async () => {
  const { server } = startForms();
  const medication = { id: 'm1', batchId: 'b1', residentId: 'r1', formId: 'tablet', active: true, strength: '5' };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication });
  await screen.type('Refills', '2');
  // a change may be planned
  expect(screen.field('Unit Strength').value).toBe('');
  // With the versions loaded and all of them at '5', the strength counts as known and is filled
  // in.
  await server.calls.find(({ path }) => path === 'medications')!.answer({ data: [medication], total: 1 });
  await screen.stable();
  expect(screen.field('Unit Strength').value).toBe('5');
  // A new version of the same batch. The form was opened with '5' and today's version now says
  // '10', so the field is emptied instead of switching to '10'.
  server.send('medications', 'created', { ...medication, id: 'm2', strength: '10' });
  await screen.stable();
  expect([screen.field('Unit Strength').value, screen.field('Refills').value]).toEqual(['', '2']);
});

it('asks for the strength of the first package after a change: the pharmacy may have filled it before', async () => {
  const { server, store } = startForms();
  const medication = { id: 'm2', batchId: 'b1', residentId: 'r1', formId: 'tablet', measurementId: 'mg', active: true };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication: { ...medication, strength: '5' } });
  const answer = (path: string, data: object[]) =>
    server.calls.find((call) => call.path === path)!.answer({ data, total: data.length });
  await answer('medications', [{ ...medication, strength: '5' }]);
  await screen.stable();
  expect(screen.field('Unit Strength').value).toBe('5');
  // Differs from the prescribed 5 mg, which empties the strength. The amount of 30 is still
  // copied, since it doesn't depend on the strength.
  const last = { id: 'i1', medicationBatchId: 'b1', amountTypeId: 'qty', amount: '30', strength: '2.5 mg' } as const;
  // Has to be in the store before the request is answered: the form reads the newest package from
  // the store on completion, so the answer itself can be empty.
  store.dispatch(added('medicationInventoryItems', [last as MedicationInventoryItem]));
  await answer('medication-inventory-items', []);
  await screen.stable();
  expect([screen.field('Unit Strength').value, screen.field('Quantity').value]).toEqual(['', '30']);
});

it('a package keeps the dates that its pharmacy sent, even if they do not fit together', async () => {
  const { server } = startForms();
  const medication = {
    id: 'm1',
    batchId: 'b1',
    residentId: 'r1',
    formId: 'tablet',
    measurementId: 'mg',
    strength: '5',
  };
  // The end lies a day before the start, which the limits of both fields would reject if newly
  // entered.
  const dates = { startDate: '2026-03-02T08:00:00.000Z', endDate: '2026-03-01T08:00:00.000Z' };
  const amount = { amountTypeId: 'qty', amount: '30', strength: '5 mg' };
  const medicationInventoryItem = {
    id: 'i1',
    medicationId: 'm1',
    isOTC: true,
    medicalProfessionalId: 'p1',
    refills: 1,
    ...amount,
    ...dates,
  };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication, medicationInventoryItem });
  await screen.type('Refills', '2');
  await screen.press('Update');
  // That the patch is sent at all shows that the stored dates passed validation.
  expect(server.last).toMatchObject({ method: 'patch', data: { refills: 2 } });
});

it('a package expires a year after it was filled, unless it would have expired already', async () => {
  // Only `Date` is faked. Real timers keep running, so whatever the screen waits for can still
  // finish.
  vi.useFakeTimers({ now: new Date('2027-01-02T20:00:00Z'), toFake: ['Date'] });
  startForms();
  const medication = { id: 'm1', batchId: 'b1', residentId: 'r1', formId: 'tablet' };
  const screen = await FormScreen.open(VrmInventoryItemFormPage, { medication });
  const expiration = async (filled: string) => {
    await screen.type('Fill Date', filled);
    return screen.field('Expiration Date').value;
  };
  // The order matters: the first fill date leaves the expiration date empty, and only an empty one
  // is filled in by the second.
  expect([await expiration('2025-05-04'), await expiration('2026-05-04')]).toEqual(['', '2027-05-04']);
  vi.useRealTimers();
});
