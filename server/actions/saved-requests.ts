/*
 * Clears out saved requests that are more than seven days old, reckoned from the call's own clock.
 */
import { everywhere } from '../records/access.ts';
import type { Area } from '../records/areas.ts';

export default {
  everyDay(call) {
    const limit = call.now().minus({ days: 7 }).toISO()!;
    call.as(everywhere).removeAll('savedRequests', { createdAt: { $lt: limit } }); // those of visitors, too
  },
} satisfies Area;
