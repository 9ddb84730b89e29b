import { lookups } from '../../../core/lookups/lookups';
import { Diagnosis } from '../../../data/entities/records';
import { DiagnosisFormPageActions } from '../../../store/organisation/resident-records';
import { area, choice, fields, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';

export const diagnosisForm = recordForm<Diagnosis>({
  title: ['Add Diagnosis', 'Diagnosis'],
  fields: fields<Diagnosis>({
    name: text('Name', { needed: true, example: "e.g. Alzheimer's" }),
    levelId: choice('Severity Level', lookups.diagnosisLevels, { needed: true, start: 'mild' }),
    notes: area('Notes'),
  }),
  may: 'resident.medical',
  saved: ['Diagnosis added successfully!', 'Diagnosis updated successfully!'],
  failed: ['Failed to add diagnosis!', 'Failed to update diagnosis!'],
  create: (diagnosis, params) => DiagnosisFormPageActions.createDiagnosis({ diagnosis, params }),
  update: DiagnosisFormPageActions.updateDiagnosis,
});
