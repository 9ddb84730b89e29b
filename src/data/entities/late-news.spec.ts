/*
 * Checks what remains of a dose when news comes late, twice or out of order, and that loaded
 * records replace even those that look newer. The first table runs the reducer alone over every
 * order of a dose's events; the other tests use a started store. Which copy is older follows from
 * the times that `dose` and `nested` set.
 */
import { Action } from '@ngrx/store';
import { startStore } from '../testing/store';
import { toActions } from './normaliser';
import { entitySelectors, entitySlice } from './slice';

type Event = 'created' | 'patched' | 'removed';
/**
 * Takes one digit only: 3 gives 08:00:03, while 10 would give 010 seconds.
 */
const at = (second: number) => `2027-03-01T08:00:0${second}.000Z`;
const dose = (currentState: string, created: number, updated?: number) => ({
  id: 'dose',
  currentState,
  createdAt: at(created),
  updatedAt: updated === undefined ? null : at(updated),
});
const { reducer } = entitySlice('medicationTasks');

function orders<T>(all: readonly T[]): T[][] {
  // An empty list has one order, the empty one, which ends the recursion; returning none would
  // leave every result empty. Three events give 6 orders, six give 720.
  if (!all.length) return [[]];
  return all.flatMap((one, place) => orders(all.toSpliced(place, 1)).map((rest) => [one, ...rest]));
}

describe('live events in any order, some of them twice,', () => {
  // Listed as it happened. A removal bears the same times as the state before it, so it has to win
  // a tie. Only `createdAt` tells the second creation from a late copy of the first.
  const life: [Event, ReturnType<typeof dose>][] = [
    ['created', dose('created', 0)],
    ['patched', dose('pop', 0, 1)],
    ['patched', dose('pass', 0, 2)],
    ['removed', dose('pass', 0, 2)],
    // somebody has undone the removal
    ['created', dose('created', 3)],
    ['removed', dose('created', 3)],
  ];
  it.each([
    ['the latest state of a dose', 3, ['pass']],
    ['no dose that was removed', 4, []],
    ['a dose that was created again with its id', 5, ['created']],
    ['no dose that was removed again', 6, []],
  ])('leave %s', (_, count, expected) => {
    for (const order of orders(life.slice(0, count))) {
      // The first message comes again at the end, so a repeated creation must not revive a removed
      // dose. Starting from undefined gives the reducer its initial state.
      const state = [...order, order[0]!]
        .flatMap(([event, record]) => toActions('medicationTasks', event, record))
        .reduce<ReturnType<typeof reducer> | undefined>(reducer, undefined)!;
      const states = state.ids.map((id) => state.entities[id]!['currentState']);
      expect(states, order.map(([event, record]) => `${event} ${record.currentState}`).join()).toEqual(expected);
    }
  });
});

it('what was removed in a batch stays away, although the server only names its ids', () => {
  const { server, read } = startStore();
  const batch = { createdTasks: [], patchedTasks: [], deletedTaskIds: [] };
  server.send('medication-tasks', 'batchUpdate', { ...batch, deletedTaskIds: ['dose'] });
  // Arrives after the removal, which gave no `createdAt` to compare with.
  server.send('medication-tasks', 'batchUpdate', { ...batch, createdTasks: [dose('created', 0)] });
  expect(read(entitySelectors('medicationTasks').selectIds)).toEqual([]);
});

describe('of a dose and its medication, ', () => {
  const nested = (second: number) => ({
    ...dose(`state ${second}`, 0, second),
    medication: { id: 'm', brandName: `name ${second}`, createdAt: at(0), updatedAt: at(second) },
  });
  it.each([
    ['an older reply to a change is ignored', 'updateSuccess', 5],
    ['an older event is ignored', 'patched', 5],
    // a server whose clock was ahead for a while must not keep an old record on the screen for good
    ['what is loaded replaces even what seems to be newer', 'fetchSuccess', 2],
  ] as const)('%s', (_, event, expected) => {
    const { store, read } = startStore();
    const bring = (actions: Action[]) => actions.forEach((action) => store.dispatch(action));
    bring(toActions('medicationTasks', 'loadSuccess', [nested(5)]));
    // Dose and medication share one time, so the nested record is held to the same rule as its
    // owner.
    bring(toActions('medicationTasks', event, nested(2)));
    const [task] = read(entitySelectors('medicationTasks').selectAll);
    const [medication] = read(entitySelectors('medications').selectAll);
    expect([task!.currentState, medication!.brandName]).toEqual([`state ${expected}`, `name ${expected}`]);
  });
});
