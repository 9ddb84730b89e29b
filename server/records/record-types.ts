import type {
  ActivityLog,
  CarePlanItemSchedule,
  DocumentParticipant,
  DocumentRecord,
  FacilityUser,
  MedicationDestructionItem,
  MedicationInventoryItem,
  MedicationInventoryMovement,
  Id,
  Medication,
  MedicationOrderItem,
  Moment,
  OmittedAmount,
  OmittedMedication,
  RecordTypes,
  Resident,
  StoredFile,
  TableEntity,
  User,
} from '../../src/data/entities/records.ts';

/**
 * Types of all stored records: those of the app, with additional fields that only the server stores. Optional fields of
 * the app's types are computed for a response and not stored.
 */
export interface Records extends RecordTypes {
  activityLogs: ActivityLog & { residentId: Id | null };
  /** `ownUntil` is the end of a schedule that others of its series don't follow. */
  carePlanItemSchedules: CarePlanItemSchedule & { seriesId: Id | null; ownUntil: Moment | null };
  /** `endedWith` says why the time to sign was over early. */
  documentParticipants: DocumentParticipant & { endedWith: 'death' | 'move' | null; signatureImage: string | null };
  /**
   * `formSsn` is the social security number that was typed into the form: unlike the other answers, not everybody may see
   * it. `formFacts` is what the records said about resident and facility when the form was first signed or completed.
   * `printedFileId` is the PDF that the server made of the answers, `reportedAt` when it went to the agency.
   */
  documents: DocumentRecord & {
    formSsn: string | null;
    formFacts: Record<string, unknown> | null;
    printedFileId: Id | null;
    reportedAt: string | null;
  };
  /** Links to sign that were emailed before `linksSince` open nothing any more. */
  facilityUsers: FacilityUser & { linksSince: Moment | null };
  /** Who opens the file needs this permission, too: it tells as much as the records that it was printed from. */
  files: StoredFile & { neededRight: string | null };
  medicationInventoryItems: MedicationInventoryItem & {
    /** It came without an order, and took its medication off the list of what needs ordering. */
    endedNeed: boolean | null;
    /** Nobody said its strength: it is that of its prescription. */
    hasPrescribedStrength: boolean | null;
  };
  /**
   * A dose that was taken back after a count had found it in its package, and how much it explained there. Such a note moves
   * nothing.
   */
  medicationInventoryMovements: MedicationInventoryMovement & { undone: string | null; explained: number | null };
  /** `movedFrom` is the `batchId` that it had in another facility, before its resident moved here. */
  medications: Medication & { movedFrom: Id | null };
  /** `prescription` is what was prescribed when it was ordered. */
  medicationOrderItems: MedicationOrderItem & { prescription: string | null };
  residents: Resident & { ssn: string | null };
  users: User & {
    password: string | null;
    /** On any device. */
    lastFacilityId: Id | null;
    receivePushNotifications: boolean | null;
    fcmDevices: { deviceId: string }[] | null;
    /** When the password last changed. Earlier sessions have ended since, except the one that changed it. */
    passwordChangedAt: Moment | null;
    keptSession: string | null;
    /** Sessions that their user has ended, until their tokens would have expired. */
    endedSessions: { id: string; endedAt: Moment }[] | null;
    wrongPasswords: WrongPasswords | null;
    wrongCurrentPasswords: WrongPasswords | null;
    /** Devices on which the user has signed in, and the facility that they last used there. */
    knownDevices: { deviceId: string; facilityId?: Id; wrongPasswords: WrongPasswords | null }[] | null;
  };
  outbox: Email;
  links: EmailedLink;
  savedRequests: SavedRequest;
  residentAbsences: ResidentAbsence;
  dosesElsewhere: DoseElsewhere;
}

/** How many wrong passwords there were in a row, and when the last one was. */
export interface WrongPasswords {
  count: number;
  lastAt: Moment;
}

/** An email. This server stores it instead of sending it. */
interface Email extends TableEntity {
  to: string;
  subject: string;
  text: string;
  link: string | null;
  fileId: Id | null;
}

/** A one-time link in an email. */
interface EmailedLink extends TableEntity {
  userId: Id;
  purpose: 'reset-password' | 'signup';
  code: string;
  secret: string;
  expiresAt: Moment;
}

/** A request that has saved something, in case its response was lost and the client sends it again. */
interface SavedRequest extends TableEntity {
  requestId: string;
  /** Its method, path and actions. */
  kind: string;
  /** Hash of what it said. */
  content: string;
  answer: unknown;
  /** The fields that it changed: as its user had seen them, and as they were sent. */
  was: Readonly<Record<string, unknown>>;
  sent: Readonly<Record<string, unknown>>;
  /** The records of its own type that the answer contains. */
  recordIds: readonly Id[];
}

/** When a resident was away. No dose is due for that time, even if a prescription is corrected later. */
interface ResidentAbsence extends TableEntity {
  residentId: Id;
  leftAt: Moment;
  returnedAt: Moment;
}

/**
 * A dose that was given in another facility, before its resident moved, or on another day, before that was corrected: it isn't
 * due again here.
 */
interface DoseElsewhere extends TableEntity {
  medicationId: Id;
  medicationBatchId: Id;
  medicationScheduleId: Id | null;
  scheduledFor: Moment;
}

/** Fields that clients send along with a record and that `body` functions in `actions/` handle. */
export interface BodyFields {
  carePlanItems: { schedules: readonly { id?: Id }[] };
  announcements: { recipients: readonly { type: 'user' | 'group'; id: Id }[] };
  installedLibraryCollections: { collectionIds: readonly Id[]; level: 'fac' };
  medicalProfessionals: { residentId: Id | null };
  medicationDestructions: { items: readonly Id[] };
  medicationTasks: { omission: Omission; performedBy: Id; performedAt: Moment };
}

interface Omission extends Pick<OmittedMedication, 'reasonId'> {
  notes?: string | null;
  /** Amounts that were already prepared, by package. */
  amounts?: readonly Partial<OmittedAmount>[];
  amountNotes?: string | null;
  performedBy?: Id;
  performedAt?: Moment;
  shouldDestroy?: boolean;
  destructionReason?: MedicationDestructionItem['reason'];
  destructionNotes?: string | null;
}

export type Key = keyof Records;
