import { createActionGroup, createSelector } from '@ngrx/store';
import { PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { RouterSelectors } from '../../data/session/router.state';
import { UserSelectors } from '../../data/session/user.state';
import { selectAllByParam } from '../shared/route-selectors';
import { ById, Change, New } from '../shared/payloads';
import { selectGroups } from '../medications/indexes';
import { ChangeSome } from '../shared/payloads';

interface Phones {
  phones?: readonly PhoneDetails[];
}
const deletion = () => paramsProps<ById>({ toast: 'Pharmacy deleted successfully!' });

export const PharmacyFormPageActions = createActionGroup({
  source: 'Pharmacy Form Page',
  events: {
    'Create Pharmacy': paramsProps<New<'pharmacies', Phones>>({ toast: 'Pharmacy created successfully!' }),
    'Update Pharmacy': paramsProps<Change<'pharmacies', Phones>>(),
  },
});
export const PharmacyInfoPageActions = createActionGroup({
  source: 'Pharmacy Info Page',
  events: { 'Delete Pharmacy': deletion() },
});
/** The people and pharmacies that a facility works with. */
export const FacilityContactsPageActions = createActionGroup({
  source: 'Facility Contacts Page',
  events: {
    'Fetch Facility': paramsProps<ById>(),
    'Delete Pharmacy': deletion(),
    'Merge Pharmacies': paramsProps<Change<'pharmacies'>>(),
    'Merge Medical Professionals': paramsProps<Change<'medicalProfessionals'>>(),
    'Archive Medical Professional': paramsProps<ChangeSome<'medicalProfessionals'>>(),
  },
});

const contacts = FacilityContactsPageActions;

export const pharmacyRequests = [
  ask(PharmacyFormPageActions.createPharmacy).create('pharmacies'),
  ask(PharmacyFormPageActions.updatePharmacy).update('pharmacies'),
  ask(PharmacyInfoPageActions.deletePharmacy).delete('pharmacies'),
  ask(contacts.fetchFacility).fetch('facilities'),
  ask(contacts.deletePharmacy).delete('pharmacies'),
  ask(contacts.mergePharmacies).update('pharmacies'),
  ask(contacts.mergeMedicalProfessionals).update('medicalProfessionals'),
  ask(contacts.archiveMedicalProfessional).update('medicalProfessionals'),
];

const pharmacies = entitySelectors('pharmacies');
const phones = entitySelectors('pharmacyPhones');
const selectPhonesByPharmacy = selectGroups(phones.selectAll, 'pharmacyId');
/** The address counts before the id that is given. */
const selectPharmacy = (id?: string) =>
  createSelector(
    pharmacies.selectEntities,
    RouterSelectors.selectParams,
    (all, { pharmacyId }) => all[pharmacyId ?? id ?? ''],
  );

export const PharmacyPhonesSelectors = { ...phones, selectAllGroupedByPharmacyId: selectPhonesByPharmacy };
export const PharmaciesSelectors = {
  ...pharmacies,
  selectCurrentFacilityPharmacies: createSelector(pharmacies.selectAll, UserSelectors.selectFacilityId, (all, here) =>
    all.filter(({ facilityId }) => facilityId === here),
  ),
  /** Of the facility in the address. */
  selectFacilityPharmacies: selectAllByParam(pharmacies.selectAll, 'facilityId'),
  selectPharmacy,
  selectPharmacyPhones: (id?: string) =>
    createSelector(
      selectPhonesByPharmacy,
      selectPharmacy(id),
      (byPharmacy, pharmacy) => byPharmacy[pharmacy?.id ?? ''] ?? [],
    ),
};
