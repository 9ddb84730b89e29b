import { sortByFields } from '../../../core/helpers/sorting';
import { Medication, Resident } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import { groupBy } from '../../../store/shared/selector-helpers';

export interface ResidentNarcotics {
  resident: Resident;
  medications: readonly { medication: Medication; inventoryItems: readonly InventoryItemVM[] }[];
}
interface Owned extends InventoryItemVM {
  medication: Medication;
  resident: Resident;
}

const isCounted = (item: InventoryItemVM): item is Owned =>
  !!item.medication?.isNarcotic && !!item.resident && item.amountTypeId === 'qty' && !item.emptyOn;

type Order<T> = (a: T, b: T) => number;
/** Sorts by the first comparison that differs. */
const inOrder =
  <T>(...orders: Order<T>[]): Order<T> =>
  (a, b) =>
    orders.reduce((decided, order) => decided || order(a, b), 0);

const [brand, generic, first, last] = (['brandName', 'genericName', 'firstName', 'lastName'] as const).map((field) =>
  sortByFields(field),
);
const byMedication = inOrder<Owned>(
  (a, b) => brand!(a.medication, b.medication),
  (a, b) => generic!(a.medication, b.medication),
  sortByFields('itemNumber'),
);
const byPerson = inOrder<ResidentNarcotics>(
  (a, b) => first!(a.resident, b.resident),
  (a, b) => last!(a.resident, b.resident),
);

/** The packages to count, sorted by resident and medication, for all versions of a prescription. */
export const narcoticsOf = (items: readonly InventoryItemVM[]): ResidentNarcotics[] =>
  Object.values(groupBy(items.filter(isCounted).sort(byMedication), ({ resident }) => resident.id))
    .map((ofResident = []) => ({
      resident: ofResident[0]!.resident,
      medications: Object.values(groupBy(ofResident, ({ medication }) => medication.batchId)).map((ofBatch = []) => ({
        medication: ofBatch[0]!.medication,
        inventoryItems: ofBatch,
      })),
    }))
    .sort(byPerson);
