import { DateTime } from 'luxon';

interface Package {
  emptyOn: string | null;
}

/** From when on a package was empty. Who marks it as empty may only know the day, and can have taken a dose during it. */
export function emptySince({ emptyOn }: Package, zone: string) {
  if (!emptyOn) return Infinity;
  const emptied = DateTime.fromISO(emptyOn, { zone });
  const isDay = +emptied === +emptied.startOf('day');
  return +(isDay ? emptied.endOf('day') : emptied);
}

export const wasEmpty = (item: Package, moment: string, zone: string) => emptySince(item, zone) <= Date.parse(moment);

/** The packages from which a dose can have been taken at an earlier time. */
export const packagesAt = <Item extends Package>(items: readonly Item[], moment: string, zone: string) =>
  items.filter((item) => !wasEmpty(item, moment, zone));

/** How long before its time a dose is given at the earliest, mostly. */
const AHEAD = 3 * 3_600_000;

/** The packages from which a dose that was due can have been taken. Those that were empty by its time come last. */
export function packagesAround<Item extends Package>(items: readonly Item[], scheduledFor: string, zone: string) {
  const atTime = packagesAt(items, scheduledFor, zone);
  const before = packagesAt(items, new Date(Date.parse(scheduledFor) - AHEAD).toISOString(), zone);
  return [...new Set([...atTime, ...before])];
}
