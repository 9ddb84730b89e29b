/*
 * Checks how the entries of a dose are combined into who prepared, gave or omitted it. Entries,
 * users and omissions arrive as separate server events, so the cases vary their order and let
 * parts come late. The last case checks that unrelated changes do not replace the result for a
 * dose.
 */
import { startStore } from '../../data/testing/store';
import { MedicationMarsSelectors } from './medication-tasks';

const at = (time: string) => `2027-03-01T${time}:00.000Z`;
/**
 * Describes an entry for task t1 without an omission. The extra fields are spread last, so a test
 * can override any default, such as the task or performedAt.
 */
const mar = (id: string, state: string, performedBy: string, createdAt: string, more: object = {}) => ({
  id,
  medicationTaskId: 't1',
  state,
  performedBy,
  performedAt: createdAt,
  createdAt,
  omittedMedicationId: null,
  ...more,
});

describe('who gave what', () => {
  // Both users are known before any entry arrives, so a missing name cannot be a matter of loading
  // order.
  const start = () => {
    const { server, read } = startStore();
    for (const [id, firstName] of [
      ['ann', 'Ann'],
      ['bob', 'Bob'],
    ])
      server.send('facility-users', 'created', { id, firstName });
    // Reads the store afresh on each call, so the tests can look again after every event.
    const mars = () => read(MedicationMarsSelectors.selectMarsByTaskId);
    return { server, mars };
  };

  it.each([
    ['in order', ['first', 'second']],
    ['in another order', ['second', 'first']],
  ])('of a dose given, taken back and given again is the last giver, whether it arrives %s', (_, order) => {
    const { server, mars } = start();
    // The second entry has the later createdAt but the earlier performedAt. Bob is expected, which
    // shows that the time of entry decides.
    const records: Record<string, object> = {
      first: mar('m1', 'pass', 'ann', at('08:00')),
      // entered later, for an earlier time
      second: mar('m2', 'pass', 'bob', at('08:05'), { performedAt: at('07:00') }),
    };
    for (const name of order) server.send('medication-mars', 'created', records[name]);
    expect(mars()['t1']?.pass?.facilityUser?.firstName).toBe('Bob');
    // Without m2 the entry of Ann is the newest again, so the selector must fall back to it and
    // not keep the earlier answer.
    server.send('medication-mars', 'removed', { id: 'm2' });
    expect(mars()['t1']?.pass?.facilityUser?.firstName).toBe('Ann');
  });

  it('tells an omission with its amounts, and follows them when they come later', () => {
    const { server, mars } = start();
    server.send('medication-mars', 'created', mar('m1', 'pop', 'ann', at('08:00')));
    server.send('medication-mars', 'created', mar('m2', 'omit', 'bob', at('08:01'), { omittedMedicationId: 'o1' }));
    // An entry without an omission still has a list of amounts, so readers need no check before
    // using it.
    expect(mars()['t1']?.pop?.omittedMedication).toEqual({ amounts: [] });
    // The entry m2 already points to o1, and the omission and its amount only arrive now. The
    // result has to pick up both.
    server.send('omitted-medications', 'created', { id: 'o1', reasonId: 'refused' });
    server.send('omitted-amounts', 'created', { id: 'a1', omittedMedicationId: 'o1', amount: '2' });
    expect(mars()['t1']?.omit).toMatchObject({
      facilityUser: { firstName: 'Bob' },
      omittedMedication: { reasonId: 'refused', amounts: [{ amount: '2' }] },
    });
  });

  it('of other tasks stays the same object when one dose is given', () => {
    const { server, mars } = start();
    server.send('medication-mars', 'created', mar('m1', 'pop', 'ann', at('08:00')));
    server.send('medication-mars', 'created', mar('m2', 'pop', 'ann', at('08:00'), { medicationTaskId: 't2' }));
    const before = mars();
    server.send('medication-mars', 'created', mar('m3', 'pass', 'bob', at('08:02')));
    // Belongs to neither dose, but it does change the table of omissions that the selector reads.
    server.send('omitted-medications', 'created', { id: 'o9' });
    // Task t1 gained a pass entry and must be a new object, while t2 must keep its identity
    // despite both events.
    expect([mars()['t1'] === before['t1'], mars()['t2'] === before['t2']]).toEqual([false, true]);
  });
});
