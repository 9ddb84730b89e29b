type Write = (...args: unknown[]) => void;

/** The original console methods, which the shim replaced. */
export const savedConsole = new Map<string, Write>();

/** Writes to the original console. `console` itself would send the record back into the logger. */
export const getSavedConsole = (name: string): Write =>
  savedConsole.get(name) ?? (console as unknown as Record<string, Write>)[name]!;
