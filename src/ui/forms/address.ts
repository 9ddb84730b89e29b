import { lookups } from '../../core/lookups/lookups';
import { Address } from '../../data/entities/records/contact-details';
import { FieldsOf, select, text } from './fields';
import { digits, saying } from './rules';

/** The address that contacts, professionals, pharmacies and facilities share: `fields<Pharmacy>({ ...address })`. */
export const address: FieldsOf<Address> = {
  address1: text('Address Line 1', { start: null }),
  address2: text('Address Line 2', { start: null }),
  city: text('City', { start: null, half: true }),
  state: select('State', lookups.states, { half: true }),
  postalCode: text('Zipcode', { start: null, half: true, rule: saying('Field can only contain digits', digits) }),
  country: select('Country', lookups.countries, { start: 'US', half: true }),
};
