/*
 * Describes the form for a resident's personal contact, grouped into sections for basic data,
 * phone numbers, address and notes. The contact and its phone numbers are edited as one record and
 * saved by one store action.
 */
import { lookups } from '../../../core/lookups/lookups';
import { PhoneDetails, ResidentContact } from '../../../data/entities/records';
import { ResidentContactFormActions } from '../../../store/residents/resident-records';
import { address } from '../../../ui/forms/address';
import { textarea, checkbox, email, fields, section, select, text } from '../../../ui/forms/fields';
import { phones } from '../../../ui/forms/phones';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * The form needs the phone numbers within the record. Opening it with a contact whose numbers
 * haven't loaded would save an empty list, which is why the contact list offers no menu until
 * then.
 */
type Contact = ResidentContact & { phones: PhoneDetails[] };

/**
 * In the pairs of texts the first is for a new contact and the second for an existing one. Email
 * and notes start as null in a new contact.
 */
export const contactForm = recordForm<Contact>({
  title: ['New Resident Contact', 'Edit Resident Contact'],
  submit: ['Create', 'Update'],
  fields: fields<Contact>(
    section('Basic Information'),
    {
      relationshipId: select('Relationship', lookups.residentContactRelationships, { required: true }),
      firstName: text('First Name', { required: true, half: true }),
      lastName: text('Last Name', { required: true, half: true }),
      email: email('Email', { defaultValue: null }),
      isPrimary: checkbox('Primary Contact', { half: true }),
      isEmergency: checkbox('Emergency Contact', { half: true }),
      isPowerOfAttorney: checkbox('Power of Attorney', { half: true }),
      isConservator: checkbox('Conservator', { half: true }),
    },
    section('Phone Information'),
    {
      phones: phones({
        type: select('Phone Type', lookups.phoneTypes, { required: true, defaultValue: 'mobile', half: true }),
      }),
    },
    section('Address Information'),
    address,
    section('Additional Information'),
    { notes: textarea('Notes', { defaultValue: null, placeholder: 'Add notes here...' }) },
  ),
  permissionArea: 'resident.contacts',
  saved: ['Contact created successfully!', 'Contact updated successfully!'],
  invalid: {
    title: 'Validation Error',
    message: 'Some fields are invalid. Correct the invalid fields and resubmit',
  },
  // Renames the form's value to residentContact, the key that the action expects. The address and
  // the phone numbers are part of it.
  create: (residentContact, params) => ResidentContactFormActions.createResidentContact({ residentContact, params }),
  update: ResidentContactFormActions.updateResidentContact,
});
