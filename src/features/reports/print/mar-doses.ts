import type {
  MedicationMar,
  MedicationTask,
  MedicationTaskAmount,
  OmittedAmount,
  OmittedMedication,
} from '../../../data/entities/records';

interface Mar extends MedicationMar {
  omittedMedication: (OmittedMedication & { amounts: readonly OmittedAmount[] }) | null;
}
/** A dose with all that was recorded about it. */
export interface Task extends MedicationTask {
  mars: readonly Mar[];
  amounts: readonly MedicationTaskAmount[];
}

/** The step that led to each state. */
export const LAST_STEP: Partial<Record<string, MedicationMar['state']>> = {
  ...{ pop: 'pop', pass: 'pass' },
  ...{ omit: 'omit', popOmitted: 'omit', passOmitted: 'omit' },
};
/** The entry of that step. */
export const lastMar = ({ currentState, mars }: Task) =>
  mars
    .filter(({ state }) => state === LAST_STEP[currentState])
    .toSorted((a, b) => a.performedAt.localeCompare(b.performedAt))
    .at(-1);
