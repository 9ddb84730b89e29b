import { createActionGroup } from '@ngrx/store';
import { Diet, PhoneDetails, ResidentDiet } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New, search } from '../shared/payloads';

/* What the facesheet shows around a resident, and the facility's list of diets. */

const allergies = entitySelectors('allergies');
const contacts = entitySelectors('residentContacts');

export const AllergiesSelectors = {
  ...allergies,
  selectResidentAllergies: selectAllByParam(allergies.selectAll, 'residentId'),
};
export const DiagnosesSelectors = entitySelectors('diagnoses');
export const DietsSelectors = entitySelectors('diets');
export const ResidentDietsSelectors = entitySelectors('residentDiets');
export const ResidentInsurancesSelectors = entitySelectors('residentInsurances');
export const ResidentContactPhonesSelectors = entitySelectors('residentContactPhones');
export const ResidentContactsSelectors = {
  ...contacts,
  selectCurrentResidentContacts: selectAllByParam(contacts.selectAll, 'residentId'),
};

interface Move extends ById {
  toFacilityId: string;
  movedAt: string;
  params?: RequestParams;
}

export const ResidentFacesheetPageActions = createActionGroup({
  source: 'Resident Facesheet Page',
  events: {
    'Fetch Resident': paramsProps<ById>(),
    'Get Residents': paramsProps<object>(),
    /** `changes` stay empty: the picture travels as an action for the server. */
    'Update Avatar': paramsProps<Change<'residents'>>(),
    'Move Resident': ({ id, toFacilityId, movedAt, params }: Move) => {
      const $actions = [{ moveResident: { toFacilityId, movedAt, copyLogsSinceMove: false } }];
      return { id, changes: {}, params: { ...params, query: { ...params?.query, $actions } } };
    },
    'Load Diagnoses': paramsProps<object>(),
    'Delete Resident Allergy': paramsProps<ById>(),
    'Delete Resident Diagnosis': paramsProps<ById>(),
    'Delete Resident Diet': paramsProps<ById>(),
    'Delete Resident Group Member': paramsProps<ById>(),
    'Delete Resident Insurance': paramsProps<ById>(),
    'Delete Resident Medical History': paramsProps<ById>(),
    'Remove Resident Medical Professional': paramsProps<ById>(),
    'Set Primary Medical Professional': paramsProps<Change<'residentMedicalProfessionals'>>(),
  },
});

export const AllergyFormPageActions = createActionGroup({
  source: 'Allergy Form Page',
  events: {
    'Create Allergy': paramsProps<New<'allergies'>>(),
    'Update Allergy': paramsProps<Change<'allergies'>>(),
  },
});
export const DiagnosisFormPageActions = createActionGroup({
  source: 'Diagnosis Form Page',
  events: {
    'Create Diagnosis': paramsProps<New<'diagnoses'>>(),
    'Update Diagnosis': paramsProps<Change<'diagnoses'>>(),
  },
});
export const ResidentInsuranceFormPageActions = createActionGroup({
  source: 'Resident Insurance Form Page',
  events: {
    'Create Insurance': paramsProps<{ insurance: New<'residentInsurances'>['residentInsurance'] }>(),
    'Update Insurance': paramsProps<Change<'residentInsurances'>>(),
    'Delete Insurance': paramsProps<ById>(),
  },
});

interface WithPhones {
  phones?: readonly PhoneDetails[];
}
const contactUpdated: RequestParams = { toast: 'Contact updated successfully!' };
const contactChange = paramsProps<Change<'residentContacts', WithPhones>>(contactUpdated);

export const ResidentContactFormActions = createActionGroup({
  source: 'Resident Contact Form',
  events: {
    'Create Resident Contact': paramsProps<New<'residentContacts', WithPhones>>({
      toast: 'Contact created successfully!',
    }),
    'Update Resident Contact': contactChange,
  },
});
export const ResidentContactsPageActions = createActionGroup({
  source: 'Resident Contacts Page',
  events: {
    'Set Primary Contact': contactChange,
    'Set Emergency Contact': contactChange,
    'Set Power of Attorney': contactChange,
    'Set Conservator': contactChange,
    'Delete Resident Contact': paramsProps<ById>(),
  },
});

export const DietsListPageActions = createActionGroup({
  source: 'Diets List Page',
  events: {
    'Load Diets': paramsProps<object>(),
    'Load Resident Diets': paramsProps<object>(),
    'Archive Diet': paramsProps<Change<'diets'>>(),
    'Delete Diet': paramsProps<ById>(),
  },
});
export const DietsFormPageActions = createActionGroup({
  source: 'Diets Form Page',
  events: {
    'Create Diet': paramsProps<{ diet: Partial<Diet> | readonly Partial<Diet>[] }>(),
    'Update Diet': paramsProps<Change<'diets'>>(),
  },
});
export const ResidentDietFormPageActions = createActionGroup({
  source: 'Resident Diet Form Page',
  events: {
    'Load Diets': paramsProps<object>(),
    'Create Resident Diet': paramsProps<{ residentDiet: Partial<ResidentDiet> | readonly Partial<ResidentDiet>[] }>(),
    'Update Resident Diet': paramsProps<Change<'residentDiets'>>(),
  },
});

const facesheet = ResidentFacesheetPageActions;
export const residentRecordRequests = [
  ask(facesheet.fetchResident).fetch('residents'),
  ask(facesheet.getResidents).get('residents', search),
  ask(facesheet.updateAvatar).update('residents'),
  ask(facesheet.moveResident).update('residents'),
  ask(facesheet.loadDiagnoses).get('diagnoses', search),
  ask(facesheet.deleteResidentAllergy).delete('allergies'),
  ask(facesheet.deleteResidentDiagnosis).delete('diagnoses'),
  ask(facesheet.deleteResidentDiet).delete('residentDiets'),
  ask(facesheet.deleteResidentGroupMember).delete('residentGroupMembers'),
  ask(facesheet.deleteResidentInsurance).delete('residentInsurances'),
  ask(facesheet.deleteResidentMedicalHistory).delete('medicalHistories'),
  ask(facesheet.removeResidentMedicalProfessional).delete('residentMedicalProfessionals'),
  ask(facesheet.setPrimaryMedicalProfessional).update('residentMedicalProfessionals'),

  ask(AllergyFormPageActions.createAllergy).create('allergies'),
  ask(AllergyFormPageActions.updateAllergy).update('allergies'),
  ask(DiagnosisFormPageActions.createDiagnosis).create('diagnoses'),
  ask(DiagnosisFormPageActions.updateDiagnosis).update('diagnoses'),
  ask(ResidentInsuranceFormPageActions.createInsurance).create('residentInsurances', {
    prepare: ({ insurance, params }) => ({ residentInsurance: insurance, params }),
  }),
  ask(ResidentInsuranceFormPageActions.updateInsurance).update('residentInsurances'),
  ask(ResidentInsuranceFormPageActions.deleteInsurance).delete('residentInsurances'),

  ask(ResidentContactFormActions.createResidentContact).create('residentContacts'),
  ask(ResidentContactFormActions.updateResidentContact).update('residentContacts'),
  ask(ResidentContactsPageActions.setPrimaryContact).update('residentContacts'),
  ask(ResidentContactsPageActions.setEmergencyContact).update('residentContacts'),
  ask(ResidentContactsPageActions.setPowerOfAttorney).update('residentContacts'),
  ask(ResidentContactsPageActions.setConservator).update('residentContacts'),
  ask(ResidentContactsPageActions.deleteResidentContact).delete('residentContacts'),

  ask(DietsListPageActions.loadDiets).get('diets', search),
  ask(DietsListPageActions.loadResidentDiets).load('residentDiets'),
  ask(DietsListPageActions.archiveDiet).update('diets'),
  ask(DietsListPageActions.deleteDiet).delete('diets'),
  ask(DietsFormPageActions.createDiet).create('diets'),
  ask(DietsFormPageActions.updateDiet).update('diets'),
  ask(ResidentDietFormPageActions.loadDiets).load('diets'),
  ask(ResidentDietFormPageActions.createResidentDiet).create('residentDiets'),
  ask(ResidentDietFormPageActions.updateResidentDiet).update('residentDiets'),
];
