const INCH = 72;

/** Letter paper with its margins and its footer, in points. */
export const PAPER = {
  width: 8.5 * INCH,
  side: 0.25 * INCH,
  bottom: 0.375 * INCH,
  footer: { fontSize: 6, logo: { width: 0.45 * INCH, height: 0.15 * INCH } },
};
