import { createSelector } from '@ngrx/store';
import { medicationName, medicationStrength } from '../../core/doses/texts';
import { isValidUsPhoneNumber } from '../../core/helpers/phone-number';
import { Medication, MedicationOrderItem, Pharmacy, PhoneDetails, Resident } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { PharmaciesSelectors, PharmacyPhonesSelectors } from '../contacts/pharmacies';
import { selectGroups } from '../shared/indexes';
import { PrescriptionsSelectors } from '../medications/prescriptions';
import { ResidentsSelectors } from '../residents/residents';
import { fullName } from '../../core/helpers/person-names';
import { groupBy, keyBy } from '../shared/selector-helpers';
import {
  LeftOut,
  MedicationOrderItemsSelectors,
  MedicationOrdersQueueSelectors,
  NOT_NEEDED,
  OrderQueue,
} from './orders';

export interface MedicationToOrderVM extends Medication {
  pharmacy?: Pharmacy;
  isQueued: boolean;
  /** A version of each strength that can be ordered: today's first, then those that are planned. */
  strengths: readonly Medication[];
  versionToOrder: Medication;
  /** Why it can't be ordered. */
  preventOrderMessage?: string;
  lastOrderFailed: boolean;
}
export interface ResidentToOrderVM extends Resident {
  room: string;
  /** Whether some orderable medications are not in the queue, and whether all of them are. */
  anyToOrder: boolean;
  allQueued: boolean;
  medications: readonly MedicationToOrderVM[];
}

/** Why orders can't be sent to a pharmacy. */
export function obstacleOf(pharmacy: Pharmacy | undefined, phones: readonly PhoneDetails[] = []) {
  if (!pharmacy) return 'No pharmacy assigned';
  const hasFax = phones.some(({ type, number }) => type === 'fax' && isValidUsPhoneNumber(number));
  if (pharmacy.orderingMethod === 'fax' && !hasFax) return 'No fax number';
  return pharmacy.orderingMethod === 'email' && !pharmacy.email ? 'No email address' : undefined;
}

/** Sorts by first name. */
export const byFullName = (a: Resident, b: Resident) => fullName(a).localeCompare(fullName(b));
export const byMedicationName = (a: Medication, b: Medication) =>
  medicationName(a, '').localeCompare(medicationName(b, ''));

const selectNeeded = createSelector(PrescriptionsSelectors.selectAll, (all) =>
  all.filter(({ version: { needsOrdering, statusId } }) => needsOrdering && statusId !== 'dc'),
);
/**
 * Flagged by a colleague since the list was loaded: for somebody who wasn't on it, or without the schedules that say what
 * the resident takes until a planned change begins.
 */
export const selectIncomplete = createSelector(selectNeeded, ResidentsSelectors.selectEntities, (needed, residents) =>
  needed.flatMap(({ version, planned }) => {
    const hasSchedules = [version, ...planned.map((one) => one.version)].every(
      ({ isPrn, schedules }) => isPrn || schedules.length,
    );
    return residents[version.residentId] && hasSchedules ? [] : version;
  }),
);
const oneOfEachStrength = (versions: readonly Medication[]) => {
  const texts = versions.map(medicationStrength);
  return versions.filter((_, index) => texts.indexOf(texts[index]!) === index);
};
/** By batch, because orders of earlier versions also count. The newest one decides. */
const selectLastItems = createSelector(
  selectGroups(MedicationOrderItemsSelectors.selectAll, 'medicationBatchId'),
  (groups) => (batchId: string) => groups[batchId]?.at(-1) as MedicationOrderItem | undefined,
);

const selectToOrder = createSelector(
  selectNeeded,
  PharmaciesSelectors.selectEntities,
  PharmacyPhonesSelectors.selectAllGroupedByPharmacyId,
  selectLastItems,
  MedicationOrdersQueueSelectors.selectMedicationOrdersQueue,
  (needed, pharmacies, phones, lastItemOf, queue) => {
    const queuedByBatch = keyBy(queue, ({ batchId }) => batchId);
    const sorted = needed.toSorted((a, b) => byMedicationName(a.version, b.version));
    return sorted.map(({ version: medication, planned }): MedicationToOrderVM => {
      const queued = queuedByBatch[medication.batchId];
      const strengths = oneOfEachStrength([medication, ...planned.map(({ version }) => version)]);
      const pharmacy = pharmacies[medication.pharmacyId ?? ''];
      return {
        ...medication,
        pharmacy,
        isQueued: !!queued,
        strengths,
        versionToOrder: strengths.find(({ id }) => id === queued?.versionId) ?? medication,
        // of a pharmacy that the user may not view, only the server knows whether orders can be sent to it
        preventOrderMessage:
          medication.pharmacyId && !pharmacy ? undefined : obstacleOf(pharmacy, phones[pharmacy?.id ?? '']),
        lastOrderFailed: lastItemOf(medication.batchId)?.status === 'failed',
      };
    });
  },
);

/** Active residents with medications that need ordering. */
export const selectMedicationsToOrderByResident = createSelector(
  selectToOrder,
  ResidentsSelectors.selectActive,
  entitySelectors('rooms').selectEntities,
  (toOrder, residents, rooms) => {
    const byResident = groupBy(toOrder, ({ residentId }) => residentId);
    return residents.toSorted(byFullName).flatMap((resident): ResidentToOrderVM | [] => {
      const medications = byResident[resident.id];
      if (!medications) return [];
      const orderable = medications.filter(({ preventOrderMessage }) => !preventOrderMessage);
      const anyToOrder = orderable.some(({ isQueued }) => !isQueued);
      const room = rooms[resident.roomId ?? '']?.identifier ?? 'unassigned';
      return { ...resident, room, medications, anyToOrder, allQueued: !!orderable.length && !anyToOrder };
    });
  },
);

/** The queued prescriptions as they are now. Colleagues may have ordered, changed or stopped some of them. */
export const selectQueue = createSelector(
  MedicationOrdersQueueSelectors.selectMedicationOrdersQueue,
  selectMedicationsToOrderByResident,
  (queue, residents): OrderQueue => {
    const needed = keyBy(
      residents.flatMap(({ medications }) => medications),
      ({ batchId }) => batchId,
    );
    const toOrder: Medication[] = [];
    const leftOut: LeftOut[] = [];
    for (const queued of queue) {
      const medication = needed[queued.batchId];
      if (!medication) leftOut.push({ medication: queued, reason: NOT_NEEDED });
      else if (medication.preventOrderMessage)
        leftOut.push({ medication, reason: medication.preventOrderMessage, isKept: true });
      else toOrder.push(medication.versionToOrder);
    }
    return { toOrder, leftOut };
  },
);
