/*
 * Runs the sorting on lists of names written as text, joined by "|", and compares the whole
 * resulting order, so the drugs behind the first are checked too.
 */
import { moveBestDrugMatchFirst } from './drugs.service';

describe('the drug that was most likely meant', () => {
  it.each([
    ['the shortest that begins with it', 'XA', 'B xa|Xa long|Xa', 'Xa|B xa|Xa long'],
    ['punctuation before it does not count', 'xa', 'Xa longer|(Xa) b', '(Xa) b|Xa longer'],
    ['else one that contains it', 'xa', 'Aaa|Long xa|B xa', 'B xa|Aaa|Long xa'],
    ['else the shortest', 'zz', 'Abc|Ab|Cd', 'Ab|Abc|Cd'],
    ['digits leave the order of the server', '500', 'Something|500 b|500', 'Something|500 b|500'],
    ['none', 'xa', '', ''],
  ])('comes first: %s', (_, search, found, expected) => {
    // Splitting '' gives one empty name, which is dropped here, so the last case passes in no
    // groups at all.
    const groups = found.split('|').flatMap((displayName) => (displayName ? { displayName, strengths: [] } : []));
    expect(
      moveBestDrugMatchFirst(groups, search)
        .map(({ displayName }) => displayName)
        .join('|'),
    ).toBe(expected);
  });
});
