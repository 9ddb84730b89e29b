/** A yes or no from an address or a route: "TRUE" is true, "yes" is no answer at all. */
export function parseBoolean(value: unknown): boolean | undefined {
  if (typeof value !== 'string') return !!value;
  const text = value.toLowerCase();
  return text === 'true' || (text === 'false' ? false : undefined);
}
