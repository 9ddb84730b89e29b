/** The id of a record. */
export type Id = string;
/** A point in time as UTC text: "2026-03-01T16:00:00.000Z". All have this format, so they sort by time. */
export type Moment = string;
/**
 * A calendar day, stored as the moment at which it begins in the facility's time zone. Birthdays and the days of admission
 * and hiring begin in UTC instead, and so are the same everywhere.
 */
export type Day = string;

/** The fields of every record. `createdBy` and the like are ids of facility users, not of accounts. */
export interface TableEntity {
  id: Id;
  /** `null` for records that all organizations share. */
  orgId: Id | null;
  facilityId: Id | null;
  createdAt: Moment;
  createdBy: Id | null;
  updatedAt: Moment | null;
  updatedBy: Id | null;
  deletedAt: Moment | null;
  deletedBy: Id | null;
}

/** A record that belongs to one facility, as most do. */
export interface FacilityEntity extends TableEntity {
  orgId: Id;
  facilityId: Id;
}
