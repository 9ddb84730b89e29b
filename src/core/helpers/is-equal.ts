const kindOf = (value: unknown) => Object.prototype.toString.call(value);

/**
 * Compares lists and records by content, and dates by their instant. An `undefined` field counts as missing, because it
 * isn't sent to the server.
 */
export function isEqual(a: any, b: any): boolean {
  if (a === b || Object.is(a, b)) return true;
  if (typeof a !== 'object' || !a || !b || kindOf(a) !== kindOf(b)) return false;
  if (Array.isArray(a)) return a.length === b.length && a.every((item, index) => isEqual(item, b[index]));
  const hasFields = kindOf(a) === '[object Object]' && a.valueOf() === a;
  return hasFields ? Object.keys({ ...a, ...b }).every((key) => isEqual(a[key], b[key])) : a.valueOf() === b.valueOf();
}
