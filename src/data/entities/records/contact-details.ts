import { LookupId } from '../../../core/lookups/lookups';
import { FacilityEntity } from './table-entity';

export interface Address {
  address1: string | null;
  address2: string | null;
  city: string | null;
  state: LookupId<'states'> | null;
  postalCode: string | null;
  country: LookupId<'countries'> | null;
}

/** A phone as in forms, and as it is sent within the record of its owner. */
export interface PhoneDetails {
  /** Ten digits. */
  number: string;
  label: string | null;
  type: LookupId<'phoneTypes'>;
  isPrimary: boolean;
}

export interface Phone extends FacilityEntity, PhoneDetails {}
