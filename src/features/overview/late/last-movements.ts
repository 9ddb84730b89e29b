import type { BmLog } from '../../../data/entities/records';

/** The last real bowel movement of each resident, if it was before `limit`. The longest ago comes first. */
export function lastMovements(logs: readonly BmLog[], limit: string) {
  const last = new Map<string, BmLog>();
  for (const log of logs) {
    if (log.bmSizeId === 'no') continue;
    const known = last.get(log.residentId);
    if (!known || known.recordAt < log.recordAt) last.set(log.residentId, log);
  }
  return [...last.values()]
    .filter(({ recordAt }) => recordAt < limit)
    .sort((a, b) => a.recordAt.localeCompare(b.recordAt));
}
