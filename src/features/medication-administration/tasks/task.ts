import { DoseInForce, doseInForce } from '../../../core/doses/dose-in-force';
import { AmountContext, toQuantifiableDoseString, toQuantityString, toTotalString } from '../../../core/doses/amounts';
import { isLogDependencyDose } from '../../../core/doses/dose';
import { isHeldAt } from '../../../core/doses/pauses';
import { lookupValue } from '../../../core/lookups/lookups';
import type { LogDependencyDose } from '../../../core/schemas/dose.schema';
import type {
  Medication,
  MedicationInventoryItem,
  MedicationSchedule,
  MedicationTask,
  MedicationTaskAmount,
} from '../../../data/entities/records';
import type { MarsOfTask } from '../../../store/medication-administration/medication-tasks';
import { keyBy, viewOf } from '../../../store/shared/selector-helpers';

interface Inventory {
  all: readonly MedicationInventoryItem[];
  available: readonly MedicationInventoryItem[];
}

/** A scheduled dose with everything that screens show about it. */
export interface MedicationTaskGraph extends MedicationTask {
  medication?: Medication;
  mars: MarsOfTask;
  amounts: readonly MedicationTaskAmount[];
  /** The current one first. */
  availableInventoryItems: readonly MedicationInventoryItem[];
  /** The packages that a prepared or given dose was taken from. */
  inventoryUsedForAmount: readonly MedicationInventoryItem[];
  /** The rule for the dose, and the log that was recorded for it. */
  logDependency?: LogDependencyDose;
  log?: object;
  /** The start of the current version of the prescription. */
  prescribedFrom?: string;
  inForce: DoseInForce;
  /** What has changed in the prescription since this dose was prepared, and what to do. It can't be given any more. */
  news?: string;
  /** "10 mg" and "2 x 5 mg": the amount taken, or else the prescribed one. */
  doseString: string;
  quantityString: string;
  /** Units of its amounts. */
  context: AmountContext;
}

const nothing = { all: [], available: [] };

export const taskGraph = viewOf(
  (
    task: MedicationTask,
    medication?: Medication,
    schedule?: MedicationSchedule,
    mars: MarsOfTask = {},
    amounts: readonly MedicationTaskAmount[] = [],
    inventory: Inventory = nothing,
    log?: object,
    news?: string,
  ): MedicationTaskGraph => {
    const isHeld = !!medication && isHeldAt(medication, task.scheduledFor);
    const then = medication && { ...medication, statusId: isHeld ? ('hold' as const) : ('active' as const) };
    const inForce = doseInForce(schedule, then, log);
    const byId = keyBy(inventory.all, ({ id }) => id);
    const context: AmountContext = {
      medication: medication ?? {},
      doseMeasurementId: schedule?.doseMeasurementId,
      inventoryItemsById: byId,
    };
    const strength = inventory.available[0]?.strength || medication?.strength;
    const taken = toTotalString(amounts, context);
    const isCounted = lookupValue('medicationForms', medication?.formId, 'amountTypeId') === 'qty';
    const quantity = taken
      ? amounts.map((amount) => toQuantityString(amount, context)).join(', ')
      : inForce.status === 'hold'
        ? ''
        : toQuantifiableDoseString(inForce.dose, strength, context);
    return {
      ...task,
      medication,
      mars,
      amounts,
      availableInventoryItems: inventory.available,
      inventoryUsedForAmount: amounts.flatMap(
        ({ medicationInventoryItemId }) => byId[medicationInventoryItemId!] ?? [],
      ),
      logDependency: isLogDependencyDose(schedule?.dose) ? schedule.dose : undefined,
      log,
      prescribedFrom: schedule?.dtstart,
      inForce,
      news,
      doseString: taken || inForce.text,
      quantityString: isCounted && quantity !== (taken || inForce.text) ? quantity : '',
      context,
    };
  },
);
