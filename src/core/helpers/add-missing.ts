/** Adds functions that an older browser lacks to a built-in object. Those that it has stay. */
export function addMissing(owner: object, functions: Record<string, unknown>) {
  for (const [name, value] of Object.entries(functions))
    if (!(name in owner)) Object.defineProperty(owner, name, { value, writable: true, configurable: true });
}
