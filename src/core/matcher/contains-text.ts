/** Maps a letter to itself and all its accented forms. */
const accented: Record<string, string> = {};
for (let code = 0xc0; code < 0x250; code++) {
  const letter = String.fromCharCode(code);
  const plain = letter.normalize('NFD')[0]!;
  if (plain !== letter) accented[plain] = (accented[plain] ?? plain) + letter;
}

/** Keyboards of phones write another one than those of desktops. */
const APOSTROPHES = "['’‘ʼ`´]";

/**
 * A query condition for search boxes. The search text is not a pattern: a "(" is a parenthesis. Accents are optional:
 * "tomas" finds Tomás. All apostrophes are alike.
 */
export const containsText = (typed: string) => ({
  $regex: typed
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    .replace(/[a-z]/gi, (letter) => `[${accented[letter] ?? letter}]`)
    .replace(new RegExp(APOSTROPHES, 'g'), APOSTROPHES),
  $options: 'i',
});

/**
 * The same as a test function, for texts that are already loaded. It finds the words in any order: "Okonkwo Mae" and
 * "mae okon" find Mae Ada Okonkwo.
 */
export function textFinder(typed: string) {
  const words = typed.split(/\s+/).map((word) => {
    const { $regex, $options } = containsText(word);
    return new RegExp($regex, $options);
  });
  return (text: string) => {
    const normal = text.normalize();
    return words.every((word) => word.test(normal));
  };
}
