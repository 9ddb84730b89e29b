/*
 * Checks that `boundedSize` limits the longer side to 2048, rounds down (682.67 becomes 682) and
 * never enlarges.
 */
import { boundedSize } from './picture';

it.each([
  [4000, 3000, 2048, 1536],
  [1000, 3000, 682, 2048],
  [8000, 1000, 2048, 256],
  [3000, 3000, 2048, 2048],
  [1200, 900, 1200, 900],
])('sends %i × %i as %i × %i', (width, height, ...sent) => {
  expect(Object.values(boundedSize(width, height))).toEqual(sent);
});
