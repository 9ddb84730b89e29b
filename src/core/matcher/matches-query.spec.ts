/*
 * Pins down how queries written for the server behave on records that are already loaded. One
 * table pairs queries with records and the expected answer, a second lists queries that must be
 * refused, and a third covers the text search that ignores word order. The conditions from
 * containsText are run through matchesQuery too, so both modules are tested together.
 */
import { containsText, textFinder } from './contains-text';
import { matchesQuery } from './matches-query';

/**
 * Both ends are included, which makes exactly 24 hours. ISO texts of the same format and zone sort
 * like the times they stand for, so comparing strings is enough.
 */
const between = { $gte: '2024-01-05T08:00:00.000Z', $lte: '2024-01-06T07:59:59.999Z' };
const tasks = { currentState: { $in: ['created', 'pop'] }, scheduledFor: between };
const named = (condition: object) => ({ $or: [{ firstName: condition }, { lastName: condition }] });

// Each row is a query, a record and whether they match. On a list, each condition may be met by a
// different element: [0, 10] passes "above 1 and below 5" because 10 meets the first and 0 the
// second.
it.each<[object, object, boolean]>([
  [{}, { a: 1 }, true],
  [{ status: 'active' }, {}, false],
  [{ status: null }, {}, true],
  [{ status: null }, { status: null }, true],
  [{ tags: 'a' }, { tags: ['a', 'b'] }, true],
  [{ tags: ['a', 'b'] }, { tags: ['a', 'b'] }, true],
  [{ tags: ['a'] }, { tags: ['a', 'b'] }, false],
  [{ 'items.name': 'x' }, { items: [{ name: 'y' }, { name: 'x' }] }, true],
  [{ 'resident.room.id': '1' }, { resident: null }, false],
  [{ address: { city: 'Napa' } }, { address: { city: 'Napa', state: 'US-CA' } }, false],
  [tasks, { currentState: 'pop', scheduledFor: between.$gte }, true],
  [tasks, { currentState: 'created', scheduledFor: between.$lte }, true],
  [tasks, { currentState: 'created', scheduledFor: '2024-01-06T08:00:00.000Z' }, false],
  [tasks, { currentState: 'pass', scheduledFor: between.$gte }, false],
  [{ at: new Date(5) }, { at: new Date(5) }, true],
  [{ n: { $gt: 1, $lt: 5 } }, { n: [0, 10] }, true],
  [{ n: { $lt: 5 } }, { n: null }, false],
  [{ n: { $gt: 1 } }, { n: '2' }, false],
  [{ n: { $gte: null } }, {}, true],
  [{ n: { $ne: 3 } }, { n: [1, 3] }, false],
  [{ n: { $nin: [3] } }, { n: [1, 3] }, false],
  [{ n: { $not: { $in: [3] } } }, { n: 4 }, true],
  [{ n: { $exists: true } }, { n: null }, true],
  [{ n: { $exists: false } }, {}, true],
  [named({ $regex: 'an', $options: 'i' }), { firstName: 'Bo', lastName: 'Andrews' }, true],
  [named({ $regex: 'an' }), { firstName: 'Andy' }, false],
  [named(containsText('(lead')), { firstName: 'Ann (Lead)' }, true],
  [named(containsText('a.n')), { firstName: 'Ann' }, false],
  [named(containsText('tomas')), { firstName: 'TOMÁS' }, true],
  [named(containsText('Tomás')), { firstName: 'Tomas' }, true],
  [{ $and: [{ a: 1 }, { b: 2 }] }, { a: 1, b: 3 }, false],
])('%o of %o: %s', (query, record, matches) => {
  // Going through filter matters, because it also passes the index and the list to the test, as a
  // real caller would.
  expect([record].filter(matchesQuery(query))).toHaveLength(matches ? 1 : 0);
});

it.each([
  { n: { $between: [1, 2] } },
  { n: { $eq: 1 } },
  { n: { $gt: 1, plain: 2 } },
  { n: { $or: [{ a: 1 }] } },
  { n: { $in: [{ $gt: 1 }] } },
  { n: { $regex: '(' } },
  { $or: [] },
  { $where: 'true' },
])('refuses %o before any record is asked', (query) => {
  // No record is given, so the error has to come from building the test and not from running it.
  expect(() => matchesQuery(query)).toThrow();
});

// Extra spaces produce empty words, which match any text. That is why a search for a single space
// finds even an empty text.
it.each([
  ["O'Neil", 'Mae O’Neil', true],
  ['o’neil', "Mae O'Neil", true],
  ['Okonkwo  Mae ', 'Mae Ada Okonkwo', true],
  ['Mae Okonkwo', 'Mae  Okonkwo', true],
  ['Mae Voss', 'Mae Okonkwo', false],
  [' ', '', true],
])('a search for "%s" in "%s": %s', (typed, text, isFound) => {
  expect(textFinder(typed)(text)).toBe(isFound);
});
