export type ConsoleMethod = Exclude<keyof Console, 'Console' | 'memory'>;
type Write = (...args: unknown[]) => void;

/** The console's own methods, kept by the shim that stands in their place. */
export const savedConsole = new Map<string, Write>();

/** Writes to the real console: through `console` a record would come back into the logger. */
export const getSavedConsole = (name: string): Write =>
  savedConsole.get(name) ?? (console as unknown as Record<string, Write>)[name]!;
