/*
 * Gives three doses through the real store and a local server that answers slowly, and then checks
 * the records that came back. The doses are loaded and prepared at normal speed first, because the
 * delay is meant for the giving alone. All state is read from the store, after the replies.
 */
import { TestBed } from '@angular/core/testing';
import { entitySelectors } from '../../data/entities/slice';
import { startApp, startLocalServer } from '../../data/testing/local-server';
import { entitySlices } from '../slices';
import { ResidentMedicationTasksPageActions as Pass } from './medication-pass';

it('three prepared doses, given within a second on a server that takes two: each is recorded, and once', async () => {
  const server = await startLocalServer();
  const { read, request, screen, store } = await startApp(server.address, 'admin@example.org', entitySlices);
  // Half a day to each side of now: (0 - 0.5) and (1 - 0.5) times 86,400,000 ms.
  const [from, until] = [0, 1].map((days) => new Date(Date.now() + (days - 0.5) * 864e5).toISOString());
  await request(Pass.getMedicationTasks, {
    params: {
      query: {
        currentState: 'created',
        scheduledFor: { $between: [from, until] },
        'medication.isNarcotic': false,
        'medication.statusId': 'active',
      },
    },
  });
  const tasks = read(entitySelectors('medicationTasks').selectAll).slice(0, 3);
  expect(tasks.length).toBe(3);
  const dose = {
    amounts: [{ id: null, amountTypeId: 'qty', amount: '1', strength: '10 mg' }],
    amountNotes: 'As the physician said',
  };
  // One after the other, so all three are prepared before the server slows down.
  for (const { id } of tasks) await request(Pass.prepMedication, { id, changes: { id, currentState: 'pop', ...dose } });

  await fetch(`${server.address}/test/delay?ms=2000`, { method: 'POST' });
  // The requests start together; awaiting each here would hide any overlap.
  const given = tasks.map(({ id }) => {
    const payload = { id, changes: { id, currentState: 'pass' as const } };
    const reply = request(Pass.giveMedication, { ...payload, params: { loading: 'Giving' } });
    store.dispatch(Pass.giveMedication(payload)); // a double tap
    return reply;
  });
  await Promise.all(given);

  const mars = read(entitySelectors('medicationMars').selectAll);
  for (const { id } of tasks) {
    const states = mars.filter(({ medicationTaskId }) => medicationTaskId === id).map(({ state }) => state);
    // Sorted, as the order of records doesn't matter. A double tap that got through would show as
    // a second `pass`.
    expect(states.sort()).toEqual(['pass', 'pop']);
  }
  await expect.poll(() => screen.indicators).toBe(0);
  expect(read(entitySelectors('medicationTasks').selectLoading)).toBe(false);
  TestBed.resetTestingModule();
}, 60_000);
