import { DateTime } from 'luxon';

interface Package {
  emptyOn: string | null;
}

/** Whether a package was empty by then. Who marks it as empty may only know the day, and can have taken a dose during it. */
export function wasEmpty({ emptyOn }: Package, moment: string, zone: string) {
  if (!emptyOn) return false;
  const emptied = DateTime.fromISO(emptyOn, { zone });
  const isDay = +emptied === +emptied.startOf('day');
  return +(isDay ? emptied.endOf('day') : emptied) <= Date.parse(moment);
}

/** The packages from which a dose can have been taken at an earlier time. */
export const packagesAt = <Item extends Package>(items: readonly Item[], moment: string, zone: string) =>
  items.filter((item) => !wasEmpty(item, moment, zone));
