/** A copy that lacks some fields. */
export const without = <T extends object, Name extends keyof T>(record: T, ...names: Name[]) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name as Name))) as Omit<T, Name>;
