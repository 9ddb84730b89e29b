import { LookupId } from '../../../core/lookups/lookups';
import { Address, Phone } from './contact-details';
import { Day, FacilityEntity, Id, Moment } from './table-entity';

/** One delivered package. `amount` is what was delivered: what is left follows from counts and given doses. */
export interface MedicationInventoryItem extends FacilityEntity {
  medicationId: Id;
  medicationBatchId: Id;
  itemNumber: number;
  isOTC: boolean;
  isCurrent: boolean;
  isEmpty: boolean;
  emptyOn: Moment | null;
  pharmacyId: Id | null;
  rxNumber: string | null;
  medicalProfessionalId: Id | null;
  amountTypeId: LookupId<'amountTypes'> | null;
  amount: string | null;
  amountMeasurementId: LookupId<'measurements'> | null;
  strength: string | null;
  refills: number | null;
  fillDate: Day | null;
  expireDate: Day | null;
  startDate: Day | null;
  endDate: Day | null;
  medicationOrderItemId: Id | null;
  /** What it held when it was delivered, if its resident moved here with the rest. Set by the server. */
  dispensedAmount: string | null;
  /** When its strength was last corrected, set by the server. */
  correctedAt: Moment | null;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
  /** When its text last changed, whoever did it. */
  editedAt: Moment | null;
}

/** A count, the witness's count and, where they differ, what was found to be right. */
export interface MedicationInventoryItemCount extends FacilityEntity {
  residentId: Id;
  medicationId: Id;
  medicationBatchId: Id;
  medicationInventoryItemId: Id;
  countedAt: Moment;
  countedBy: Id;
  countedQuantity: number;
  /** What the witness should find: the counted quantity, less the doses taken since. */
  expectedQuantity: number | null;
  witnessedAt: Moment | null;
  witnessedBy: Id | null;
  witnessedQuantity: number | null;
  /** How many there should have been then, by the records as they are now. Unknown for older counts. */
  recordedQuantity: number | null;
  resolvedAt: Moment | null;
  resolvedBy: Id | null;
  resolvedQuantity: number | null;
  notes: string | null;
  /** Who changed a number of somebody else, once the count was complete. */
  editedBy: Id | null;
}

export interface MedicationDestructionItem extends FacilityEntity {
  residentId: Id | null;
  medicationId: Id | null;
  medicationBatchId: Id | null;
  medicationInventoryItemId: Id | null;
  /** Entered by hand if the medication or its resident has no record here. */
  residentDetails: { name: string | null; birthDate: Day | null } | null;
  medicationDetails: {
    nameOrDescription: string | null;
    rxNumber: string | null;
    fillDate: Day | null;
    pharmacy: string | null;
  } | null;
  amountTypeId: LookupId<'amountTypes'> | null;
  amount: string | null;
  strength: string | null;
  measurementId: LookupId<'measurements'> | null;
  reason: LookupId<'medicationDestructionItemReasons'> | null;
  notes: string | null;
  emptyOnDestroy: boolean;
  status: LookupId<'medicationDestructionItemStatuses'>;
  medicationDestructionId: Id | null;
  /** Left over from this omitted dose. */
  omittedMedicationId: Id | null;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
  /** When its text last changed, whoever did it. */
  editedAt: Moment | null;
}

export interface MedicationDestruction extends FacilityEntity {
  status: LookupId<'medicationDestructionStatuses'>;
  method: string | null;
  performedAt: Moment | null;
  performedBy: Id | null;
  witnessedAt: Moment | null;
  witnessedBy: Id | null;
}

export interface MedicationOrder extends FacilityEntity {
  orderNumber: number;
  status: LookupId<'medicationOrderStatuses'>;
  statusMessage: string | null;
  pharmacyId: Id;
  orderingMethod: LookupId<'pharmacyOrderingMethods'> | null;
  fileId: Id | null;
}

export interface MedicationOrderItem extends FacilityEntity {
  medicationOrderId: Id;
  medicationId: Id;
  medicationBatchId: Id;
  residentId: Id;
  pharmacyId: Id;
  status: LookupId<'medicationOrderItemStatuses'>;
  receivedAt: Moment | null;
}

export interface Pharmacy extends FacilityEntity, Address {
  name: string;
  isPrimary: boolean;
  email: string | null;
  orderingMethod: LookupId<'pharmacyOrderingMethods'> | null;
  softwareVendorId: LookupId<'pharmacySoftwareVendors'> | null;
  storeId: string | null;
}

export interface PharmacyPhone extends Phone {
  pharmacyId: Id;
}

/** A delivery that a pharmacy's system has reported, to be reviewed. */
export interface PharmacyApiMessage extends FacilityEntity {
  type: LookupId<'pharmacyApiMessageTypes'>;
  status: LookupId<'pharmacyApiMessageStatuses'>;
  /** Fields with the pharmacy's own names: DrugName, RxStatus, Doctor, Patient, Insurance and more. */
  payload: Record<string, any>;
  residentId: Id | null;
  medicationId: Id | null;
  medicationBatchId: Id | null;
  pharmacyId: Id | null;
  medicalProfessionalId: Id | null;
}

/** A record that a pharmacy's message would create or change. */
export interface ProposedChange extends FacilityEntity {
  pharmacyApiMessageId: Id;
  /** The store's key of that record: "medications". */
  recordType: string;
  action: LookupId<'recordChangeTypes'>;
  status: LookupId<'recordChangeStatuses'>;
  changes: Record<string, any>;
  modifiedChanges: Record<string, any> | null;
  rejectionReason: string | null;
  residentId: Id | null;
  medicationId: Id | null;
  medicationInventoryItemId: Id | null;
  pharmacyId: Id | null;
  medicalProfessionalId: Id | null;
}

/** Units that came into a package or, if negative, left it, for a dose that was taken back later. */
export interface MedicationInventoryMovement extends FacilityEntity {
  medicationInventoryItemId: Id;
  movedAt: Moment;
  quantity: number;
}

export interface InventoryRecords {
  medicationDestructionItems: MedicationDestructionItem;
  medicationDestructions: MedicationDestruction;
  medicationInventoryItemCounts: MedicationInventoryItemCount;
  medicationInventoryItems: MedicationInventoryItem;
  medicationInventoryMovements: MedicationInventoryMovement;
  medicationOrderItems: MedicationOrderItem;
  medicationOrders: MedicationOrder;
  pharmacies: Pharmacy;
  pharmacyApiMessages: PharmacyApiMessage;
  pharmacyPhones: PharmacyPhone;
  proposedChanges: ProposedChange;
}
