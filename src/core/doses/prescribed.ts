import { isEndedAt, type Pauses } from './pauses';
import { firstDoseOf, type InForce, schedulesOf, type Version, versionsInForce } from './versions-in-force';

/** What a prescription says at a moment, and what is planned after it. */
export interface Prescribed<V> {
  /** The version in force. If there is none, the next one that is planned, or else the last one that was: `isInForce` tells. */
  version: V;
  /** Whether the resident takes it, also while it is on hold. */
  isInForce: boolean;
  /** What begins later, the earliest first. A medication that hasn't begun is planned itself. */
  planned: readonly InForce<V>[];
}

/** Whether no dose will be due any more: the medication was discontinued, or its last schedule has ended. */
export const isFinished = ({ isInForce, planned }: Pick<Prescribed<unknown>, 'isInForce' | 'planned'>) =>
  !isInForce && !planned.length;

const none: readonly never[] = [];

/** The first version applies from its first dose on, and each one until the next. */
const periodsOf = <V extends Version>(versions: readonly V[]) =>
  versionsInForce(versions)
    .map((one) => (one.from === -Infinity ? { ...one, from: firstDoseOf(one.version) ?? one.from } : one))
    .filter(({ from, until }) => from < until);

/** Whether all schedules of a version have ended. */
function isOver(version: Version, at: number) {
  const schedules = schedulesOf(version);
  return schedules.length > 0 && schedules.every(({ until }) => !!until && Date.parse(until) < at);
}

/**
 * What applies of a prescription at a moment. It needs all versions with their schedules, because the newest may be planned
 * for later. `undefined` without any.
 */
export function prescribedAt<V extends Version & Pauses>(
  versions: readonly V[],
  moment: string | number,
): Prescribed<V> | undefined {
  const at = +new Date(moment);
  const periods = periodsOf(versions);
  // what ended before it began was never taken
  const taken = periods.filter(({ from, version }) => !isEndedAt(version, from));
  const hasBegun = ({ from }: InForce<V>) => from <= at;
  const current = (taken.findLast(hasBegun) ?? periods.findLast(hasBegun))?.version;
  const isInForce = !!current && !isEndedAt(current, at) && !isOver(current, at);
  const planned = taken.filter((one) => !hasBegun(one));
  const version = isInForce ? current : (planned[0]?.version ?? current ?? periods[0]?.version);
  return version && { version, isInForce, planned: planned.length ? planned : none };
}
