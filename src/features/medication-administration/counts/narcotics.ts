import { sortByEach } from '../../../core/helpers/sorting';
import { Medication, Resident } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import { groupBy } from '../../../store/shared/selector-helpers';
import { isCounted } from '../../medications/public/count-steps';

export interface ResidentNarcotics {
  resident: Resident;
  medications: readonly { medication: Medication; inventoryItems: readonly InventoryItemVM[] }[];
}
interface Owned extends InventoryItemVM {
  medication: Medication;
  resident: Resident;
}

const isOwned = (item: InventoryItemVM): item is Owned => !!item.medication && !!item.resident;

const byName = sortByEach('brandName', 'genericName');
const byPerson = sortByEach('firstName', 'lastName');

/** The packages to count, sorted by resident and medication, for all versions of a prescription. */
export function narcoticsOf(items: readonly InventoryItemVM[]): ResidentNarcotics[] {
  const counted = items
    .filter(isCounted)
    .filter(isOwned)
    .sort((a, b) => byName(a.medication, b.medication) || a.itemNumber - b.itemNumber);
  return Object.values(groupBy(counted, ({ resident }) => resident.id))
    .map((ofResident = []) => ({
      resident: ofResident[0]!.resident,
      medications: Object.values(groupBy(ofResident, ({ medication }) => medication.batchId)).map((ofBatch = []) => ({
        medication: ofBatch[0]!.medication,
        inventoryItems: ofBatch,
      })),
    }))
    .sort((a, b) => byPerson(a.resident, b.resident));
}
