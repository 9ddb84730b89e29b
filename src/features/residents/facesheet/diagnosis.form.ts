/*
 * Describes the form that adds or edits a diagnosis: its fields, texts, permission area and the
 * store actions that save it.
 */
import { lookups } from '../../../core/lookups/lookups';
import { Diagnosis } from '../../../data/entities/records';
import { DiagnosisFormPageActions } from '../../../store/residents/resident-records';
import { textarea, choice, fields, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * In each pair of texts the first is for adding and the second for editing. A new diagnosis starts
 * with the level mild.
 */
export const diagnosisForm = recordForm<Diagnosis>({
  title: ['Add Diagnosis', 'Diagnosis'],
  fields: fields<Diagnosis>({
    name: text('Name', { required: true, placeholder: "e.g. Alzheimer's" }),
    levelId: choice('Severity Level', lookups.diagnosisLevels, { required: true, defaultValue: 'mild' }),
    notes: textarea('Notes'),
  }),
  permissionArea: 'resident.medical',
  saved: ['Diagnosis added successfully!', 'Diagnosis updated successfully!'],
  failed: ['Failed to add diagnosis!', 'Failed to update diagnosis!'],
  // Puts the form's value under the key diagnosis, where the action expects it.
  create: (diagnosis, params) => DiagnosisFormPageActions.createDiagnosis({ diagnosis, params }),
  update: DiagnosisFormPageActions.updateDiagnosis,
});
