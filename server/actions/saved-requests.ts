import type { Area } from '../records/areas.ts';

export default {
  everyDay: (call) => call.removeAll('savedRequests', { createdAt: { $lt: call.now().minus({ days: 7 }).toISO() } }),
} satisfies Area;
