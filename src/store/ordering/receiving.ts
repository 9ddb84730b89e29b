import { createSelector } from '@ngrx/store';
import { strengthToPackage } from '../../core/doses/package-strength';
import { stopOf } from '../../core/doses/pauses';
import type { Written } from '../../core/doses/reading';
import { deliveryOf, isFileOnly } from '../../core/helpers/deliveries';
import {
  MedicalProfessional,
  Medication,
  MedicationInventoryItem,
  PharmacyApiMessage,
  ProposedChange,
  Resident,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { PrescriptionsSelectors } from '../medications/prescriptions';
import { fullName } from '../../core/helpers/person-names';
import { selectMinute } from '../shared/minute';
import { groupBy, viewOf } from '../shared/selector-helpers';
import { PharmacyApiMessagesSelectors, ProposedChangesSelectors } from './pharmacy-messages';

/** The package that accepting a message adds to the inventory. The pharmacy also sends fields of the medication. */
export type ProposedItem = Partial<MedicationInventoryItem> &
  Partial<Pick<Medication, 'instructions' | 'formId' | 'rxcui' | 'ndc11'>> & { daysSupply?: string | null };
export type PersonInfo = Partial<Pick<Resident, 'id' | 'firstName' | 'lastName' | 'genderId' | 'birthDate'>> &
  Partial<Pick<Resident, 'roomId' | 'imageFileId' | 'statusId'>>;

export interface PharmacyApiMessageVM extends PharmacyApiMessage {
  /** The newest proposal for each type of record. */
  medicationInventoryItemChange?: ProposedChange;
  medicationChange?: ProposedChange;
  pharmacyChange?: ProposedChange;
  medicalProfessionalChange?: ProposedChange;
  residentChange?: ProposedChange;
  resident?: Resident;
  prescriber?: MedicalProfessional;
  /** Today's version of the linked prescription, if it is this resident's. */
  medication?: Medication;
  /** Whether that prescription is on hold or has ended. */
  stop?: 'hold' | 'ended';
  inventoryItem?: ProposedItem;
  /** The strength of the package if its pharmacy hasn't said it. `undefined` if it may be another one. */
  prescribedStrength?: Written;
  /** Another message reports the same package. */
  isRepeated: boolean;
  /** The person in the message, as far as known. */
  residentInfo: PersonInfo;
  /** The pharmacy's name for the medication, so that a wrong link is noticed. */
  medicationDescription: string;
  pharmacyRxStatus?: 'File Only';
  /** `undefined` for types that this app doesn't know. */
  messageType?: 'New Rx' | 'Refill';
}

const TYPES: Readonly<Partial<Record<string, PharmacyApiMessageVM['messageType']>>> = {
  newRx: 'New Rx',
  refill: 'Refill',
};

const newestOf = (changes: readonly ProposedChange[], type: string) =>
  changes
    .filter(({ recordType }) => recordType === type)
    .reduce<ProposedChange | undefined>((a, b) => (a && a.createdAt > b.createdAt ? a : b), undefined);

const vmOf = viewOf(
  (
    message: PharmacyApiMessage,
    {
      changes = [],
      resident,
      prescriber,
      linked,
      stop,
      prescribedStrength,
      added,
      isRepeated,
    }: {
      changes?: readonly ProposedChange[];
      resident: Resident | undefined;
      prescriber: MedicalProfessional | undefined;
      linked: Medication | undefined;
      stop: PharmacyApiMessageVM['stop'];
      prescribedStrength: Written;
      /** The package, once the message was accepted. */
      added: MedicationInventoryItem | undefined;
      isRepeated: boolean;
    },
  ): PharmacyApiMessageVM => {
    const itemChange = newestOf(changes, 'medicationInventoryItems');
    const residentChange = newestOf(changes, 'residents');
    const { medicalProfessionalId, payload } = message;
    const medication = linked?.residentId === message.residentId ? linked : undefined;
    return {
      ...message,
      medicationInventoryItemChange: itemChange,
      medicationChange: newestOf(changes, 'medications'),
      pharmacyChange: newestOf(changes, 'pharmacies'),
      medicalProfessionalChange: newestOf(changes, 'medicalProfessionals'),
      residentChange,
      resident,
      prescriber,
      medication,
      stop: medication && stop,
      prescribedStrength,
      inventoryItem: itemChange && {
        ...itemChange.changes,
        ...itemChange.modifiedChanges,
        ...added,
        medicalProfessionalId,
      },
      isRepeated,
      residentInfo: resident ?? residentChange?.changes ?? { lastName: payload['Patient']?.PatientName },
      medicationDescription: payload['DrugName'] || medication?.displayName || '',
      pharmacyRxStatus: isFileOnly(payload) ? 'File Only' : undefined,
      messageType: TYPES[message.type],
    };
  },
);

/**
 * Messages that report the same package of a resident as an accepted or earlier one: a pharmacy's system may send a message
 * twice. If the package has been deleted since, it can be accepted again.
 */
const selectRepeated = createSelector(
  PharmacyApiMessagesSelectors.selectAllForCurrentFacility,
  ProposedChangesSelectors.selectAllByPharmacyApiMessageId,
  (messages, changes): ReadonlySet<string> => {
    const order = ({ status, createdAt }: PharmacyApiMessage) => `${status === 'accepted' ? 0 : 1} ${createdAt}`;
    const reported = messages
      .filter(({ status, payload }) => status !== 'rejected' && !isFileOnly(payload))
      .filter(({ id, status }) => status === 'pending' || changes[id]?.some((one) => one.medicationInventoryItemId))
      .toSorted((a, b) => (order(a) < order(b) ? -1 : 1))
      .map(({ id, residentId, payload }) => {
        const { changes: sent = {} } = newestOf(changes[id] ?? [], 'medicationInventoryItems') ?? {};
        return { id, delivery: `${residentId} ${deliveryOf(sent, payload)}` };
      });
    const first = new Map(reported.toReversed().map(({ id, delivery }) => [delivery, id]));
    return new Set(reported.flatMap(({ id, delivery }) => (first.get(delivery) !== id ? id : [])));
  },
);

/** All messages of pharmacies to this facility, each with the records that it is about. */
export const selectPharmacyApiMessageVMs = createSelector(
  PharmacyApiMessagesSelectors.selectAllForCurrentFacility,
  ProposedChangesSelectors.selectAllByPharmacyApiMessageId,
  entitySelectors('residents').selectEntities,
  entitySelectors('medicalProfessionals').selectEntities,
  entitySelectors('medicationInventoryItems').selectEntities,
  PrescriptionsSelectors.selectByBatchId,
  PrescriptionsSelectors.selectVersions,
  selectRepeated,
  selectMinute,
  (messages, changes, residents, professionals, items, prescriptions, versions, repeated, minute) =>
    messages.map((message) => {
      const batchId = message.medicationBatchId ?? '';
      const linked = prescriptions[batchId]?.version;
      const sent = newestOf(changes[message.id] ?? [], 'medicationInventoryItems');
      const { fillDate } = { ...sent?.changes, ...sent?.modifiedChanges };
      const item = changes[message.id]?.find(({ medicationInventoryItemId: id }) => id)?.medicationInventoryItemId;
      return vmOf(message, {
        changes: changes[message.id],
        resident: residents[message.residentId ?? ''],
        prescriber: professionals[message.medicalProfessionalId ?? ''],
        linked,
        stop: linked && stopOf(linked, new Date(minute).toISOString(), { now: minute }),
        prescribedStrength: linked && strengthToPackage(versions[batchId] ?? [], fillDate, minute),
        added: items[item ?? ''],
        isRepeated: repeated.has(message.id),
      });
    }),
);

/** The messages about one person. */
export interface ReceivingResidentGroup {
  id: string;
  resident: PersonInfo;
  residentChange?: ProposedChange;
  messages: readonly PharmacyApiMessageVM[];
}

/** Unknown people are told apart by what the pharmacy wrote. Messages without a name stay alone. */
function groupIdOf({ id, residentId, residentInfo, payload }: PharmacyApiMessageVM) {
  const { PatientName, DOB } = payload['Patient'] ?? {};
  const name = PatientName || fullName(residentInfo);
  return residentId ?? (name ? `${name} ${DOB ?? ''}`.toLowerCase() : id);
}

const inOrder = new Intl.Collator('en', { sensitivity: 'base', numeric: true });
const byDescription = (a: PharmacyApiMessageVM, b: PharmacyApiMessageVM) =>
  inOrder.compare(a.medicationDescription, b.medicationDescription) ||
  inOrder.compare(a.inventoryItem?.fillDate ?? '', b.inventoryItem?.fillDate ?? '');

/**
 * Sorted by name. Messages about one prescription stay together, the newest last: whoever decides about its changes from top to
 * bottom ends with the newest dose.
 */
const sorted = (messages: readonly PharmacyApiMessageVM[]) =>
  Object.values(
    groupBy(messages.toSorted(byDescription), ({ id, medicationBatchId }) => medicationBatchId ?? id),
  ).flatMap((same = []) => same.toSorted((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt)));

/** In the order in which the first message about each person came. */
export function receivingGroups(shown: readonly PharmacyApiMessageVM[]): ReceivingResidentGroup[] {
  return Object.entries(groupBy(shown, groupIdOf)).map(([id, messages = []]) => ({
    id,
    resident: (messages.find(({ residentInfo }) => residentInfo.firstName) ?? messages[0])!.residentInfo,
    // only a pending one needs a decision
    residentChange: messages.find(({ residentChange }) => residentChange?.status === 'pending')?.residentChange,
    messages: sorted(messages),
  }));
}
