/** Parses a flag from a URL or a route: "TRUE" is true. `undefined` for any other word, such as "yes". */
export function parseBoolean(value: unknown): boolean | undefined {
  if (typeof value !== 'string') return !!value;
  const text = value.toLowerCase();
  return text === 'true' || (text === 'false' ? false : undefined);
}
