/** The server's time when it was last told, and the reading of this device's steady clock at that moment. */
let told: { time: number; at: number } | undefined;
/** How far this device's clock was ahead of its steady one. */
let lead = 0;
/** Less than this is the way of a response. */
const TOLERANCE = 20_000;

const steady = () => performance.now();
const currentLead = () => Date.now() - steady();

/**
 * The time, even on a device whose clock is hours off or corrects itself: the server says it at each sign-in, and from
 * then on elapsed time is measured. Use this or a `DateTime`, never `Date.now()`, for whatever is shown or compared with
 * records.
 */
export const now = () => (told ? Math.round(told.time + steady() - told.at) : Date.now());
/** The same as records have it: `2026-03-02T16:05:00.000Z` */
export const nowText = () => new Date(now()).toISOString();

const watchers = new Set<() => void>();
/** Runs when the server has told the time. Returns how to end that. */
export function onTimeTold(watcher: () => void) {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}

/** Without a time from the server, the device's own clock counts. */
export function followServer(serverTime: string | undefined) {
  const time = Date.parse(serverTime ?? '');
  const isOff = Math.abs(time - now()) > TOLERANCE;
  told = serverTime ? { time: isOff ? time : now(), at: steady() } : undefined;
  lead = currentLead();
  watchers.forEach((watcher) => watcher());
}

/**
 * Whether the server should be asked for the time again. The steady clock stands still while some devices sleep. The
 * device's own clock goes on, but may also have been set: only the server knows which of them is right.
 */
export const isUnsure = () => !!told && Math.abs(currentLead() - lead) > TOLERANCE;
/** Ends that when nobody is signed in: the server says the time with the next sign-in, and not before. */
export const waitForSignIn = () => void (lead = currentLead());

/** Fields show minutes, so the seconds of a limit are ignored. */
const minute = (iso: string) => Math.floor(Date.parse(iso) / 60_000);

const FIRST_YEAR = 1900;

/**
 * What is wrong with the year of a date: "27" is the year 27, after which everything has happened. Takes whatever begins
 * with a year, as records have it. Date fields and the server refuse such dates.
 */
export function yearError(date: string) {
  const year = parseInt(date, 10);
  if (year < 1000) return 'Enter the year with four digits';
  return year < FIRST_YEAR ? `Enter a year from ${FIRST_YEAR} on` : undefined;
}

/** What is wrong with a moment outside its limits, for the user who chose it. */
export function momentError(value: string, earliest?: string | null, latest?: string | null) {
  if (earliest && minute(value) < minute(earliest)) return 'Earlier than minimum datetime';
  if (!latest || minute(value) <= minute(latest)) return undefined;
  const isNow = Math.abs(minute(latest) - minute(nowText())) <= 1;
  return isNow ? "Date and time can't be in the future" : 'Later than maximum datetime';
}
