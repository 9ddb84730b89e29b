/** Texts that were copied from a PDF can have "fi" as one letter, which the typeface of our papers lacks. */
export const withoutLigatures = (text: string) =>
  text.replace(/[\ufb00-\ufb06]/g, (letter) => letter.normalize('NFKC'));
