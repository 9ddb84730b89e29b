import { createSelector } from '@ngrx/store';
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
import { groupBy, viewOf } from '../shared/selector-helpers';
import { PharmacyApiMessagesSelectors, ProposedChangesSelectors } from './pharmacy-messages';

/** The package that accepting a message adds to the inventory. The pharmacy also sends fields of the medication. */
export type ProposedItem = Partial<MedicationInventoryItem> &
  Partial<Pick<Medication, 'instructions' | 'formId' | 'rxcui' | 'ndc11'>> & { daysSupply?: string | null };
export type PersonInfo = Partial<Pick<Resident, 'id' | 'firstName' | 'lastName' | 'genderId' | 'birthDate'>> &
  Partial<Pick<Resident, 'roomId' | 'imageFileId'>>;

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
  inventoryItem?: ProposedItem;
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
    }: {
      changes?: readonly ProposedChange[];
      resident: Resident | undefined;
      prescriber: MedicalProfessional | undefined;
      linked: Medication | undefined;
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
      inventoryItem: itemChange && { ...itemChange.changes, ...itemChange.modifiedChanges, medicalProfessionalId },
      residentInfo: resident ?? residentChange?.changes ?? { lastName: payload['Patient']?.PatientName },
      medicationDescription: payload['DrugName'] || medication?.displayName || '',
      pharmacyRxStatus: payload['RxStatus']?.toLowerCase() === 'fileonly' ? 'File Only' : undefined,
      messageType: TYPES[message.type],
    };
  },
);

/** All messages of pharmacies to this facility, each with the records that it is about. */
export const selectPharmacyApiMessageVMs = createSelector(
  PharmacyApiMessagesSelectors.selectAllForCurrentFacility,
  ProposedChangesSelectors.selectAllByPharmacyApiMessageId,
  entitySelectors('residents').selectEntities,
  entitySelectors('medicalProfessionals').selectEntities,
  PrescriptionsSelectors.selectByBatchId,
  (messages, changes, residents, professionals, prescriptions) =>
    messages.map((message) =>
      vmOf(message, {
        changes: changes[message.id],
        resident: residents[message.residentId ?? ''],
        prescriber: professionals[message.medicalProfessionalId ?? ''],
        linked: prescriptions[message.medicationBatchId ?? '']?.version,
      }),
    ),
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

/** In the order in which the first message about each person came. */
export function receivingGroups(shown: readonly PharmacyApiMessageVM[]): ReceivingResidentGroup[] {
  return Object.entries(groupBy(shown, groupIdOf)).map(([id, messages = []]) => ({
    id,
    resident: (messages.find(({ residentInfo }) => residentInfo.firstName) ?? messages[0])!.residentInfo,
    // only a pending one needs a decision
    residentChange: messages.find(({ residentChange }) => residentChange?.status === 'pending')?.residentChange,
    messages: messages.toSorted(byDescription),
  }));
}
