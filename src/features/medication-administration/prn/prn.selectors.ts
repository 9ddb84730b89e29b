import { createSelector } from '@ngrx/store';
import { sortByFields } from '../../../core/helpers/sorting';
import type { Prn } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { selectGroups } from '../../../store/medications/indexes';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { PrnLogsSelectors } from '../../../store/logs/log-selectors';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PrnAmountsSelectors, PrnsSelectors } from '../../../store/medication-administration/prns';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { keyBy } from '../../../store/shared/selector-helpers';
import { prnGraph } from './prn';

/**
 * Joins a dose with what belongs to it: also one that is still being written down. Its log is then told beside it, as
 * nothing links the two yet.
 */
const selectJoin = createSelector(
  MedicationsSelectors.selectEntities,
  ResidentsSelectors.selectEntities,
  entitySelectors('facilityUsers').selectEntities,
  PrnAmountsSelectors.selectAmountsByPrn,
  MedicationInventoryItemsSelectors.selectAvailableAndAllInventory,
  PrnLogsSelectors.selectPrnLogs,
  (medications, residents, staff, amounts, inventory, logs) =>
    (prn: Prn, log: object | undefined = logs[prn.id]) =>
      prnGraph(
        prn,
        medications[prn.medicationId],
        residents[prn.residentId],
        staff[prn.givenBy],
        staff[prn.responseBy ?? ''],
        amounts[prn.id],
        inventory[prn.medicationBatchId],
        log,
      ),
);
const selectPrnVMs = createSelector(PrnsSelectors.selectAll, selectJoin, (all, join) => all.map((prn) => join(prn)));

/** Doses that were given as needed, oldest first. */
export const PrnVMSelectors = {
  selectJoin,
  selectPrnVMs,
  selectPrnVMsById: createSelector(selectPrnVMs, (all) => keyBy(all, ({ id }) => id)),
  /** What was given of any version of a prescription, newest first. Nothing while nobody can tell. */
  selectEarlierDoses: (medicationBatchId: string) =>
    createSelector(PrnsSelectors.selectPreviousPrns(medicationBatchId), selectJoin, (earlier, join) =>
      earlier?.map((prn) => join(prn)),
    ),
};

const selectOfResidents = selectGroups(MedicationsSelectors.selectAll, 'residentId');
const byFirstName = sortByFields('firstName');
const byLastName = sortByFields('lastName');

export const PrnMedicationSelectors = {
  /** Who lives here and has something that may be given when needed. */
  selectResidentsWithPrns: createSelector(
    MedicationsSelectors.selectActivePrnMedications,
    ResidentsSelectors.selectActiveEntities,
    (medications, residents) =>
      [...new Set(medications.flatMap(({ residentId }) => residents[residentId] ?? []))].sort(
        (a, b) => byFirstName(a, b) || byLastName(a, b),
      ),
  ),
  /**
   * Tells what a resident may be given when needed. For a dose that is being corrected, told by its medication, also
   * what has been replaced, held or discontinued since.
   */
  selectResidentPrnMedications: createSelector(
    selectOfResidents,
    (byResident) => (residentId: string | null, medicationId?: string) =>
      (byResident[residentId ?? ''] ?? []).filter(({ id, isPrn, active, statusId }) =>
        medicationId ? isPrn || id === medicationId : isPrn && active && statusId === 'active',
      ),
  ),
};
