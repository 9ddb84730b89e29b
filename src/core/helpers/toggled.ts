/** Without `one` if it is among them, else with it: for what is open or chosen. */
export const toggled = <T>(all: ReadonlySet<T>, one: T): ReadonlySet<T> =>
  new Set(all.has(one) ? [...all].filter((other) => other !== one) : [...all, one]);
