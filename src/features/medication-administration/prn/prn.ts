import { AmountContext, toTotalString } from '../../../core/doses/amounts';
import { isLogDependencyDose } from '../../../core/doses/dose';
import { DoseInForce, doseInForce } from '../../../core/doses/dose-in-force';
import type { LogDependencyDose } from '../../../core/schemas/dose.schema';
import type {
  FacilityUser,
  Medication,
  MedicationInventoryItem,
  Prn,
  PrnAmount,
  Resident,
} from '../../../data/entities/records';
import { keyBy, viewOf } from '../../../store/shared/selector-helpers';

interface People {
  resident?: Resident;
  giver?: FacilityUser;
  responder?: FacilityUser;
}
interface Inventory {
  all: readonly MedicationInventoryItem[];
  available: readonly MedicationInventoryItem[];
}

/** One dose that was given as needed, with all that a screen says about it. */
export interface PrnGraph extends Prn, People {
  medication?: Medication;
  amounts: readonly PrnAmount[];
  /** The current one first. */
  availableInventoryItems: readonly MedicationInventoryItem[];
  /** Where this dose came from. */
  inventoryUsedForAmount: readonly MedicationInventoryItem[];
  /** What the dose depends on, and the log that was recorded for it. */
  logDependency?: LogDependencyDose;
  log?: object;
  /** What is prescribed, or what its log made of that. */
  inForce: DoseInForce;
  /** "10 mg": what was taken. Empty where no amount was recorded. */
  given: string;
  /** In what its amounts are measured. */
  context: AmountContext;
}

const nothing: Inventory = { all: [], available: [] };
const none: readonly never[] = [];

/** As for a scheduled dose, but the prescription itself says how much. */
export const prnGraph = viewOf(
  (
    prn: Prn,
    medication?: Medication,
    resident?: Resident,
    giver?: FacilityUser,
    responder?: FacilityUser,
    amounts: readonly PrnAmount[] = none,
    inventory: Inventory = nothing,
    log?: object,
  ): PrnGraph => {
    const byId = keyBy(inventory.all, ({ id }) => id);
    const context: AmountContext = {
      medication: medication ?? {},
      doseMeasurementId: medication?.doseMeasurementId,
      inventoryItemsById: byId,
    };
    return {
      ...prn,
      medication,
      resident,
      giver,
      responder,
      amounts,
      availableInventoryItems: inventory.available,
      inventoryUsedForAmount: amounts.flatMap(
        ({ medicationInventoryItemId }) => byId[medicationInventoryItemId ?? ''] ?? [],
      ),
      logDependency: isLogDependencyDose(medication?.dose) ? medication.dose : undefined,
      log,
      inForce: doseInForce(medication, medication, log),
      given: toTotalString(amounts, context),
      context,
    };
  },
);
