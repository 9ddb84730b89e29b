import type {
  ActivityLog,
  Id,
  MedicationDestructionItem,
  Moment,
  OmittedAmount,
  OmittedMedication,
  RecordTypes,
  Resident,
  TableEntity,
  User,
} from '../../src/data/entities/records.ts';

/**
 * The records that the server keeps: those of the app, and here whatever it stores besides. Optional fields of the app's
 * records are computed for an answer and not stored.
 */
export interface Records extends RecordTypes {
  activityLogs: ActivityLog & { residentId: Id | null };
  medicationDestructionItems: MedicationDestructionItem & { omittedMedicationId: Id | null };
  residents: Resident & { ssn: string | null };
  users: User & {
    password: string | null;
    lastFacilityId: Id | null;
    receivePushNotifications: boolean | null;
    fcmDevices: { deviceId: string }[] | null;
  };
  outbox: Email;
  links: EmailedLink;
}

/** Written instead of sent. */
interface Email extends TableEntity {
  to: string;
  subject: string;
  text: string;
  link: string | null;
  fileId: Id | null;
}

/** The one-time link of an email. */
interface EmailedLink extends TableEntity {
  userId: Id;
  purpose: 'reset-password' | 'signup';
  code: string;
  secret: string;
  expiresAt: Moment;
}

/** What clients send in the body of a record and a `body` function of its area stores elsewhere. */
export interface BodyFields {
  announcements: { recipients: readonly { type: 'user' | 'group'; id: Id }[] };
  medicalProfessionals: { residentId: Id | null };
  medicationDestructions: { items: readonly Id[] };
  medicationTasks: { omission: Omission; performedBy: Id; performedAt: Moment };
}

interface Omission extends Pick<OmittedMedication, 'reasonId'> {
  notes?: string | null;
  /** What was prepared already, by package. */
  amounts?: readonly Partial<OmittedAmount>[];
  amountNotes?: string | null;
  performedBy?: Id;
  performedAt?: Moment;
  shouldDestroy?: boolean;
  destructionReason?: MedicationDestructionItem['reason'];
  destructionNotes?: string | null;
}

export type Key = keyof Records;
