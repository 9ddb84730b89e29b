/*
 * Maps each step of a dose to the store actions that perform and undo it, the state it leads to
 * and the texts shown for it. Callers look up a `StepId` in `STEPS`, take the action for one dose
 * or for many, and fill its changes with the amounts from `recordOf`. States are named differently
 * from steps: 'prep' leads to 'pop' and 'give' to 'pass'.
 */
import type { Action } from '@ngrx/store';
import type { RequestParams } from '../../../data/requests/requests';
import {
  MedicationTaskStateChange,
  ResidentMedicationTasksPageActions as pass,
} from '../../../store/medication-administration/medication-pass';
import type { IconName } from '../../../ui/components/icon-names';
import { Amounts, toAmount } from '../amounts/amounts';
import type { StepId } from './dose-steps';
import type { MedicationTaskGraph } from './task';

/** The amounts of a dose as the server expects them. */
export const recordOf = (
  { id, context }: Pick<MedicationTaskGraph, 'id' | 'context'>,
  { amounts, amountNotes }: Pick<Amounts, 'amounts' | 'amountNotes'>,
) => ({
  amounts: amounts.map((row) => ({ ...toAmount(row, { context }), medicationTaskId: id })),
  amountNotes,
});

type One = (event: { id: string; changes: MedicationTaskStateChange; params?: RequestParams }) => Action;
/**
 * There is no separate `id` here as in `One`: every change in the list carries its own.
 */
type Many = (event: { changes: readonly MedicationTaskStateChange[]; params?: RequestParams }) => Action;

/** A step or its undo. */
interface Direction {
  one: One;
  many: Many;
  /** Name of the event for the analytics service: "medication_given", "all_medications_given". */
  event: string;
}
/**
 * One entry of `STEPS`. That table is a `Record` over `StepId`, so a new step doesn't compile
 * until its entry is complete, undo included.
 */
interface Step {
  /** The new state of the dose. */
  state: 'pop' | 'pass' | 'omit';
  /**
   * Short name, which also serves as the title of the alert about changes by colleagues.
   */
  label: string;
  /** Title of the form with the details. */
  title: string;
  icon: IconName;
  does: Direction;
  undoes: Direction & {
    /**
     * Computes the changes that take a dose back. The result lacks the `id`, which has to be added
     * before it fits `one` or `many`.
     */
    back(task: MedicationTaskGraph): Omit<MedicationTaskStateChange, 'id'>;
    title: { one: string; many: string };
    /** "This given medication task" */
    adjective: string;
    /** Undoes all doses of a time. */
    label: string;
  };
}

/** The three steps of a dose with their undos, for one dose or many. */
export const STEPS: Readonly<Record<StepId, Step>> = {
  prep: {
    state: 'pop',
    label: 'Prep',
    title: 'Mark Prepared',
    icon: 'tray-full',
    does: { one: pass.prepMedication, many: pass.prepAllMedications, event: 'prepped' },
    undoes: {
      one: pass.undoPrepMedication,
      many: pass.undoPrepAllMedications,
      event: 'unprepped',
      // Also clears the amounts and their notes, which the undos of the other two steps don't
      // touch.
      back: () => ({ currentState: 'created', amounts: [], amountNotes: null }),
      title: { one: 'Undo prepped medication?', many: 'Undo all prepped medications?' },
      adjective: 'prepped',
      label: 'Undo All Prepped',
    },
  },
  give: {
    state: 'pass',
    label: 'Give',
    title: 'Mark Given',
    icon: 'check-circle',
    does: { one: pass.giveMedication, many: pass.giveAllMedications, event: 'given' },
    undoes: {
      one: pass.undoGiveMedication,
      many: pass.undoGiveAllMedications,
      event: 'ungiven',
      // A dose that depends on a log has no prep step in the menu, so it returns to 'created'.
      // Other doses return to 'pop', where they count as prepared.
      back: ({ logDependency }) => ({ currentState: logDependency ? 'created' : 'pop' }),
      title: { one: 'Undo given medications?', many: 'Undo all given medications?' },
      adjective: 'given',
      label: 'Undo All Given',
    },
  },
  omit: {
    state: 'omit',
    label: 'Omit',
    title: 'Mark Omitted',
    icon: 'minus-circle',
    does: { one: pass.omitMedication, many: pass.omitAllMedications, event: 'omitted' },
    undoes: {
      one: pass.undoOmitMedication,
      many: pass.undoOmitAllMedications,
      event: 'unomitted',
      // The state tells at which point the dose was omitted: 'popOmitted' goes back to 'pop' and
      // 'passOmitted' to 'pass'. Any other state, such as a plain 'omit', goes back to 'created'.
      back: ({ currentState }) => ({
        currentState: currentState === 'popOmitted' ? 'pop' : currentState === 'passOmitted' ? 'pass' : 'created',
      }),
      title: { one: 'Undo omitted medications?', many: 'Undo all omitted medications?' },
      adjective: 'omitted',
      label: 'Undo All Omitted',
    },
  },
};
