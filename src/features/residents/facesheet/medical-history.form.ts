/*
 * Describes the form for an entry of the medical history, from its fields to the actions that save
 * it. Texts come in pairs, first for creating, then for updating. The category is required but
 * starts as 'general', so only the name must be filled in.
 */
import { lookups } from '../../../core/lookups/lookups';
import { MedicalHistory } from '../../../data/entities/records';
import { MedicalHistoryFormPageActions } from '../../../store/contacts/medical-professionals';
import { textarea, fields, select, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';

export const medicalHistoryForm = recordForm<MedicalHistory>({
  title: ['Add Medical History', 'Medical History'],
  fields: fields<MedicalHistory>({
    symptom: text('Name', { required: true, placeholder: 'e.g. Migraines' }),
    categoryId: select('Category', lookups.medicalHistoryCategories, { required: true, defaultValue: 'general' }),
    notes: textarea('Notes'),
  }),
  permissionArea: 'resident.medical',
  saved: ['Medical history created successfully!', 'Medical history updated successfully!'],
  failed: ['Failed to create medical history!', 'Failed to update medical history!'],
  // Puts the record under the name that the action expects; the update action needs no such step.
  create: (medicalHistory, params) => MedicalHistoryFormPageActions.createMedicalHistory({ medicalHistory, params }),
  update: MedicalHistoryFormPageActions.updateMedicalHistory,
});
