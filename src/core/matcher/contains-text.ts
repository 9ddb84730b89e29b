/** Maps a letter to itself and all its accented forms. */
const accented: Record<string, string> = {};
for (let code = 0xc0; code < 0x250; code++) {
  const letter = String.fromCharCode(code);
  const plain = letter.normalize('NFD')[0]!;
  if (plain !== letter) accented[plain] = (accented[plain] ?? plain) + letter;
}

/**
 * A query condition for search boxes. The search text is not a pattern: a "(" is a parenthesis. Accents are optional:
 * "tomas" finds Tomás.
 */
export const containsText = (typed: string) => ({
  $regex: typed
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    .replace(/[a-z]/gi, (letter) => `[${accented[letter] ?? letter}]`),
  $options: 'i',
});

/** The same as a test function, for texts that are already loaded. */
export function textFinder(typed: string) {
  const { $regex, $options } = containsText(typed.trim());
  const pattern = new RegExp($regex, $options);
  return (text: string) => pattern.test(text.normalize());
}
