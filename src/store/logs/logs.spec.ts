/*
 * Checks the log selectors against a store that is filled by events from a fake server. The cases
 * cover which log counts for a task, how activities recorded together are grouped, and which
 * related records are joined. Each test starts its own store, so records never carry over.
 */
import { startStore } from '../../data/testing/store';
import { CareTaskLogsSelectors, logSelectors, TaskLogsSelectors } from './log-selectors';

describe('logs', () => {
  // Takes minutes of two digits; a single digit would give a malformed time.
  const at = (minute: number) => `2027-03-01T08:${minute}:00.000Z`;

  it('of a dose: the newest of its type, but no shower; of a care task: all types', () => {
    const { server, read } = startStore();
    // The newer blood pressure log is sent first, so a selector that simply kept the last arrival
    // would pick the wrong one.
    for (const [path, log] of [
      ['blood-pressure-logs', { id: 'new', medicationTaskId: 't1', recordAt: at(20) }],
      ['blood-pressure-logs', { id: 'old', medicationTaskId: 't1', recordAt: at(10) }],
      ['shower-logs', { id: 'shower', medicationTaskId: 't2', careTaskId: 'c2', recordAt: at(10) }],
      ['food-logs', { id: 'food', careTaskId: 'c1', recordAt: at(10) }],
      ['shift-notes', { id: 'note', careTaskId: 'c1', recordAt: at(10) }],
    ] as const)
      server.send(path, 'created', log);
    const ids = (logs: object) => Object.entries(logs).map(([owner, { id }]) => `${owner}: ${id}`);
    // Task t2 has only a shower log, so it must be missing entirely and not just be empty.
    expect(ids(read(TaskLogsSelectors.selectTaskLogs))).toEqual(['t1: new']);
    const typesOf = (task: string) => read(CareTaskLogsSelectors.selectCareTaskLogs)[task]?.map(({ type }) => type);
    // Kept to compare with after another care task has changed.
    const before = read(CareTaskLogsSelectors.selectCareTaskLogs)['c1'];
    expect([typesOf('c1'), typesOf('c2')]).toEqual([['food', 'note'], ['shower']]);
    server.send('water-logs', 'created', { id: 'water', careTaskId: 'c2', recordAt: at(10) });
    expect(typesOf('c2')).toEqual(['shower', 'water']);
    // Compares identity, not content: a log for c2 must leave the list of c1 as the very same
    // object.
    expect(read(CareTaskLogsSelectors.selectCareTaskLogs)['c1']).toBe(before);
  });

  it('of a care task: all activities that were recorded together for it, each once', () => {
    const { server, read } = startStore();
    // Yoga and cards share a batch and a time, so either may come first as the newest. The result
    // is the same, because both lead to batch b2.
    for (const [id, batchId, minute] of [
      ['old', 'b1', 10],
      ['yoga', 'b2', 20],
      ['cards', 'b2', 20],
    ] as const) {
      server.send('activity-logs', 'created', { id, batchId, careTaskId: 't1', recordAt: at(minute) });
      // Two participants for each activity make six rows, which is what puts the removal of
      // repeats to the test.
      for (const residentId of ['r1', 'r2'])
        server.send('activity-residents', 'created', { id: id + residentId, activityLogId: id, residentId });
    }
    const logs = read(CareTaskLogsSelectors.selectCareTaskLogs)['t1']!;
    // Sorted because the order of two logs with the same time is not part of the expectation.
    expect(logs.map(({ log }) => log.id).sort()).toEqual(['cards', 'yoga']);
  });

  it('come with what they are shown with: a behavior, each participant', () => {
    const { server, read } = startStore();
    server.send('behaviors', 'created', { id: 'b1', name: 'Wandering' });
    server.send('behavior-logs', 'created', { id: '1', residentId: 'r1', behaviorId: 'b1', recordAt: at(10) });
    server.send('behavior-logs', 'created', { id: '2', residentId: 'r2', behaviorId: 'b1', recordAt: at(10) });
    // Sent last but recorded latest, so it has to be at the front of the list.
    server.send('behavior-logs', 'created', { id: '3', residentId: 'r1', behaviorId: 'b1', recordAt: at(40) });
    // The log itself names no resident; the residentId of each row below can only come from its
    // participants.
    server.send('activity-logs', 'created', { id: 'a1', recordAt: at(10) });
    for (const residentId of ['r1', 'r2'])
      server.send('activity-residents', 'created', { id: `of ${residentId}`, activityLogId: 'a1', residentId });

    expect(read(logSelectors.behavior.selectAll)[0]).toMatchObject({ id: '3', behavior: { name: 'Wandering' } });
    const participants = read(logSelectors.activity.selectAll).map(({ id, residentId }) => [id, residentId]);
    expect(participants).toEqual([
      ['a1', 'r1'],
      ['a1', 'r2'],
    ]);
  });
});
