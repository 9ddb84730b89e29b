/*
 * Describes the form that adds or edits an allergy: its fields, texts, permission area and the
 * store actions that save it.
 */
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { Allergy } from '../../../data/entities/records';
import { AllergyFormPageActions } from '../../../store/residents/resident-records';
import { textarea, choice, fields, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';

export const allergyForm = recordForm<Allergy>({
  // The record holds only the id of its type, so the label is looked up for the title.
  title: ({ typeId }) => `${lookupValue('allergyTypes', typeId)} Allergy`,
  fields: fields<Allergy>({
    name: text('Name', { required: true, placeholder: 'e.g. Peanuts' }),
    typeId: choice('Type', lookups.allergyTypes, { required: true, defaultValue: 'general' }),
    levelId: choice('Severity Level', lookups.allergyLevels, { required: true, defaultValue: 'mild' }),
    notes: textarea('Notes'),
  }),
  permissionArea: 'resident.medical',
  saved: ['Allergy added successfully!', 'Allergy updated successfully!'],
  failed: ['Failed to add allergy!', 'Failed to update allergy!'],
  // The action expects the record under the key allergy, so the form's value is wrapped here.
  create: (allergy, params) => AllergyFormPageActions.createAllergy({ allergy, params }),
  update: AllergyFormPageActions.updateAllergy,
});
