import { DoseInForce, doseInForce } from '../../../core/doses/dose-in-force';
import {
  AmountContext,
  isToldByStrength,
  pieceDoseAsDrug,
  toQuantifiableDoseString,
  toQuantityString,
  toTotalString,
} from '../../../core/doses/amounts';
import { satisfyDose } from '../../../core/doses/checks';
import { isPreparedBefore } from '../../../core/doses/corrections';
import { isLogDependencyDose } from '../../../core/doses/dose';
import { packagedStrength } from '../../../core/doses/package-strength';
import { isHeldAt } from '../../../core/doses/pauses';
import { isReadable } from '../../../core/time/occurrences';
import type { LogDependencyDose } from '../../../core/schemas/dose.schema';
import type {
  Medication,
  MedicationInventoryItem,
  MedicationSchedule,
  MedicationTask,
  MedicationTaskAmount,
} from '../../../data/entities/records';
import type { MarsOfTask } from '../../../store/medication-administration/medication-tasks';
import type { PrescriptionVersion } from '../../../store/medications/prescriptions';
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
  /** Also those that are empty now: a dose that is recorded late may have come from them. */
  allInventoryItems: readonly MedicationInventoryItem[];
  /** The packages that a prepared or given dose was taken from. */
  inventoryUsedForAmount: readonly MedicationInventoryItem[];
  /** The rule for the dose, and the log that was recorded for it. */
  logDependency?: LogDependencyDose;
  log?: object;
  /** The start of the current version of the prescription. */
  prescribedFrom?: string;
  /** When its prescribed dose was last corrected. */
  correctedAt?: string | null;
  inForce: DoseInForce;
  /** Its dose or its package has changed since it was prepared. */
  isOutdated: boolean;
  /** Its medication is on hold when the dose is due. */
  isHeld: boolean;
  /** All versions of its prescription that have loaded. Another one may be in force now. */
  versions: readonly PrescriptionVersion[];
  /** "10 mg" and "2 x 5 mg", or "5 mg" and "0.25 mL of 20 mg/mL": the amount taken, or else the prescribed one. */
  doseString: string;
  quantityString: string;
  /** Units of its amounts. */
  context: AmountContext;
}

const nothing = { all: [], available: [] };
const none: readonly PrescriptionVersion[] = [];

export const taskGraph = viewOf(
  (
    task: MedicationTask,
    {
      medication,
      schedule,
      mars = {},
      amounts = [],
      inventory = nothing,
      log,
      versions = none,
    }: {
      medication?: Medication;
      schedule?: MedicationSchedule;
      mars?: MarsOfTask;
      amounts?: readonly MedicationTaskAmount[];
      inventory?: Inventory;
      log?: object;
      versions?: readonly PrescriptionVersion[];
    },
  ): MedicationTaskGraph => {
    const isHeld = !!medication && isHeldAt(medication, task.scheduledFor);
    const inForce = doseInForce(schedule, medication && { ...medication, statusId: 'active' }, log);
    const byId = keyBy(inventory.all, ({ id }) => id);
    const context: AmountContext = {
      medication: medication ?? {},
      doseMeasurementId: schedule?.doseMeasurementId,
      inventoryItemsById: byId,
    };
    const strength = packagedStrength(inventory.available[0], medication);
    const text = isHeld ? 'HOLD' : pieceDoseAsDrug(inForce.dose, strength, context) || inForce.text;
    const taken = toTotalString(amounts, context);
    const told = isToldByStrength(context) ? amounts : [];
    const quantity = taken
      ? told.map((amount) => toQuantityString(amount, context)).join(', ')
      : isHeld || inForce.status === 'hold'
        ? ''
        : toQuantifiableDoseString(inForce.dose, strength, context);
    return {
      ...task,
      medication,
      mars,
      amounts,
      availableInventoryItems: inventory.available,
      allInventoryItems: inventory.all,
      inventoryUsedForAmount: amounts.flatMap(
        ({ medicationInventoryItemId }) => byId[medicationInventoryItemId!] ?? [],
      ),
      logDependency: isLogDependencyDose(schedule?.dose) ? schedule.dose : undefined,
      log,
      prescribedFrom: schedule && (isReadable(schedule) ? schedule.dtstart : task.createdAt),
      correctedAt: schedule?.correctedAt,
      inForce,
      isOutdated:
        isPreparedBefore(amounts, schedule, byId) ||
        // with a note, it differed on purpose
        (amounts.length > 0 && !task.amountNotes && !!inForce.dose && !!satisfyDose(amounts, inForce.dose, context)),
      isHeld,
      versions,
      doseString: taken || text,
      quantityString: quantity !== (taken || text) ? quantity : '',
      context,
    };
  },
);
