interface BowelMovementLog {
  residentId: string;
  recordAt: string;
  bmSizeId: string;
}

/**
 * The last bowel movement of each resident, if it was before `limit`. The longest ago comes first. New residents may have
 * none so far: they wait since their first log, which says so.
 */
export function lastMovements<Log extends BowelMovementLog>(logs: readonly Log[], limit: string): Log[] {
  const last = new Map<string, Log>();
  const isNone = ({ bmSizeId }: Log) => bmSizeId === 'no';
  for (const log of logs) {
    const known = last.get(log.residentId);
    const counts =
      !known ||
      (isNone(log) ? isNone(known) && log.recordAt < known.recordAt : isNone(known) || log.recordAt > known.recordAt);
    if (counts) last.set(log.residentId, log);
  }
  return [...last.values()]
    .filter(({ recordAt }) => recordAt < limit)
    .sort((a, b) => a.recordAt.localeCompare(b.recordAt));
}
