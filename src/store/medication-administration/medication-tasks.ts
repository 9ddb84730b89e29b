/*
 * Provides the selectors for doses, their amounts, their omissions and their administration
 * entries. The main result is an index from each dose to its newest entry for each state, joined
 * with the user who performed it and with the omission and its amounts. The joins tolerate missing
 * records, so entries can be shown before everything they refer to has arrived.
 */
import { createSelector } from '@ngrx/store';
import type { FacilityUser, MedicationMar, OmittedAmount, OmittedMedication } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { viewOf } from '../shared/selector-helpers';
import { Index, indexedBy, selectGroups } from '../shared/indexes';

const taskAmounts = entitySelectors('medicationTaskAmounts');
const omittedAmounts = entitySelectors('omittedAmounts');
const mars = entitySelectors('medicationMars');

export const MedicationTasksSelectors = entitySelectors('medicationTasks');
export const OmittedMedicationsSelectors = entitySelectors('omittedMedications');

/**
 * The same amounts are grouped twice, by dose and by the inventory item they are taken from.
 */
export const MedicationTaskAmountsSelectors = {
  ...taskAmounts,
  selectAllByTaskId: selectGroups(taskAmounts.selectAll, 'medicationTaskId'),
  selectAllByInventoryId: selectGroups(taskAmounts.selectAll, 'medicationInventoryItemId'),
};
export const OmittedAmountsSelectors = {
  ...omittedAmounts,
  selectAllByOmittedId: selectGroups(omittedAmounts.selectAll, 'omittedMedicationId'),
};

export interface MarVM extends MedicationMar {
  /**
   * Undefined as long as the user is not in the store.
   */
  facilityUser?: FacilityUser;
  /** Without an omission, only an empty list of amounts. */
  omittedMedication: Partial<OmittedMedication> & { amounts: readonly OmittedAmount[] };
}
/** The entries of a dose by state: who prepared, gave and omitted it. */
export type MarsOfTask = { [State in MedicationMar['state']]?: MarVM };

/**
 * One object for all entries without an omission, so it must not be changed in place.
 */
const nothingOmitted = { amounts: [] };
/**
 * The omission decides: while it is not in the store, any amounts are left out too. Once it is
 * there without amounts, the list is empty.
 */
const marVM = viewOf(
  (
    mar: MedicationMar,
    {
      facilityUser,
      omitted,
      amounts,
    }: {
      facilityUser?: FacilityUser;
      omitted?: OmittedMedication;
      amounts?: readonly OmittedAmount[];
    },
  ) =>
    ({
      ...mar,
      facilityUser,
      omittedMedication: omitted ? { ...omitted, amounts: amounts ?? [] } : nothingOmitted,
    }) as MarVM,
);

/** If a dose was given, undone and given again, the newest entry counts, in whatever order they arrived. */
const marsOfTask = indexedBy(
  'medicationTaskId',
  (
    all: readonly MedicationMar[],
    users: Index<FacilityUser>,
    omissions: Index<OmittedMedication>,
    amounts: Index<readonly OmittedAmount[]>,
  ) => {
    const newest: MarsOfTask = {};
    for (const mar of all) {
      const { createdAt } = newest[mar.state] ?? {};
      // Compares the times as texts, which works as long as they share one format. With an entry
      // of 08:05 kept, one of 08:00 is skipped. Equal times are not skipped, so the later one in
      // the list wins.
      if (createdAt && createdAt > mar.createdAt) continue;
      const omissionId = mar.omittedMedicationId ?? '';
      newest[mar.state] = marVM(mar, {
        facilityUser: users[mar.performedBy],
        omitted: omissions[omissionId],
        amounts: amounts[omissionId],
      });
    }
    return newest;
  },
);
/**
 * The order of the inputs has to match the parameters of marsOfTask: entries, users, omissions,
 * amounts.
 */
export const MedicationMarsSelectors = {
  ...mars,
  selectMarsByTaskId: createSelector(
    mars.selectAll,
    entitySelectors('facilityUsers').selectEntities,
    OmittedMedicationsSelectors.selectEntities,
    OmittedAmountsSelectors.selectAllByOmittedId,
    marsOfTask,
  ),
};
