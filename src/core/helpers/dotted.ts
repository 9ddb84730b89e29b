/** "#4 · Rx 718204 · 50 mcg": a line may end behind a dot, but neither before one nor within a piece. */
export const dotted = (pieces: readonly (string | null | undefined | false)[]) =>
  pieces.flatMap((piece) => (piece ? piece.replaceAll(' ', '\u00a0') : [])).join('\u00a0· ');
