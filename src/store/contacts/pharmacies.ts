/*
 * Declares the requests that three contact pages can make, and the selectors that read pharmacies
 * and their phones. Phones are entities of their own, linked by pharmacyId, so finding the phones
 * of one pharmacy takes two steps: selectPharmacy resolves the pharmacy, then its id picks the
 * group from the phone index.
 */
import { createSelector } from '@ngrx/store';
import { PhoneDetails } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { RouterSelectors } from '../../data/session/router.state';
import { selectGroups } from '../shared/indexes';
import { ChangeSome } from '../shared/payloads';
import { selectAllHere } from '../shared/selector-helpers';

interface Phones {
  phones?: readonly PhoneDetails[];
}
/**
 * Both pages that can delete a pharmacy use this one definition, so a change to the toast or the
 * request applies to both.
 */
const deletion = ask.delete('pharmacies', { params: { toast: 'Pharmacy deleted successfully!' } });

export const PharmacyFormPageActions = pageEvents('Pharmacy Form Page', {
  'Create Pharmacy': ask.create<'pharmacies', Phones>('pharmacies', {
    params: { toast: 'Pharmacy created successfully!' },
  }),
  'Update Pharmacy': ask.update<'pharmacies', Phones>('pharmacies'),
});
export const PharmacyInfoPageActions = pageEvents('Pharmacy Info Page', {
  'Delete Pharmacy': deletion,
});
/** The medical professionals and pharmacies of a facility. */
export const FacilityContactsPageActions = pageEvents('Facility Contacts Page', {
  'Fetch Facility': ask.fetch('facilities'),
  'Delete Pharmacy': deletion,
  'Merge Pharmacies': ask.update('pharmacies'),
  'Merge Medical Professionals': ask.update('medicalProfessionals'),
  'Archive Medical Professional': ask.update('medicalProfessionals', {
    payload: paramsProps<ChangeSome<'medicalProfessionals'>>(),
  }),
});

const pharmacies = entitySelectors('pharmacies');
const phones = entitySelectors('pharmacyPhones');
const selectPhonesByPharmacy = selectGroups(phones.selectAll, 'pharmacyId');
/** An id in the URL takes precedence. */
const selectPharmacy = (id?: string) =>
  createSelector(
    pharmacies.selectEntities,
    RouterSelectors.selectParams,
    (all, { pharmacyId }) => all[pharmacyId ?? id ?? ''],
  );

export const PharmacyPhonesSelectors = { ...phones, selectAllGroupedByPharmacyId: selectPhonesByPharmacy };
export const PharmaciesSelectors = {
  ...pharmacies,
  selectCurrentFacilityPharmacies: selectAllHere(pharmacies.selectAll),
  selectPharmacy,
  // The id from the URL decides here too, because the pharmacy is resolved through selectPharmacy.
  // While no pharmacy or no phones are found, the result is an empty list, so callers needn't
  // check for undefined. Each call creates a selector with its own memory, so keep the result
  // instead of calling this on every read.
  selectPharmacyPhones: (id?: string) =>
    createSelector(
      selectPhonesByPharmacy,
      selectPharmacy(id),
      (byPharmacy, pharmacy) => byPharmacy[pharmacy?.id ?? ''] ?? [],
    ),
};
