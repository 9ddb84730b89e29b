/** Doses in lists of other features: their states, and the records that belong to them. */
export { VrmDoseState } from '../mar/tasks/dose-state';
export type { MedicationTaskGraph } from '../tasks/task';
export { completeDoses } from '../tasks/complete-doses';
export { MedicationTaskVMSelectors } from '../tasks/task.selectors';
