/*
 * Describes residents, what is recorded about their health and contacts, and incident reports, and
 * maps each key to its record in `ResidentRecords`. Details that a resident can have several of,
 * such as allergies or appointments, are records that carry a `residentId`, so they are collected
 * by filtering on it. Groups, medical professionals and incident reports exist apart from any one
 * resident and are joined to residents by link records.
 */
import { LookupId } from '../../../core/lookups/lookups';
import { Address, Phone } from './contact-details';
import { Day, FacilityEntity, Id, Moment } from './table-entity';

export interface Resident extends FacilityEntity {
  firstName: string;
  middleName: string | null;
  lastName: string;
  genderId: LookupId<'genders'> | null;
  birthDate: Day | null;
  /** Missing for users who may not see it. */
  ssn?: string | null;
  religion: string | null;
  primaryLanguage: string | null;
  phone: string | null;
  eyeColorId: LookupId<'eyeColors'> | null;
  heightUnitId: LookupId<'heightUnits'> | null;
  /**
   * Has no meaning without `heightUnitId`. Each of the two can be `null` on its own, so check both
   * before showing or converting a height.
   */
  height: number | null;
  biography: string | null;
  imageFileId: Id | null;
  /**
   * The resident holds the reference, so they have one room at most, and a room's occupants are
   * found by filtering residents. Compare their number with the room's `capacity`, which may be
   * `null`.
   */
  roomId: Id | null;
  admissionDate: Day | null;
  statusId: LookupId<'residentStatuses'>;
  dischargedAt: Moment | null;
  deceasedAt: Moment | null;
  dnrStatus: LookupId<'dnrStatuses'> | null;
  onHospice: boolean;
  /**
   * Can be `null` even while `onHospice` is true, so don't use it to tell whether the resident is
   * on hospice. The same goes for `homeHealthAgency` and `onHomeHealth`.
   */
  hospiceAgency: string | null;
  onHomeHealth: boolean;
  homeHealthAgency: string | null;
  preferredHospital: string | null;
  preferredPharmacyId: Id | null;
  mortuary: string | null;
  mortuaryPhone: string | null;
  /**
   * Has three states: `null` is neither yes nor no. A test like `!isVerbal` would treat a missing
   * answer as "no"; compare with `false` instead.
   */
  isVerbal: boolean | null;
  canFollowInstructions: boolean | null;
  continenceStatus: LookupId<'continenceStatuses'> | null;
  mobilityStatus: LookupId<'mobilityStatuses'> | null;
}

export interface Allergy extends FacilityEntity {
  residentId: Id;
  name: string;
  typeId: LookupId<'allergyTypes'>;
  levelId: LookupId<'allergyLevels'> | null;
  notes: string | null;
}

export interface Diagnosis extends FacilityEntity {
  residentId: Id;
  name: string;
  levelId: LookupId<'diagnosisLevels'> | null;
  notes: string | null;
}

export interface MedicalHistory extends FacilityEntity {
  residentId: Id;
  symptom: string;
  categoryId: LookupId<'medicalHistoryCategories'> | null;
  notes: string | null;
}

export interface MedicalEvent extends FacilityEntity {
  residentId: Id;
  name: string;
  typeId: LookupId<'medicalEventTypes'>;
  occurredAt: Moment;
  /**
   * A `Day`, while `occurredAt` is a `Moment`: the two can't be compared until one is converted.
   */
  dateReturned: Day | null;
  notes: string | null;
  observerId: Id | null;
}

export interface Appointment extends FacilityEntity {
  residentId: Id;
  title: string;
  description: string | null;
  startAt: Moment;
  endAt: Moment | null;
}

/**
 * The four flags are independent of each other, so one contact can be primary, emergency contact
 * and conservator at once. Phone numbers are separate records, found by `contactId`.
 */
export interface ResidentContact extends FacilityEntity, Address {
  residentId: Id;
  relationshipId: LookupId<'residentContactRelationships'> | null;
  firstName: string;
  lastName: string | null;
  email: string | null;
  isPrimary: boolean;
  isEmergency: boolean;
  isPowerOfAttorney: boolean;
  isConservator: boolean;
  notes: string | null;
}

export interface ResidentContactPhone extends Phone {
  contactId: Id;
}

export interface ResidentInsurance extends FacilityEntity {
  residentId: Id;
  name: string;
  memberId: string | null;
  groupNumber: string | null;
  phoneNumber: string | null;
}

export interface ResidentDiet extends FacilityEntity {
  residentId: Id;
  dietId: Id;
  notes: string | null;
}

export interface ResidentGroup extends FacilityEntity {
  name: string;
  description: string | null;
}

export interface ResidentGroupMember extends FacilityEntity {
  residentGroupId: Id;
  residentId: Id;
}

/** Turns on a type of log in a resident's notebook. */
export interface ResidentLogType extends FacilityEntity {
  residentId: Id;
  logTypeId: LookupId<'logDetails'>;
}

/**
 * Has no `residentId`, because one professional can treat several residents.
 * `ResidentMedicalProfessional` makes the connection.
 */
export interface MedicalProfessional extends FacilityEntity, Address {
  firstName: string;
  lastName: string | null;
  typeId: LookupId<'medicalProfessionalTypes'> | null;
  specialty: string | null;
  email: string | null;
  npi: string | null;
  notes: string | null;
  archivedAt: Moment | null;
}

export interface MedicalProfessionalPhone extends Phone {
  medicalProfessionalId: Id;
}

export interface ResidentMedicalProfessional extends FacilityEntity {
  residentId: Id;
  medicalProfessionalId: Id;
  /**
   * Belongs to the link and not to the professional, who can be primary for one resident and not
   * for another.
   */
  isPrimary: boolean;
}

/**
 * Names no residents itself: those involved are in `IncidentReportResident`, one record for each.
 * Documents refer to a report through `DocumentRelation.relationId`.
 */
export interface IncidentReport extends FacilityEntity {
  status: LookupId<'incidentReportStatuses'>;
  recordedBy: Id | null;
  occurredAt: Moment;
  approvedBy: Id | null;
  approvedAt: Moment | null;
  summary: string | null;
  incidentTypes: LookupId<'incidentTypes'>[];
  incidentTypeOther: string | null;
  description: string | null;
  witnesses: string | null;
  immediateAction: string | null;
  /**
   * `null` is distinct from `false` here too. The type doesn't tie the treatment fields below to
   * this answer, so they can be `null` even if it is true.
   */
  medicalTreatmentNeeded: boolean | null;
  medicalTreatmentDescription: string | null;
  medicalTreatmentLocation: string | null;
  medicalTreatmentGivenBy: string | null;
  medicalTreatmentFollowup: string | null;
  actionTaken: string | null;
  licenseeComments: string | null;
  notes: string | null;
  attendingPhysician: string | null;
  /**
   * Stored within the report and without ids of their own, so a recipient is changed by changing
   * this list.
   */
  notificationRecipients: NotificationRecipient[];
  submittedAt: Moment | null;
  /** When its text last changed, set by the server. */
  correctedAt: Moment | null;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
}

export interface NotificationRecipient {
  type: LookupId<'incidentReportNotificationRecipientTypes'>;
  name: string | null;
  phoneNumber: string | null;
}

export interface IncidentReportResident extends FacilityEntity {
  incidentReportId: Id;
  residentId: Id;
}

export interface ResidentRecords {
  allergies: Allergy;
  appointments: Appointment;
  diagnoses: Diagnosis;
  incidentReportResidents: IncidentReportResident;
  incidentReports: IncidentReport;
  medicalEvents: MedicalEvent;
  medicalHistories: MedicalHistory;
  medicalProfessionalPhones: MedicalProfessionalPhone;
  medicalProfessionals: MedicalProfessional;
  residentContactPhones: ResidentContactPhone;
  residentContacts: ResidentContact;
  residentDiets: ResidentDiet;
  residentGroupMembers: ResidentGroupMember;
  residentGroups: ResidentGroup;
  residentInsurances: ResidentInsurance;
  residentLogTypes: ResidentLogType;
  residentMedicalProfessionals: ResidentMedicalProfessional;
  residents: Resident;
}
