import { linkedSignal } from '@angular/core';
import type { MedicationTaskGraph } from '../tasks/task';

type Seen = ReadonlyMap<string, ReadonlySet<string>>;

/** A new version of a prescription plans its doses anew: only the medication and the time stay the same. */
const keyOf = ({ medicationBatchId, scheduledFor }: MedicationTaskGraph) => `${medicationBatchId} ${scheduledFor}`;
/** A log or the end of a hold also changes what is shown, but nobody has a dose in hand by then. */
const isReady = ({ currentState, inForce, isHeld, logDependency }: MedicationTaskGraph) =>
  currentState === 'created' && inForce.status === 'give' && !isHeld && !logDependency;

/**
 * What a dose was when an open list first showed it, if that has changed since. Whoever has taken it out of its package
 * by then must not give the earlier dose and record the new one.
 */
export function dosesAsOpened(doses: () => readonly MedicationTaskGraph[], list: () => string) {
  const seen = linkedSignal<{ ready: readonly MedicationTaskGraph[]; list: string }, Seen>({
    source: () => ({ ready: doses().filter(isReady), list: list() }),
    computation: ({ ready, list }, before) => {
      const known: Seen = before?.source.list === list ? before.value : new Map();
      const added = ready.filter((dose) => !known.has(keyOf(dose)));
      if (!added.length) return known;
      const next = new Map(known);
      for (const dose of added) next.set(keyOf(dose), new Set([...(next.get(keyOf(dose)) ?? []), dose.doseString]));
      return next;
    },
  });
  return (dose: MedicationTaskGraph) => {
    const before = seen().get(keyOf(dose));
    return before && isReady(dose) && !before.has(dose.doseString) ? [...before].join(' and ') : undefined;
  };
}
