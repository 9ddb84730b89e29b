/*
 * Orders a copy of the tasks by brand name, then generic name, then version, lowest first.
 */
import type { MedicationTaskGraph } from '../tasks/task';

/** Ignores upper and lower case. Medications without a name come last. */
const sortable = (name: string | null | undefined) => name?.toLowerCase() || '\uffff';

export const sortTasks = (tasks: readonly MedicationTaskGraph[]) =>
  tasks.toSorted(({ medication: a }, { medication: b }) => {
    const [one, other] = [a, b].map((medication) => [
      sortable(medication?.brandName),
      sortable(medication?.genericName),
    ]) as [string[], string[]];
    // The first name that differs decides. With -1 both names match, so the version breaks the
    // tie, and a missing one counts as 0.
    const at = one.findIndex((name, index) => name !== other[index]);
    if (at >= 0) return one[at]! < other[at]! ? -1 : 1;
    return (a?.version ?? 0) - (b?.version ?? 0);
  });
