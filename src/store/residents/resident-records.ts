/*
 * Gives the pages around one resident their selectors and their requests, for records such as
 * allergies, diagnoses, diets, insurances and contacts. Pages dispatch the events, `ask`
 * determines the kind of call and the record type, and the selectors read the records from the
 * entity state. Where a page's payload differs from what the request takes, the options given to
 * `ask` declare or convert it.
 */
import { Diet, PhoneDetails, ResidentDiet } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, New, ById } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { selectAllByParam } from '../shared/route-selectors';

/* Records on the facesheet of a resident, and the facility's list of diets. */

const allergies = entitySelectors('allergies');
/**
 * `allergies` and `contacts` have constants of their own because the exports below both spread
 * them and build another selector on their `selectAll`.
 */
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

/**
 * What a page passes to move a resident. The facility and the time end up in an action for the
 * server, not in `changes`.
 */
interface Move extends ById {
  toFacilityId: string;
  /** Without it, the resident moves now. */
  movedAt?: string;
  /**
   * Other parameters and query conditions are kept, but `$actions` in the query is replaced by the
   * move.
   */
  params?: RequestParams;
}

/**
 * Removing a diet or a medical professional here deletes the resident's own record of it, in
 * `residentDiets` or `residentMedicalProfessionals`. The diet in the facility's list is not what
 * the request deletes.
 */
export const ResidentFacesheetPageActions = pageEvents('Resident Facesheet Page', {
  'Fetch Resident': ask.fetch('residents'),
  'Get Residents': ask.search('residents'),
  /** `changes` stay empty: the picture travels as an action for the server. */
  'Update Avatar': ask.update('residents'),
  'Move Resident': ask.update('residents', {
    // A move is an update with empty `changes`. For facility 'f2' and no time, the query gets one
    // action, `moveResident`, with `toFacilityId: 'f2'` and `movedAt` undefined. The spreads of
    // `params` also work when the page passes none.
    payload: ({ id, toFacilityId, movedAt, params }: Move) => {
      const $actions = [{ moveResident: { toFacilityId, movedAt, copyLogsSinceMove: false } }];
      return { id, changes: {}, params: { ...params, query: { ...params?.query, $actions } } };
    },
  }),
  'Load Diagnoses': ask.search('diagnoses'),
  'Delete Resident Allergy': ask.delete('allergies'),
  'Delete Resident Diagnosis': ask.delete('diagnoses'),
  'Delete Resident Diet': ask.delete('residentDiets'),
  'Delete Resident Group Member': ask.delete('residentGroupMembers'),
  'Delete Resident Insurance': ask.delete('residentInsurances'),
  'Delete Resident Medical History': ask.delete('medicalHistories'),
  'Remove Resident Medical Professional': ask.delete('residentMedicalProfessionals'),
  'Set Primary Medical Professional': ask.update('residentMedicalProfessionals'),
});

export const AllergyFormPageActions = pageEvents('Allergy Form Page', {
  'Create Allergy': ask.create('allergies'),
  'Update Allergy': ask.update('allergies'),
});
export const DiagnosisFormPageActions = pageEvents('Diagnosis Form Page', {
  'Create Diagnosis': ask.create('diagnoses'),
  'Update Diagnosis': ask.update('diagnoses'),
});
export const ResidentInsuranceFormPageActions = pageEvents('Resident Insurance Form Page', {
  'Create Insurance': ask.create('residentInsurances', {
    payload: paramsProps<{ insurance: New<'residentInsurances'>['residentInsurance'] }>(),
    // The form speaks of `insurance`, while the request takes the record as `residentInsurance`.
    prepare: ({ insurance, params }) => ({ residentInsurance: insurance, params }),
  }),
  'Update Insurance': ask.update('residentInsurances'),
  'Delete Insurance': ask.delete('residentInsurances'),
});

/**
 * Phones are records of their own, `residentContactPhones`, but the form sends them along with the
 * contact, so the payloads for creating and updating one are widened by this type.
 */
interface WithPhones {
  phones?: readonly PhoneDetails[];
}
/**
 * Five events share this request, so each of them shows the same message. A change here affects
 * the form as well as the contacts page.
 */
const contactChange = ask.update<'residentContacts', WithPhones>('residentContacts', {
  params: { toast: 'Contact updated successfully!' },
});

export const ResidentContactFormActions = pageEvents('Resident Contact Form', {
  'Create Resident Contact': ask.create<'residentContacts', WithPhones>('residentContacts', {
    params: {
      toast: 'Contact created successfully!',
    },
  }),
  'Update Resident Contact': contactChange,
});
export const ResidentContactsPageActions = pageEvents('Resident Contacts Page', {
  'Set Primary Contact': contactChange,
  'Set Emergency Contact': contactChange,
  'Set Power of Attorney': contactChange,
  'Set Conservator': contactChange,
  'Delete Resident Contact': ask.delete('residentContacts'),
});

/**
 * Archiving is an update of the diet, so what marks it as archived has to be in the payload of the
 * event. Only 'Delete Diet' sends a delete.
 */
export const DietsListPageActions = pageEvents('Diets List Page', {
  'Load Diets': ask.search('diets'),
  'Load Resident Diets': ask.load('residentDiets'),
  'Archive Diet': ask.update('diets'),
  'Delete Diet': ask.delete('diets'),
});
/**
 * `diet` can also be a list, so one event can create several diets.
 */
export const DietsFormPageActions = pageEvents('Diets Form Page', {
  'Create Diet': ask.create('diets', { payload: paramsProps<{ diet: Partial<Diet> | readonly Partial<Diet>[] }>() }),
  'Update Diet': ask.update('diets'),
});
export const ResidentDietFormPageActions = pageEvents('Resident Diet Form Page', {
  'Load Diets': ask.load('diets'),
  'Create Resident Diet': ask.create('residentDiets', {
    payload: paramsProps<{ residentDiet: Partial<ResidentDiet> | readonly Partial<ResidentDiet>[] }>(),
  }),
  'Update Resident Diet': ask.update('residentDiets'),
});
