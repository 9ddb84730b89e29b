import { LookupId } from '../../../core/lookups/lookups';
import { Address, Phone } from './contact-details';
import { Day, FacilityEntity, Id, Moment, TableEntity } from './table-entity';

export interface Organization extends TableEntity {
  name: string;
  displayName: string | null;
}

export interface FacilityRecord extends TableEntity, Address {
  orgId: Id;
  name: string;
  displayName: string | null;
  type: LookupId<'facilityTypes'>;
  facilityNumber: string | null;
  licenseeName: string | null;
  licenseePhone: string | null;
  capacity: number;
  isActive: boolean;
  isDiscounted: boolean;
  regionalOffice: LookupId<'californiaRegionalCenters'> | null;
  logoFileId: Id | null;
  /** Only sent to visitors, who can't read the settings. */
  timezone?: string;
}

export type FacilityPhone = Phone;

export interface FacilitySetting extends FacilityEntity {
  code: string;
  /** Its form depends on the code. */
  jsonValue: any;
}

/** An account. In each of their facilities, its owner is also a `FacilityUser`. */
export interface User extends TableEntity {
  email: string;
  firstName: string;
  middleName: string | null;
  lastName: string;
}

/** A person in one facility. Records refer to it as their author. */
export interface FacilityUser extends FacilityEntity, Address {
  /** `null` for people from outside, who only take part in documents. */
  userId: Id | null;
  firstName: string;
  middleName: string | null;
  lastName: string;
  displayName: string | null;
  email: string | null;
  genderId: LookupId<'genders'> | null;
  jobTitle: string | null;
  statusId: LookupId<'facilityUserStatuses'> | null;
  birthDate: Day | null;
  hireDate: Day | null;
  ssn: string | null;
  licensingId: string | null;
  supervisorId: Id | null;
  employmentStatus: LookupId<'employmentStatuses'>;
  isOwner: boolean;
  isPendingSignup: boolean;
  userTypeId: LookupId<'facilityUserTypes'>;
  imageFileId: Id | null;
}

export interface FacilityUserPhone extends Phone {
  facilityUserId: Id;
}

export interface FacilityUserGroup extends FacilityEntity {
  name: string;
  description: string | null;
}

export interface FacilityUserGroupMember extends FacilityEntity {
  facilityUserId: Id;
  facilityUserGroupId: Id;
}

export interface Role extends FacilityEntity {
  name: string;
  description: string | null;
  /** Users with this role can work only on the premises. */
  geofence: boolean;
}

export interface RolePermission extends FacilityEntity {
  roleId: Id;
  permissionId: string;
}

export interface FacilityUserRole extends FacilityEntity {
  facilityUserId: Id;
  roleId: Id;
}

export interface Room extends FacilityEntity {
  identifier: string;
  description: string | null;
  capacity: number | null;
  hasBath: boolean;
}

/** A stored file. Its URL is signed on request and expires. */
export interface StoredFile extends FacilityEntity {
  path: string;
  contentType: string;
  url?: string;
  expiresAt?: Moment;
}

export interface AppNotification extends FacilityEntity {
  facilityUserId: Id;
  eventName: string;
  /** Records and counts that appear in the notification's text. */
  data: Record<string, any>;
  status: 'unread' | 'read' | 'archived';
}

export interface Announcement extends FacilityEntity {
  subject: string;
  body: string;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
  /** When its text last changed, whoever did it. */
  editedAt: Moment | null;
  /** Only sent if the query asks for these counts. */
  totalAcknowledgements?: number;
  readAcknowledgements?: number;
  totalReplies?: number;
}

export interface AnnouncementReply extends FacilityEntity {
  announcementId: Id;
  body: string;
  /** Who changed last what somebody else is named for, set by the server. */
  editedBy: Id | null;
  /** When its text last changed, whoever did it. */
  editedAt: Moment | null;
}

export interface Acknowledgement extends FacilityEntity {
  announcementId: Id;
  facilityUserId: Id;
  isRead: boolean;
}

export interface ResidentReport extends FacilityEntity {
  name: string;
  description: string | null;
  configs: any[];
}

export interface Activity extends FacilityEntity {
  name: string;
  type: LookupId<'activityTypes'>;
  description: string | null;
}

export interface Symptom extends FacilityEntity {
  name: string;
  description: string | null;
  /** Offered by the form for seizures. */
  seizure: boolean;
}

export interface DestructionMethod extends FacilityEntity {
  name: string;
  description: string | null;
}

export interface Diet extends FacilityEntity {
  name: string;
  notes: string | null;
  archived: boolean;
}

export interface OrganizationRecords {
  acknowledgements: Acknowledgement;
  activities: Activity;
  announcementReplies: AnnouncementReply;
  announcements: Announcement;
  destructionMethods: DestructionMethod;
  diets: Diet;
  facilities: FacilityRecord;
  facilityPhones: FacilityPhone;
  facilitySettings: FacilitySetting;
  facilityUserGroupMembers: FacilityUserGroupMember;
  facilityUserGroups: FacilityUserGroup;
  facilityUserPhones: FacilityUserPhone;
  facilityUserRoles: FacilityUserRole;
  facilityUsers: FacilityUser;
  files: StoredFile;
  notifications: AppNotification;
  organizations: Organization;
  residentReports: ResidentReport;
  rolePermissions: RolePermission;
  roles: Role;
  rooms: Room;
  symptoms: Symptom;
}
