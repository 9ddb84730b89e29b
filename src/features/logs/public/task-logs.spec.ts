/*
 * Runs TaskLogs.remove against a fake server that holds a batch of two activities and one activity
 * of another batch. The calls must name the batch alone, and only one question may be asked.
 */
import { TestBed } from '@angular/core/testing';
import { settled } from '../../../data/testing/fake-server';
import { startForms } from '../../../ui/forms/testing/form-screen';
import { TaskLogs } from './task-logs';

it('activities recorded together for a task are deleted together, after one question', async () => {
  const { server, told } = startForms();
  const [log] = ['l1', 'l2'].map((id) => ({ id, batchId: 'b1', careTaskId: 't1' }));
  for (const id of ['l1', 'l2']) server.send('activity-logs', 'created', { ...log, id });
  server.send('activity-logs', 'created', { id: 'other', batchId: 'b2' });
  const logs = TestBed.inject(TaskLogs);
  const options = { screen: 'Complete Care Task Form Page', question: 'Delete it?' } as const;
  // Both taps start before either is awaited. The first holds the id while it waits, so the second
  // returns false at once.
  const taps = [1, 2].map(() => logs.remove({ type: 'activity', log }, options));
  await settled();
  expect(server.calls.map(({ method, id }) => [method, id])).toEqual([
    ['remove', 'l1'],
    ['remove', 'l2'],
  ]);
  for (const call of server.calls) await call.answer({});
  expect([await Promise.all(taps), told]).toEqual([[true, false], ['Delete it?']]);
});
