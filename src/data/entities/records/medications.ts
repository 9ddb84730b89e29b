import type { GivenDose } from '../../../core/doses/as-needed-limits';
import type { Dose } from '../../../core/schemas/dose.schema';
import { LookupId } from '../../../core/lookups/lookups';
import { ScheduleTime, Weekdays } from './care-plan';
import { Day, FacilityEntity, Id, Moment } from './table-entity';

/**
 * One version of a medication. All versions share the `batchId`, and one of them is `active`: the current prescription,
 * whatever its `statusId`.
 */
export interface Medication extends FacilityEntity {
  residentId: Id;
  medicalProfessionalId: Id | null;
  pharmacyId: Id | null;
  batchId: Id;
  version: number;
  parentId: Id | null;
  active: boolean;
  statusId: LookupId<'medicationStatuses'>;
  heldAt: Moment | null;
  holdTill: Moment | null;
  discontinuedAt: Moment | null;
  changeReason: string | null;
  /** Who changed the prescription last, and when. `updatedBy` is also whoever flags it for ordering. */
  changedBy: Id | null;
  changedAt: Moment | null;
  /** Who began the hold, and why. `changeReason` may be that of a planned end. */
  heldBy: Id | null;
  holdReason: string | null;
  brandName: string | null;
  genericName: string | null;
  rxNormName: string | null;
  displayName: string | null;
  ndc11: string | null;
  rxcui: string | null;
  typeId: LookupId<'medicationTypes'> | null;
  formId: LookupId<'medicationForms'> | null;
  measurementId: LookupId<'measurements'>;
  strength: string;
  routeId: LookupId<'medicationRoutes'> | null;
  foodRequirementId: LookupId<'foodRequirements'> | null;
  doseTypeId: LookupId<'doseTypes'>;
  doseMeasurementId: LookupId<'measurements'> | null;
  /** Its form depends on `doseTypeId`. */
  dose: Dose | null;
  doseIntervalHours: number | null;
  maxDose: string | null;
  maxDosePeriodHours: number | null;
  instructions: string | null;
  sideEffects: string | null;
  hasBlackBoxWarning: boolean;
  isCrush: boolean;
  isCycle: boolean;
  isNarcotic: boolean;
  isPrn: boolean;
  needsOrdering: boolean;
  trackInventory: boolean;
  scriptImageFileId: Id | null;
  startDate: Day | null;
  /** What was given as needed before the resident moved here. */
  givenElsewhere: readonly DoseElsewhere[] | null;
}

/**
 * An as-needed dose of another facility, with all that its amounts depend on. It belongs to no history here, but counts
 * for the interval and the maximum.
 */
export type DoseElsewhere = GivenDose;

export interface MedicationSchedule extends FacilityEntity, Weekdays {
  medicationId: Id;
  isActive: boolean;
  dtstart: Moment;
  until: Moment | null;
  frequencyTypeId: LookupId<'medicationScheduleTypes'>;
  weekInterval: number | null;
  dayInterval: number | null;
  doseTypeId: LookupId<'doseTypes'> | null;
  doseMeasurementId: LookupId<'measurements'> | null;
  dose: Dose | null;
  times: ScheduleTime[];
  /** When its dose was last corrected, set by the server. */
  correctedAt: Moment | null;
}

/** One scheduled dose. */
export interface MedicationTask extends FacilityEntity {
  residentId: Id;
  medicationId: Id;
  medicationBatchId: Id;
  medicationScheduleId: Id;
  scheduledFor: Moment;
  currentState: LookupId<'medicationTaskStates'>;
  amount: string | null;
  amountNotes: string | null;
}

/** An entry of the administration record: who took which step of a task, and when. */
export interface MedicationMar extends FacilityEntity {
  medicationTaskId: Id;
  state: LookupId<'medicationMarStates'>;
  performedBy: Id;
  performedAt: Moment;
  omittedMedicationId: Id | null;
  residentId: Id;
  medicationId: Id;
  medicationBatchId: Id;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
}

/** What was taken out of one inventory item. */
export interface MedicationAmount extends FacilityEntity {
  medicationInventoryItemId: Id | null;
  amountTypeId: LookupId<'amountTypes'>;
  amount: string;
  strength: string | null;
}

export interface MedicationTaskAmount extends MedicationAmount {
  medicationTaskId: Id;
}

export interface PrnAmount extends MedicationAmount {
  prnId: Id;
}

export interface OmittedAmount extends MedicationAmount {
  omittedMedicationId: Id;
}

export interface OmittedMedication extends FacilityEntity {
  medicationId: Id;
  medicationBatchId: Id;
  medicationTaskId: Id;
  residentId: Id;
  reasonId: LookupId<'omittedMedicationReasons'>;
  notes: string | null;
}

/** A dose given as needed. */
export interface Prn extends FacilityEntity {
  residentId: Id;
  medicationId: Id;
  medicationBatchId: Id;
  reason: string | null;
  givenAt: Moment;
  givenBy: Id;
  amountNotes: string | null;
  response: LookupId<'prnResponses'> | null;
  responseNotes: string | null;
  responseAt: Moment | null;
  responseBy: Id | null;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
}

export interface MedicationRecords {
  medicationMars: MedicationMar;
  medicationSchedules: MedicationSchedule;
  medicationTaskAmounts: MedicationTaskAmount;
  medicationTasks: MedicationTask;
  medications: Medication;
  omittedAmounts: OmittedAmount;
  omittedMedications: OmittedMedication;
  prnAmounts: PrnAmount;
  prns: Prn;
}
