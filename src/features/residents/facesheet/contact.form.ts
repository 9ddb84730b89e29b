import { lookups } from '../../../core/lookups/lookups';
import { PhoneDetails, ResidentContact } from '../../../data/entities/records';
import { ResidentContactFormActions } from '../../../store/organisation/resident-records';
import { address } from '../../../ui/forms/address';
import { area, check, email, fields, section, select, text } from '../../../ui/forms/fields';
import { phones } from '../../../ui/forms/phones';
import { recordForm } from '../../../ui/forms/record-form';

type Contact = ResidentContact & { phones: PhoneDetails[] };

export const contactForm = recordForm<Contact>({
  title: ['New Resident Contact', 'Edit Resident Contact'],
  submit: ['Create', 'Update'],
  fields: fields<Contact>(
    section('Basic Information'),
    {
      relationshipId: select('Relationship', lookups.residentContactRelationships, { needed: true }),
      firstName: text('First Name', { needed: true, half: true }),
      lastName: text('Last Name', { needed: true, half: true }),
      email: email('Email', { start: null }),
      isPrimary: check('Primary Contact', { half: true }),
      isEmergency: check('Emergency Contact', { half: true }),
      isPowerOfAttorney: check('Power of Attorney', { half: true }),
      isConservator: check('Conservator', { half: true }),
    },
    section('Phone Information'),
    {
      phones: phones({
        type: select('Phone Type', lookups.phoneTypes, { needed: true, start: 'mobile', half: true }),
      }),
    },
    section('Address Information'),
    address,
    section('Additional Information'),
    { notes: area('Notes', { start: null, example: 'Add notes here...' }) },
  ),
  may: 'resident.contacts',
  saved: ['Contact created successfully!', 'Contact updated successfully!'],
  invalid: {
    title: 'Validation Error',
    message: 'Some fields are invalid. Correct the invalid fields and resubmit',
  },
  create: (residentContact, params) => ResidentContactFormActions.createResidentContact({ residentContact, params }),
  update: ResidentContactFormActions.updateResidentContact,
});
