/*
 * Pins down the action texts, the sort orders, the splitting of nested replies, and how a slice
 * reacts to answers and live events. The first three groups call plain functions and need no
 * store. Each slice test calls `startStore` for itself, feeds the store with actions from
 * `toActions` or with messages sent through the test server, and reads the outcome through
 * selectors.
 */
import { Action } from '@ngrx/store';
import actionTexts from './action-texts.json';
import { entityKeys } from './entities';
import { singular } from './names';
import { byName, byNumber, byText, newestFirst, oldestFirst, Order } from './order';
import { entitySelectors } from './slice';
import { actionTypes } from './action-types';
import { toActions } from './normaliser';
import { startStore } from '../testing/store';

/**
 * `fields` is spread last and may override the creation time. Otherwise all records made here
 * share it and carry no `updatedAt`, so none looks newer than another.
 */
const record = (id: string, fields: object = {}) => ({ id, createdAt: '2026-03-01T08:00:00.000Z', ...fields });

describe('texts', () => {
  it('are those that analytics and support know', () => {
    for (const [key, known] of Object.entries(actionTexts))
      expect(actionTypes[key as keyof typeof actionTypes], key).toMatchObject(known);
    const all = entityKeys.flatMap((key) =>
      Object.values(actionTypes[key]).filter((text) => !/Request (Added|Removed)/.test(text)),
    );
    // `indexOf` finds the first place of a text, so only later repeats stay: a, b, a leaves a, and
    // a failure shows the text itself.
    const twice = all.filter((text, at) => all.indexOf(text) !== at);
    expect(twice).toEqual([]);
  });
});

describe('orders', () => {
  // The numbers at the end of a row are places in its unsorted list: [1, 0, 2] means Alpha, then
  // beta, then the record without a name.
  it.each([
    ['a name, whatever its case', byName, [{ name: 'beta' }, { name: 'Alpha' }, {}], [1, 0, 2]],
    [
      'people by both names',
      byName,
      [
        { firstName: 'Ann', lastName: 'Z' },
        { firstName: 'Ann', lastName: 'B' },
      ],
      [1, 0],
    ],
    ['room 2 before room 10', byNumber('n'), [{ n: '10' }, { n: null }, { n: '2' }], [2, 0, 1]],
    ['the first field that is filled', byText('a', 'b'), [{ b: 'x' }, { a: '', b: 'c' }, { a: 'd' }], [1, 2, 0]],
    ['newest first, undated last', newestFirst('at'), [{}, { at: '2026-01-01' }, { at: '2026-02-01' }], [2, 1, 0]],
    ['oldest first, undated last', oldestFirst('at'), [{}, { at: '2026-02-01' }, { at: '2026-01-01' }], [2, 1, 0]],
  ])('%s', (_, order, records, expected) => {
    const { compare, placeOf } = order as Order<object>;
    // Sorts a copy, because `sort` works in place and the next line looks up each object's
    // original place by identity.
    const sorted = [...(records as object[])].sort((a, b) => compare(placeOf(a), placeOf(b)));
    expect(sorted.map((one) => (records as object[]).indexOf(one))).toEqual(expected);
  });
});

describe('an answer', () => {
  it('is taken apart: its own action first, then an "Add" for every type that came along', () => {
    // User u1 comes twice, first bare and then with a first name, and must end up as one record
    // that has it. The empty `waterLog` has to vanish rather than stay as null.
    const task = record('t1', {
      currentState: 'pass',
      medication: record('m1', { brandName: 'Calmadol', tasks: [{ id: 't1' }] }),
      mars: [record('x1', { performer: record('u1'), facilityUser: record('u1', { firstName: 'Dana' }) })],
      waterLog: null,
    });
    const actions = toActions('medicationTasks', 'loadSuccess', { total: 9, limit: 1, skip: 0, data: [task] });
    // Users come before mars because nested records are collected before the record that holds
    // them. The page keeps its total of 9, and only `data` is replaced by flat records.
    expect(actions).toEqual([
      {
        type: actionTypes.medicationTasks.loadSuccess,
        medicationTasks: { total: 9, limit: 1, skip: 0, data: [record('t1', { currentState: 'pass' })] },
      },
      { type: 'Add Medications', medications: [record('m1', { brandName: 'Calmadol' })] },
      { type: '[Facility Users General] Add Facility Users', facilityUsers: [record('u1', { firstName: 'Dana' })] },
      { type: '[Medication Mars General] Add Medication Mars', medicationMars: [record('x1')] },
    ]);
  });

  it('with nested records that nothing keeps loses only these', () => {
    const reply = [record('p1', { name: 'Corner', residentPharmacies: [record('rp1')] })];
    expect(toActions('pharmacies', 'loadSuccess', reply)).toEqual([
      { type: actionTypes.pharmacies.loadSuccess, pharmacies: [record('p1', { name: 'Corner' })] },
    ]);
  });
});

describe('a slice', () => {
  const rooms = entitySelectors('rooms');
  const names = (all: readonly { identifier?: unknown }[]) => all.map(({ identifier }) => identifier);

  it('follows answers and live events, and keeps what a thinner copy lacks', () => {
    const { server, store, read } = startStore();
    const bring = (actions: Action[]) => actions.forEach((action) => store.dispatch(action));
    bring(toActions('rooms', 'fetchSuccess', record('r9', { identifier: '9', capacity: 2 })));
    // A single fetched record is no complete list, so the slice must not count as loaded yet.
    expect(read(rooms.selectLoaded)).toBe(false);

    bring(toActions('rooms', 'loadSuccess', [record('r10', { identifier: '10' }), record('r2', { identifier: '2' })]));
    // r9 survives a loaded list that lacks it, since replies are merged, and 9 sorts before 10 as
    // a number.
    expect([names(read(rooms.selectAll)), read(rooms.selectLoaded)]).toEqual([['2', '9', '10'], true]);

    server.send('rooms', 'created', record('r1', { identifier: '1', capacity: 1 }));
    // Lacks `capacity`, which must stay 1, and moves the room from the front to behind room 10.
    server.send('rooms', 'patched', { id: 'r1', identifier: '11' });
    server.send('rooms', 'removed', { id: 'r2' });
    expect(read(rooms.selectAll)).toEqual([
      record('r9', { identifier: '9', capacity: 2 }),
      record('r10', { identifier: '10' }),
      record('r1', { identifier: '11', capacity: 1 }),
    ]);
  });

  it('stays as it is when an event says nothing new, so that no view is built again', () => {
    const { server, read } = startStore();
    server.send('rooms', 'created', record('r1', { identifier: '1' }));
    const before = read(rooms.selectState);
    server.send('rooms', 'patched', record('r1', { identifier: '1' }));
    // `toBe` asks for the same object, not an equal one, although the patch was a new object with
    // the same contents.
    expect(read(rooms.selectState)).toBe(before);
  });

  it('takes tasks that were planned anew in one batch', () => {
    const { server, read } = startStore();
    const tasks = entitySelectors('careTasks');
    server.send('care-tasks', 'batchUpdate', {
      createdTasks: [record('a'), record('b')],
      patchedTasks: [],
      deletedTaskIds: [],
    });
    server.send('care-tasks', 'batchUpdate', {
      createdTasks: [],
      patchedTasks: [record('a', { currentState: 'completed' })],
      deletedTaskIds: ['b'],
    });
    expect(read(tasks.selectAll)).toEqual([record('a', { currentState: 'completed' })]);
  });

  it('is there for every type of record, and hears of each', () => {
    const { server, read } = startStore();
    for (const key of entityKeys) {
      // `careTasks` becomes `care-tasks`, the service on which the store has to be listening.
      server.send(
        key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),
        'created',
        record(`new-${singular(key)}`),
      );
      expect(read(entitySelectors(key).selectIds), key).toContain(`new-${singular(key)}`);
    }
  });
});
