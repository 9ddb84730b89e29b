/*
 * Tests how activity logs become a batch and how a batch becomes logs and requests again. The
 * first two tests call pure functions on a fixed batch; the last one fills a store and reads
 * through the selector.
 */
import { startStore } from '../../../data/testing/store';
import { Batch, batchSelectors, changesOf, logsOf } from './activity-batch';

/**
 * Exactly the fields that all logs of a batch share, so it also serves as the expected
 * originalForm.
 */
const common = {
  notes: 'Loud',
  startAt: '2027-01-01T22:00:00Z',
  endAt: '2027-01-01T23:00:00Z',
  recordAt: '',
  recordedBy: 'u1',
};
const afternoon: Batch = {
  ...common,
  id: 'l1',
  batchId: 'b1',
  type: 'activity',
  names: {},
  activities: ['yoga', 'cards'],
  residents: ['r1', 'r2'],
};

// The new batch id wins over the stored b1, because only the common fields are copied and the
// links are spread last.
it('a log for each activity, all for the same task', () => {
  expect(logsOf(afternoon, { batchId: 'b2', careTaskId: 't1' })).toMatchObject([
    { ...common, activityId: 'yoga', batchId: 'b2', careTaskId: 't1' },
    { ...common, activityId: 'cards', batchId: 'b2', careTaskId: 't1' },
  ]);
});

it('tells the server what was added and taken out; a log without a batch is changed alone', () => {
  const changes = { activities: ['cards', 'bingo'], residents: ['r1'], notes: 'Quiet' };
  const { id, changes: fields, params } = changesOf(afternoon, changes, { query: {} });
  // For a batch the id is null and the query names the batch; the lists travel in $actions, so
  // only the notes remain as changed fields.
  expect([id, fields, params.query!['batchId']]).toEqual([null, { notes: 'Quiet' }, 'b1']);
  expect(params.query!.$actions).toMatchObject([
    {
      handleLogChanges: {
        addedActivities: ['bingo'],
        removedActivities: ['yoga'],
        existingActivities: ['cards'],
        addedActivityResidents: [],
        removedActivityResidents: ['r2'],
        existingActivitiesResidents: ['r1'],
        originalForm: common,
      },
    },
  ]);
  // Spreading a null batch id adds no key at all, hence the check with "in".
  const alone = changesOf({ ...afternoon, batchId: null }, changes, { query: {} });
  expect([alone.id, 'batchId' in alone.params.query!]).toEqual(['l1', false]);
});

it('keeps activities that the facility has deleted, and does not mix logs without a batch', () => {
  const { server, read } = startStore();
  server.send('activities', 'created', { id: 'yoga', name: 'Yoga', type: 'outing' });
  const log = { ...common, batchId: null };
  server.send('activity-logs', 'created', { ...log, id: 'l1', activityId: 'yoga' });
  server.send('activity-logs', 'created', { ...log, id: 'l2', activityId: 'gone', otherValue: 'Sack race' });
  server.send('activity-residents', 'created', { id: 'a1', activityLogId: 'l2', residentId: 'r1' });
  // The log passed in has no activity; the selector finds the stored l2 by its id. As "gone" is
  // unknown, its name comes from otherValue, and yoga of l1 must not appear although both lack a
  // batch.
  const batch = read(batchSelectors.selectBatchOf)({ ...log, id: 'l2' } as never);
  expect(batch).toMatchObject({ activities: ['gone'], residents: ['r1'], names: { gone: 'Sack race' } });
});
