import { type Giving, type Pauses, stopOf } from './pauses';
import { replacementOf, type Replacement } from './replaced';
import type { Version } from './versions-in-force';

/** Why a dose can't be given, and what is due instead if its prescription has changed. */
export interface Obstacle<S = Version['schedules'][number]> extends Replacement<S> {
  reason: 'hold' | 'ended' | 'changed';
}

/**
 * What prevents preparing or giving a dose of a prescription's version, its `own`. `undefined` if it is still due as it was
 * planned. The cards, "Give All" and the server all ask here.
 */
export function obstacleOf<V extends Version>(
  scheduledFor: string,
  own: Version & Pauses,
  versions: readonly V[],
  zone: string,
  giving: Giving,
): Obstacle<V['schedules'][number]> | undefined {
  const reason = stopOf(own, scheduledFor, giving);
  if (reason) return { reason };
  const replacement = replacementOf(scheduledFor, own, versions, zone);
  return replacement && { reason: 'changed', ...replacement };
}
