/*
 * Checks that only a higher major or minor version counts as new, with parts compared as numbers.
 */
import { isNewMinor } from './release-notes';

it.each([
  ['2.5.0', '2.4.7', true],
  ['2.10.0', '2.9.0', true],
  ['3.0.0-beta.1', '2.9.0', true],
  ['2.5.3', '2.5.0', false],
  ['2.9.0', '3.0.0', false],
])('%s after %s brings something new: %s', (version, before, isNew) => expect(isNewMinor(version, before)).toBe(isNew));
