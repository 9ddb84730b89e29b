import { lookups, lookupValue } from '../../../core/lookups/lookups';
import { Allergy } from '../../../data/entities/records';
import { AllergyFormPageActions } from '../../../store/organisation/resident-records';
import { area, choice, fields, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';

export const allergyForm = recordForm<Allergy>({
  title: ({ typeId }) => `${lookupValue('allergyTypes', typeId)} Allergy`,
  fields: fields<Allergy>({
    name: text('Name', { needed: true, example: 'e.g. Peanuts' }),
    typeId: choice('Type', lookups.allergyTypes, { needed: true, start: 'general', icons: true }),
    levelId: choice('Severity Level', lookups.allergyLevels, { needed: true, start: 'mild' }),
    notes: area('Notes'),
  }),
  may: 'resident.medical',
  saved: ['Allergy added successfully!', 'Allergy updated successfully!'],
  failed: ['Failed to add allergy!', 'Failed to update allergy!'],
  create: (allergy, params) => AllergyFormPageActions.createAllergy({ allergy, params }),
  update: AllergyFormPageActions.updateAllergy,
});
