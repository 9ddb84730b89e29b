/*
 * Tests indexedBy in two ways: its results against an index built from nothing, and the identity
 * of its entries after a small change.
 */
import { indexedBy } from './indexes';

interface Dose {
  id: string;
  taskId: string | null;
}
const group = (doses: readonly Dose[]) => doses;

it('an index that follows every change says the same as one that is made anew', () => {
  const follow = indexedBy('taskId', group);
  let seed = 7;
  // The fixed seed gives the same 500 turns in each run, so a failure can be repeated.
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below;
  let doses: readonly Dose[] = [];
  for (let turn = 0; turn < 500; turn++) {
    const at = random(doses.length + 1);
    const dose = { id: `${turn}`, taskId: random(5) ? `t${random(12)}` : null };
    // adds, changes, removes, moves, or replaces all
    const gone = random(3);
    doses = random(40) ? doses.toSpliced(at, gone, ...(random(4) ? [dose] : [])) : doses.toReversed();
    expect(follow(doses)).toEqual(indexedBy('taskId', group)(doses));
  }
});

it('after one change only the entry that it touches is another object', () => {
  const follow = indexedBy('taskId', (doses: readonly Dose[], unit: string) => ({ first: doses[0]?.id, unit }));
  const doses = ['a', 'b', 'c'].map((id) => ({ id, taskId: `of ${id}` }));
  const before = follow(doses, 'mg');
  const after = follow([...doses, { id: 'new', taskId: 'of b' }, { id: 'other', taskId: 'of d' }], 'mg');
  // The new record of b comes after the old one, so its rebuilt entry still has first 'b' and the
  // old object stays.
  expect(Object.keys(after).filter((owner) => after[owner] !== before[owner])).toEqual(['of d']);
  expect(follow(doses, 'mL')['of a']).toEqual({ first: 'a', unit: 'mL' });
});
