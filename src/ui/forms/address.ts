import { lookups } from '../../core/lookups/lookups';
import { Address } from '../../data/entities/records/contact-details';
import { FieldsOf, select, text } from './fields';
import { postalCode } from './rules';

/** The postal address of contacts, professionals, pharmacies and facilities: `fields<Pharmacy>({ ...address })`. */
export const address: FieldsOf<Address> = {
  address1: text('Address Line 1', { defaultValue: null }),
  address2: text('Address Line 2', { defaultValue: null }),
  city: text('City', { defaultValue: null, half: true }),
  state: select('State', lookups.states, { half: true }),
  postalCode: text('Zipcode', {
    defaultValue: null,
    half: true,
    rule: postalCode,
    keepsStored: true,
  }),
  country: select('Country', lookups.countries, { defaultValue: 'US', half: true }),
};
