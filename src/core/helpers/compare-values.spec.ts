/*
 * Checks the comparisons that rules use, with numbers, texts and missing readings, and the list of
 * operators.
 */
import { COMPARISON_OPERATORS, compareValues, getComparisonOperators } from './compare-values';

// Ordering converts numeric texts, so '9' is below '10', though not alphabetically. Equality
// doesn't convert them: 5 and '5' differ.
it.each<[unknown, string, unknown, boolean]>([
  [5, '≥', 5, true],
  [5, '>', 5, false],
  [9, '<=', 10, true],
  [9, '<', '10', true],
  ['9', '<', '10', true],
  ['a', '<', 'b', true],
  [5, '=', '5', false],
  [5, '≠', '5', true],
  [true, '==', 'true', true],
  [false, '!=', 'false', false],
  // A missing measurement is neither low nor high.
  [null, '<', 60, false],
  [undefined, '>=', 0, false],
  ['', '<=', 60, false],
  ['high', '>', 60, false],
])('%o %s %o: %s', (a, operator, b, expected) => expect(compareValues(a, operator, b)).toBe(expected));

it('knows ten spellings of six operators', () => {
  expect(COMPARISON_OPERATORS.join(' ')).toBe('< <= ≤ = == != ≠ >= ≥ >');
  // The result follows the operators' own order, not that of the arguments.
  expect(getComparisonOperators('>', '<').map(({ name }) => name)).toEqual(['Less Than', 'Greater Than']);
  expect(() => compareValues(1, '~', 1)).toThrow("The operator '~' is not a valid operator");
});
