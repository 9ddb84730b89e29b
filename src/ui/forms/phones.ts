import { lookups } from '../../core/lookups/lookups';
import { PhoneDetails } from '../../data/entities/records/contact-details';
import { checkbox, Field, FieldsOf, phone, rows, select, text } from './fields';

/**
 * The numbers that people, pharmacies and facilities have: `fields<Pharmacy>({ phones: phones() })`. `own` is what one
 * of these forms asks otherwise.
 */
export const phones = <R>(own?: FieldsOf<PhoneDetails>, more?: { minLength?: number }): Field<PhoneDetails[], R> =>
  rows<PhoneDetails, R>(
    'Phone',
    {
      label: text('Label', { defaultValue: null, half: true }),
      number: phone('Phone Number', { required: true, half: true }),
      type: select('Type', lookups.phoneTypes, { required: true, defaultValue: 'mobile', half: true }),
      isPrimary: checkbox('Primary Phone', { half: true }),
      ...own,
    },
    more,
  );
