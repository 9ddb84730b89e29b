/** Joins texts with dots: "#4 · Rx 718204 · 50 mcg". A line can only break after a dot. */
export const dotted = (pieces: readonly (string | null | undefined | false)[]) =>
  pieces.flatMap((piece) => (piece ? piece.replaceAll(' ', '\u00a0') : [])).join('\u00a0· ');
