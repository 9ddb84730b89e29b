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
