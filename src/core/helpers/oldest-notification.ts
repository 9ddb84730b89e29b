const DAYS = 90;

/** Clients load no notifications from before this time: after years, they would slow down each start. */
export const oldestNotification = (now: number) => new Date(now - DAYS * 864e5).toISOString();
