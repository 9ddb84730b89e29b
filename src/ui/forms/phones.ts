import { lookups } from '../../core/lookups/lookups';
import { PhoneDetails } from '../../data/entities/records/contact-details';
import { check, Field, FieldsOf, phone, rows, select, text } from './fields';

/**
 * The numbers that people, pharmacies and facilities have: `fields<Pharmacy>({ phones: phones() })`. `own` is what one
 * of these forms asks otherwise.
 */
export const phones = <R>(own?: FieldsOf<PhoneDetails>, more?: { least?: number }): Field<PhoneDetails[], R> =>
  rows<PhoneDetails, R>(
    'Phone',
    {
      label: text('Label', { start: null, half: true }),
      number: phone('Phone Number', { needed: true, half: true }),
      type: select('Type', lookups.phoneTypes, { needed: true, start: 'mobile', half: true }),
      isPrimary: check('Primary Phone', { half: true }),
      ...own,
    },
    more,
  );
