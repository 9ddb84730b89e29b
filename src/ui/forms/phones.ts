import { lookups } from '../../core/lookups/lookups';
import { PhoneDetails } from '../../data/entities/records/contact-details';
import { checkbox, Field, FieldsOf, phone, rows, select, text } from './fields';

/**
 * Phone numbers of people, pharmacies and facilities: `fields<Pharmacy>({ phones: phones() })`. `own` replaces fields
 * where a form differs.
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
