/*
 * Tries named patterns against tables of texts. A row holds a pattern's name, the texts it has to
 * match and the texts it must refuse.
 */
import { REGEX_PATTERNS } from './patterns';

/**
 * The pattern asks for a 4 at the start of the third group, so turning `-4a` into `-1a` spoils
 * just that digit. Replacing `\w` leaves the hyphens, which gives the accepted id of zeros.
 */
const uuid = '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e01';

// Many wrong texts miss by one step: `aB34567` has 7 of 8 characters, and 64 times `b` exceeds a
// host label's 1 + 61 + 1 = 63.
it.each<[keyof typeof REGEX_PATTERNS, string[], string[]]>([
  ['UUID4', [uuid, uuid.toUpperCase(), uuid.replace(/\w/g, '0')], [uuid.replace('-4a', '-1a'), `${uuid}0`, ` ${uuid}`]],
  ['PASSWORD', ['Verimo-demo-1', 'aB345678'], ['abcdefg1', 'ABCDEFG1', 'Abcdefgh', 'aB34567', 'aB34 5678']],
  [
    'EMAIL',
    ['ann.o`neil+meds@mail.example.org', 'a@b.co'],
    ['ann@example', 'ann@-a.org', 'ann@a-.org', 'ann lee@a.org', '@a.org', `a@${'b'.repeat(64)}.org`],
  ],
  ['PHONE_NUMBER', ['4155550123', '415-555-0123', '+1.415.555.0123'], ['415 555 0123', '(415)5550123', '14155550123']],
  ['SCHEDULE_TIME', ['07:05', '7:05', '23:59'], ['24:00', '7:5', '07:05:00']],
  [
    'MEDICATION_STRENGTH',
    ['5', '0.5', '.5', '5.', '5/325', '5-10', '1-2-3', '1:1000', '2.5/5-10'],
    ['', '/5', '5/', '5 mg', '5mg', '.', '1:2:3', '1-2-3-4'],
  ],
  [
    'WEB_URL',
    ['https://example.org', 'files.example.org:3030/a%20b/c.pdf?token=a.b-c&x=1#page-2', '127.0.0.1:4200', 'localhost'],
    ['ftp://example.org', 'https://exa mple.org', '-a.org', 'https://', 'javascript:alert(1)'],
  ],
  ['DATA_URL', ['data:image/png;base64,iVBORw0KGgo=='], ['data:image/png,iVBOR', 'image/png;base64,iVBOR']],
  [
    'ISO_TIMESTAMP',
    ['2024-01-05T08:00:00.000Z', '2024-01-05T08:00:00-08:00', '2024-01-05T08:00:00'],
    ['2024-01-05', '2024-13-05T08:00:00Z', '2024-01-05T25:00:00Z', '2024-01-05T08:00:00x5'],
  ],
  ['ISO_DATE', ['2024-01-05', '2024-01-05T08:00:00Z'], ['2024-01-32', '1/5/2024', '2024-01-05Z']],
])('%s', (name, right, wrong) => {
  // schemas compile them in Unicode mode
  for (const pattern of [REGEX_PATTERNS[name], new RegExp(REGEX_PATTERNS[name], 'u')]) {
    for (const text of right) expect(text).toMatch(pattern);
    // `toMatch` searches anywhere in a text, so only the pattern's own `^` refuses the id after a
    // space.
    for (const text of wrong) expect(text).not.toMatch(pattern);
  }
});
