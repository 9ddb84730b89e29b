/** An id of another record. */
export type Id = string;
/** A point in time, always as UTC text: "2026-03-01T16:00:00.000Z". Texts of this one form sort in order of time. */
export type Moment = string;
/** A calendar day, kept as the moment at which it begins in the facility's time zone. */
export type Day = string;

/** What every record has. The people named here are facility users, not users. */
export interface TableEntity {
  id: Id;
  /** Empty where a record is offered to all organisations. */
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
