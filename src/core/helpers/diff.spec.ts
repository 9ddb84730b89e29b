/*
 * Checks deep equality and the differences built on it: the changed fields of one record, then the
 * added, removed, updated and unchanged items of two lists. The error log is mocked for each test.
 */
import { DateTime } from 'luxon';
import { logger } from '../logging/logger';
import { addedRecords, diffChangedFields, diffRecord, diffRecords } from './diff';
import { isEqual } from './is-equal';

beforeEach(() => void vi.spyOn(logger, 'error').mockReturnValue());
afterEach(() => vi.restoreAllMocks());

const noon = DateTime.fromISO('2024-01-05T12:00Z');

it.each<[string, unknown, unknown, boolean]>([
  ['nested records', { a: [{ b: 1 }] }, { a: [{ b: 1 }] }, true],
  ['a changed nested list', { a: [{ b: 1 }] }, { a: [{ b: 1 }, { b: 2 }] }, false],
  ['a missing and an undefined field', { a: 1, b: undefined }, { a: 1 }, true],
  ['a missing field and null', { a: 1, b: null }, { a: 1 }, false],
  ['a list and a record', [], {}, false],
  ['not a number', NaN, NaN, true],
  ['one instant on two clocks', noon, noon.setZone('Asia/Tokyo'), true],
  ['two dates', new Date(1), new Date(2), false],
  ['two files', new File(['a'], 'a'), new File(['b'], 'b'), false],
])('compares %s', (_, a, b, same) => {
  // Compared both ways, because a field that only one side has could be overlooked from the other.
  expect([isEqual(a, b), isEqual(b, a)]).toEqual([same, same]);
});

it('gives the fields that changed', () => {
  const record = { id: '1', a: 1, b: 2 as number | undefined };
  expect(diffChangedFields(record, { id: '1', a: 1 })).toEqual({ b: undefined });
  // `toEqual` treats an undefined field like a missing one, so the keys are checked separately: a
  // removed field has to be present.
  expect(Object.keys(diffChangedFields(record, { id: '1', a: 1 }))).toEqual(['b']);
  // `id` and `b` are missing from the update. With 'union', they would be reported as removed.
  expect(diffChangedFields(record, { a: 3 }, 'intersection')).toEqual({ a: 3 });
  expect(diffRecord(record, { ...record, a: 3 })).toEqual({ id: '1', changes: { a: 3 } });
  expect(() => diffRecord(record, { a: 3 } as never)).toThrow('Both arguments must be defined and have an id property');
});

it('tells what happened to a list', () => {
  const before = [
    { id: 1, a: 1 },
    { id: 2, a: 2 },
    { id: 4, a: 4 },
  ];
  const after = [
    { id: 2, a: 3 },
    { id: 3, a: 1 },
    { id: 4, a: 4 },
  ];
  // Id 2 is in both lists with another `a`, so it is updated. Id 4 is equal in both, so it is only
  // in `existing`.
  expect(diffRecords(before, after)).toEqual({
    added: [{ id: 3, a: 1 }],
    removed: [{ id: 1, a: 1 }],
    updated: [{ id: 2, changes: { a: 3 } }],
    existing: [{ id: 4, a: 4 }],
  });
  // Plain values have no id and are matched by equality, so none can be updated.
  expect(diffRecords(['x', 'y'], ['y', 'z'])).toEqual({ added: ['z'], removed: ['x'], updated: [], existing: ['y'] });
  // Matched by `a`, the new record 3 finds the old record 1, as both have 1. Only the value 3 is
  // new.
  expect(addedRecords(before, after, 'a')).toEqual([{ id: 2, a: 3 }]);
  expect(() => diffRecords(null as never, [])).toThrow('originalRecords must be an array');
});
