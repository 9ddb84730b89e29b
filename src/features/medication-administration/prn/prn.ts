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

/** An as-needed dose with everything that screens show about it. */
export interface PrnGraph extends Prn, People {
  medication?: Medication;
  amounts: readonly PrnAmount[];
  /** The current one first. */
  availableInventoryItems: readonly MedicationInventoryItem[];
  /** Also those that are empty now. */
  allInventoryItems: readonly MedicationInventoryItem[];
  /** The packages that this dose was taken from. */
  inventoryUsedForAmount: readonly MedicationInventoryItem[];
  /** The rule for the dose, and the log that was recorded for it. */
  logDependency?: LogDependencyDose;
  log?: object;
  /** The dose as prescribed, or as determined by its log. */
  inForce: DoseInForce;
  /** "10 mg": the amount given. Empty if none was recorded. */
  given: string;
  /** Units of its amounts. */
  context: AmountContext;
}

const nothing: Inventory = { all: [], available: [] };
const none: readonly never[] = [];

/** The same as for a scheduled dose, but the dose comes from the medication itself. */
export const prnGraph = viewOf(
  (
    prn: Prn,
    {
      medication,
      resident,
      giver,
      responder,
      amounts = none,
      inventory = nothing,
      log,
    }: {
      medication?: Medication;
      resident?: Resident;
      giver?: FacilityUser;
      responder?: FacilityUser;
      amounts?: readonly PrnAmount[];
      inventory?: Inventory;
      log?: object;
    },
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
      allInventoryItems: inventory.all,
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
