/** Longer texts, such as names, can also break between their words. */
const SHORT = 20;

/** Joins texts with dots: "#4 · Rx 718204 · 50 mcg". A line breaks after a dot if possible. */
export const dotted = (pieces: readonly (string | null | undefined | false)[]) =>
  pieces
    .flatMap((piece) => (piece ? (piece.length > SHORT ? piece : piece.replaceAll(' ', '\u00a0')) : []))
    .join('\u00a0· ');
