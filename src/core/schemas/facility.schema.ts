import { IdOf } from './lookup.schema';
import {
  Boolean,
  DateTimeString,
  Id,
  Integer,
  LooseObject,
  Optional,
  OptionalNullable,
  recordSchemas,
  String,
} from './schema-builder';

/**
 * Checks a facility from outside the app, such as an import. Replies of our own server are not checked.
 * A facility belongs to no other facility and is never removed, so it lacks some fields of other records. */
export const FacilitySchema = recordSchemas(
  LooseObject({
    id: Id(),
    orgId: Id(),
    name: String(),
    displayName: OptionalNullable(String()),
    type: IdOf('facilityTypes'),
    facilityNumber: OptionalNullable(String()),
    licenseeName: OptionalNullable(String()),
    licenseePhone: OptionalNullable(String()),
    capacity: Integer(),
    isActive: Boolean(),
    isDiscounted: Optional(Boolean()),
    regionalOffice: OptionalNullable(String()),
    logoFileId: OptionalNullable(Id()),
    address1: OptionalNullable(String()),
    address2: OptionalNullable(String()),
    city: OptionalNullable(String()),
    state: IdOf('states'),
    postalCode: OptionalNullable(String()),
    country: IdOf('countries'),
    createdAt: DateTimeString(),
    createdBy: OptionalNullable(Id()),
    updatedAt: OptionalNullable(DateTimeString()),
    updatedBy: OptionalNullable(Id()),
  }),
  ['name', 'capacity'],
);
