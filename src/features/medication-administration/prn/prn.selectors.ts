import { createSelector } from '@ngrx/store';
import { isEndedAt } from '../../../core/doses/pauses';
import { asNeededAt } from '../../../core/doses/versions-in-force';
import { wasHere } from '../../../core/helpers/has-left';
import { sortByEach } from '../../../core/helpers/sorting';
import type { Medication, Prn } from '../../../data/entities/records';
import { entitySelectors } from '../../../data/entities/slice';
import { selectGroups } from '../../../store/shared/indexes';
import { MedicationInventoryItemsSelectors } from '../../../store/medications/inventory';
import { PrnLogsSelectors } from '../../../store/logs/log-selectors';
import { MedicationsSelectors } from '../../../store/medications/medications';
import { PrescriptionsSelectors } from '../../../store/medications/prescriptions';
import { PrnAmountsSelectors, PrnsSelectors } from '../../../store/medication-administration/prns';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { selectMinute } from '../../../store/shared/minute';
import { keyBy } from '../../../store/shared/selector-helpers';
import { prnGraph } from './prn';

/**
 * Joins a dose with its related records. For a dose that isn't saved yet, the log is passed separately, because nothing
 * links them.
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
      prnGraph(prn, {
        medication: medications[prn.medicationId],
        resident: residents[prn.residentId],
        giver: staff[prn.givenBy],
        responder: staff[prn.responseBy ?? ''],
        amounts: amounts[prn.id],
        inventory: inventory[prn.medicationBatchId],
        log,
      }),
);
const selectPrnVMs = createSelector(PrnsSelectors.selectAll, selectJoin, (all, join) => all.map((prn) => join(prn)));

/** Doses that were given as needed, oldest first. */
export const PrnVMSelectors = {
  selectJoin,
  selectPrnVMs,
  selectPrnVMsById: createSelector(selectPrnVMs, (all) => keyBy(all, ({ id }) => id)),
  /** The doses of a prescription, whatever its version, newest first. */
  selectEarlierDoses: (medicationBatchId: string) =>
    createSelector(PrnsSelectors.selectPreviousPrns(medicationBatchId), selectJoin, (earlier, join) =>
      earlier.map((prn) => join(prn)),
    ),
};

const selectOfResidents = selectGroups(MedicationsSelectors.selectAll, 'residentId');

const DAY = 86_400_000;
/** How long a dose can be recorded after its medication has ended, or its resident has left. */
export const WEEK = 7 * DAY;

/** Whether a medication can be given as needed now. A version may be replaced later, and stays available until then. */
const selectIsInForce = createSelector(
  PrescriptionsSelectors.selectByBatchId,
  (prescriptions) =>
    ({ id, batchId, isPrn, statusId }: Medication) => {
      const { version, isInForce } = prescriptions[batchId] ?? {};
      return isPrn && statusId === 'active' && !!isInForce && version?.id === id;
    },
);

export const PrnMedicationSelectors = {
  /** Residents who have an as-needed medication. */
  selectResidentsWithPrns: createSelector(
    MedicationsSelectors.selectAll,
    ResidentsSelectors.selectActiveEntities,
    selectIsInForce,
    (medications, residents, isInForce) =>
      [...new Set(medications.filter(isInForce).flatMap(({ residentId }) => residents[residentId] ?? []))].sort(
        sortByEach('firstName', 'lastName'),
      ),
  ),
  /**
   * What could be given as needed at a time, for all residents: a dose that is recorded late follows the version of its time.
   * Without a time, it is a day ago: somebody may look for what was stopped or has become a daily medication since, or for a
   * resident who has left. What is on hold may have been given by mistake.
   */
  selectGivenBefore: createSelector(
    PrescriptionsSelectors.selectVersions,
    PrescriptionsSelectors.selectByBatchId,
    ResidentsSelectors.selectEntities,
    selectMinute,
    (versions, prescriptions, residents, minute) => (givenAt: string | undefined) =>
      Object.entries(versions).flatMap(([batchId, all = []]) => {
        // until the newest version has loaded, nobody knows which one applied
        const version = prescriptions[batchId] && asNeededAt(all, givenAt ?? minute - DAY);
        const resident = residents[version?.residentId ?? ''];
        if (!version || !resident || !wasHere(resident, givenAt ?? minute - DAY)) return [];
        return isEndedAt(version, minute - (givenAt ? WEEK : DAY)) ? [] : version;
      }),
  ),
  /** As-needed medications whose newest version is missing, or is not taken as needed: it may be planned for later. */
  selectUncertain: createSelector(MedicationsSelectors.selectAll, (all) => {
    const certain = new Set(all.filter(({ active, isPrn }) => active && isPrn).map(({ batchId }) => batchId));
    const uncertain = all.filter(({ isPrn, batchId }) => isPrn && !certain.has(batchId));
    return [...new Set(uncertain.map(({ batchId }) => batchId))].sort();
  }),
  /**
   * The as-needed medications of a resident. When a dose is corrected, pass its medication to include it even if it was
   * replaced, put on hold or discontinued.
   */
  selectResidentPrnMedications: createSelector(
    selectOfResidents,
    selectIsInForce,
    (byResident, isInForce) => (residentId: string | null, medicationId?: string) =>
      (byResident[residentId ?? ''] ?? []).filter((one) =>
        medicationId ? one.isPrn || one.id === medicationId : isInForce(one),
      ),
  ),
};
