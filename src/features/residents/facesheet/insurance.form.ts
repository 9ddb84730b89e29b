/*
 * Describes the form for an insurance as data: its fields, texts, permission and the actions that
 * save it. In each pair of texts the first is for a new record and the second for an existing one.
 */
import { ResidentInsurance } from '../../../data/entities/records';
import { ResidentInsuranceFormPageActions } from '../../../store/residents/resident-records';
import { fields, phone, text } from '../../../ui/forms/fields';
import { recordForm } from '../../../ui/forms/record-form';
import { phoneNumber } from '../../../ui/forms/rules';

export const insuranceForm = recordForm<ResidentInsurance>({
  title: ['Add Insurance', 'Insurance'],
  fields: fields<ResidentInsurance>({
    name: text('Insurance Name', { required: true }),
    memberId: text('Member ID', { required: true }),
    groupNumber: text('Group Number'),
    phoneNumber: phone('Phone Number', { rule: phoneNumber }),
  }),
  permission: 'resident.residents.update',
  saved: ["Resident's insurance created successfully.", "Resident's insurance updated successfully."],
  failed: ["Failed to create the resident's insurance!", "Failed to update the resident's insurance!"],
  // The action expects the record under the name `insurance`, hence the wrapper. `updateInsurance`
  // takes the form's arguments unchanged.
  create: (insurance, params) => ResidentInsuranceFormPageActions.createInsurance({ insurance, params }),
  update: ResidentInsuranceFormPageActions.updateInsurance,
});
