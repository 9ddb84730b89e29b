/*
 * Builds the list for a narcotic count: one entry per resident, with the medications of that
 * resident and the packages of each. Stocked items that have to be counted are joined with
 * medications without a package, and rows that lack a medication or resident are dropped. Sorting
 * comes before grouping, so that packages and medications enter their groups in order; residents
 * are sorted at the end.
 */
import { sortByEach } from '../../../core/helpers/sorting';
import { Medication, Resident } from '../../../data/entities/records';
import { InventoryItemVM } from '../../../store/medications/inventory-views';
import { groupBy } from '../../../store/shared/selector-helpers';
import { isCounted } from '../../medications/public/count-steps';

export interface ResidentNarcotics {
  resident: Resident;
  medications: readonly { medication: Medication; inventoryItems: readonly InventoryItemVM[] }[];
}
interface Narcotic {
  medication: Medication;
  resident: Resident;
  /** None, if nobody has entered a package. */
  item?: InventoryItemVM;
}
const isKnown = (one: { [Key in keyof Narcotic]?: Narcotic[Key] | undefined }): one is Narcotic =>
  !!one.medication && !!one.resident;

const byName = sortByEach('brandName', 'genericName');
const byPerson = sortByEach('firstName', 'lastName');

/** The packages to count, sorted by resident and medication, for all versions of a prescription. */
export function narcoticsOf(
  items: readonly InventoryItemVM[],
  unstocked: readonly { medication: Medication; resident: Resident | undefined }[] = [],
): ResidentNarcotics[] {
  // `filter` makes a new array, so the sort by item number leaves the caller's `items` as they
  // were.
  const counted = items
    .filter(isCounted)
    .sort((a, b) => a.itemNumber - b.itemNumber)
    .map((item) => ({ medication: item.medication, resident: item.resident, item }));
  // The sort is stable: packages whose medications have the same names keep their order by item
  // number.
  const all = [...counted, ...unstocked].filter(isKnown).sort((a, b) => byName(a.medication, b.medication));
  // The first row speaks for its group. A row without an item adds no package, so its medication
  // appears with an empty list.
  return Object.values(groupBy(all, ({ resident }) => resident.id))
    .map((ofResident = []) => ({
      resident: ofResident[0]!.resident,
      medications: Object.values(groupBy(ofResident, ({ medication }) => medication.batchId)).map((ofBatch = []) => ({
        medication: ofBatch[0]!.medication,
        inventoryItems: ofBatch.flatMap(({ item }) => item ?? []),
      })),
    }))
    .sort((a, b) => byPerson(a.resident, b.resident));
}
