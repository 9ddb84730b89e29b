/*
 * Checks how `merged` joins two edits of a list whose rows have no ids. Each case gives it the
 * user's list, the common earlier one and the one stored now, and compares both results: `value`,
 * where the user wins a conflict, and `theirs`, where the other author does.
 */
import { fields, rows, text } from './fields';
import type { KeyedField } from './fields';
import { merged } from './merge';

const person = { name: text('Name'), phone: text('Phone'), city: text('City') };
const [contacts] = fields<{ contacts: object[] }>({ contacts: rows('Contact', person as object) }) as [KeyedField];
const row = (name: string, phone = '', city = '') => ({ name, phone, city });
const [ann, bob, cy] = [row('Ann', '1', 'Rome'), row('Bob', '2', 'Oslo'), row('Cy', '3', 'Bern')];
const blank = row('');
/**
 * Two of three answers stay equal, a likeness of 2/3, so `successors` still takes `moved`,
 * `called` and `called5` for `bob`.
 */
const moved = { ...bob, city: 'Kyiv' };
const called = { ...bob, phone: '4' };
const called5 = { ...bob, phone: '5' };

it.each([
  // what happened, earlier, mine, others', shown, with what others wrote in the same place
  ['both have added a row', [ann], [ann, bob], [ann, cy], [ann, bob, cy]],
  ['both have filled in the empty row of a new list', [blank], [bob], [cy], [bob, cy]],
  ['both have added the same row', [ann], [ann, bob], [ann, bob], [ann, bob]],
  ['one has changed a row, the other one has added one before it', [bob], [moved], [cy, bob], [moved, cy]],
  ['both have changed a row', [ann, bob], [ann, moved], [ann, called], [ann, { ...moved, phone: '4' }]],
  ['one has removed the row that the other one has changed', [ann, bob], [ann], [ann, moved], [ann, moved]],
  ['the same the other way round', [ann, bob], [ann, moved], [ann], [ann, moved]],
  ['one has removed a row, the other one another', [ann, bob, cy], [bob, cy], [ann, bob], [bob]],
  ['both have changed the same answer', [bob], [called], [called5], [called], [called5]],
])('%s: nothing is lost from a list', (_, earlier, mine, now, value, theirs = value) => {
  // `theirs` defaults to `value`; only the last case, phone 4 against 5, has a real conflict.
  expect(merged(contacts, [mine, earlier, now], true)).toEqual({ value, theirs });
});
