/*
 * Checks that the omit form, once open, follows changes to the care plan item that arrive from the
 * server.
 */
import { FormScreen, startForms } from '../../../ui/forms/testing/form-screen';
import VrmOmitCareTaskModal from './omit-care-task.modal';

afterEach(() => document.body.replaceChildren());

it('shows instructions that a colleague changes while the form is open', async () => {
  const { server } = startForms();
  const item = { id: 'i1', name: 'Shower', instructions: 'Warm water' };
  const task = { id: 't1', carePlanItemId: 'i1', residentId: 'r1', scheduledFor: '2026-03-10T15:00:00.000Z' };
  // The item and the task are sent before the form opens. The summary card falls back to its input
  // for a task that the store lacks, and the later patch would then never show.
  server.send('care-plan-items', 'created', item);
  server.send('care-tasks', 'created', task);
  const screen = await FormScreen.open(VrmOmitCareTaskModal, { careTask: { ...task, carePlanItem: item } });
  expect(screen.text('vrm-care-task-summary-card')).toContain('Warm water');
  server.send('care-plan-items', 'patched', { ...item, instructions: 'DIZZY TODAY: only with two people' });
  await screen.stable();
  expect(screen.text('vrm-care-task-summary-card')).toContain('DIZZY TODAY: only with two people');
});
