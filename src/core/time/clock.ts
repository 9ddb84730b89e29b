/** How far the server's clock is ahead of this device's. */
let ahead = 0;
/** Less than this is the way of a response. */
const TOLERANCE = 20_000;

/**
 * The time, even on a device whose clock is hours off: the server says it at each sign-in. Use this or a `DateTime`,
 * never `Date.now()`, for whatever is shown or compared with records.
 */
export const now = () => Date.now() + ahead;
/** The same as records have it: `2026-03-02T16:05:00.000Z` */
export const nowText = () => new Date(now()).toISOString();

export function followServer(serverTime: string | undefined) {
  const difference = serverTime ? Date.parse(serverTime) - Date.now() : 0;
  ahead = Math.abs(difference) > TOLERANCE ? difference : 0;
}

/** Fields show minutes, so the seconds of a limit are ignored. */
const minute = (iso: string) => Math.floor(Date.parse(iso) / 60_000);

/** What is wrong with a moment outside its limits, for the user who chose it. */
export function momentError(value: string, earliest?: string | null, latest?: string | null) {
  if (earliest && minute(value) < minute(earliest)) return 'Earlier than minimum datetime';
  if (!latest || minute(value) <= minute(latest)) return undefined;
  const isNow = Math.abs(minute(latest) - minute(nowText())) <= 1;
  return isNow ? "Date and time can't be in the future" : 'Later than maximum datetime';
}
