/*
 * Joins medication orders with the records that they refer to, for the pages that show orders. The
 * list selector adds the pharmacy, its fax number and the creator to each order, and the map by id
 * is derived from that list, so a details page shows the same joined order. The details selectors
 * take the order id from the route and regroup the items of that order under their residents. A
 * related record that isn't in the store leaves a field undefined or drops the row, but doesn't
 * throw.
 */
import { createSelector } from '@ngrx/store';
import {
  FacilityUser,
  Medication,
  MedicationOrder,
  MedicationOrderItem,
  Pharmacy,
  Resident,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { PharmaciesSelectors, PharmacyPhonesSelectors } from '../contacts/pharmacies';
import { MedicationsSelectors } from '../medications/medications';
import { ResidentsSelectors } from '../residents/residents';
import { selectParam } from '../shared/route-selectors';
import { groupBy, keyBy, viewOf } from '../shared/selector-helpers';
import { MedicationOrderItemsSelectors, MedicationOrdersSelectors } from './orders';
import { byFullName, byMedicationName } from './to-order';

const vmOf = viewOf(
  (
    order: MedicationOrder,
    {
      pharmacy,
      faxNumber,
      creator,
    }: { pharmacy: Pharmacy | undefined; faxNumber: string | undefined; creator?: FacilityUser },
  ) => ({
    ...order,
    pharmacy,
    faxNumber,
    creator,
  }),
);
export type MedicationOrderVM = ReturnType<typeof vmOf>;

const selectMedicationOrderVMs = createSelector(
  MedicationOrdersSelectors.selectAll,
  PharmaciesSelectors.selectEntities,
  PharmacyPhonesSelectors.selectAllGroupedByPharmacyId,
  entitySelectors('facilityUsers').selectEntities,
  (orders, pharmacies, phones, people) =>
    orders.map((order) => {
      // The first phone of type `fax` wins. The number isn't validated here, and a pharmacy
      // without phones in the store gives `undefined`.
      const fax = phones[order.pharmacyId]?.find(({ type }) => type === 'fax');
      return vmOf(order, {
        pharmacy: pharmacies[order.pharmacyId],
        faxNumber: fax?.number,
        creator: people[order.createdBy ?? ''],
      });
    }),
);
const selectMedicationOrderVMsById = createSelector(selectMedicationOrderVMs, (all) => keyBy(all, ({ id }) => id));
/** Orders with their pharmacy and who placed them. */
export const MedicationOrderVMSelectors = { selectMedicationOrderVMs, selectMedicationOrderVMsById };

/** A medication with its item in an order. */
export type OrderedMedicationVM = Medication & { medicationOrderItem: MedicationOrderItem };
export interface PendingOrderResidentVM extends Resident {
  room: string;
  medications: readonly OrderedMedicationVM[];
}

const selectOrderId = selectParam('medicationOrderId');
/** The order in the URL. */
export const MedicationOrderDetailsSelectors = {
  selectOrderVM: createSelector(selectMedicationOrderVMsById, selectOrderId, (byId, id) => byId[id ?? '']),
  /** Its items, by resident. What was ordered for somebody who has left still arrives. */
  selectPendingOrdersByResidentVM: createSelector(
    selectOrderId,
    MedicationOrderItemsSelectors.selectAll,
    MedicationsSelectors.selectEntities,
    ResidentsSelectors.selectAll,
    entitySelectors('rooms').selectEntities,
    (id, items, medications, residents, rooms) => {
      // `flatMap` joins and filters in one pass: an empty array adds nothing to the result.
      const ordered = items.flatMap((medicationOrderItem): OrderedMedicationVM | [] => {
        // This is `false` for an item of another order and `undefined` if the medication isn't in
        // the store. Both drop the item below.
        const medication =
          medicationOrderItem.medicationOrderId === id && medications[medicationOrderItem.medicationId];
        return medication ? { ...medication, medicationOrderItem } : [];
      });
      const byResident = groupBy(ordered, ({ medicationOrderItem }) => medicationOrderItem.residentId);
      // Walking through the residents, not the groups, gives the order by name. `toSorted` copies,
      // because the array belongs to another selector's memoized result. Items of a resident who
      // isn't in the store don't appear.
      return residents.toSorted(byFullName).flatMap((resident): PendingOrderResidentVM | [] => {
        const own = byResident[resident.id];
        const room = rooms[resident.roomId ?? '']?.identifier ?? 'unassigned';
        // Residents without an item in this order have no group, so they get no row.
        return own ? { ...resident, room, medications: own.toSorted(byMedicationName) } : [];
      });
    },
  ),
};
