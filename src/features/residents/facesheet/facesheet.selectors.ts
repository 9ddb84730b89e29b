import { createSelector } from '@ngrx/store';
import { compareByName, sortByLevel } from '../../../core/helpers/sorting';
import { Diet, ResidentContact, ResidentContactPhone, ResidentDiet } from '../../../data/entities/records';
import { selectGroups } from '../../../store/medication-logs/indexes';
import {
  MedicalHistoriesSelectors,
  MedicalProfessionalsSelectors,
} from '../../../store/medication-logs/medical-professionals';
import { selectOfAddress } from '../../../store/organisation/by-address';
import { ResidentGroupMembersSelectors, ResidentGroupsSelectors } from '../../../store/organisation/resident-groups';
import {
  AllergiesSelectors,
  DiagnosesSelectors,
  DietsSelectors,
  ResidentContactPhonesSelectors,
  ResidentContactsSelectors,
  ResidentDietsSelectors,
  ResidentInsurancesSelectors,
} from '../../../store/organisation/resident-records';
import { viewOf } from '../../../store/organisation/views';

const withPhones = viewOf((contact: ResidentContact, phones: readonly ResidentContactPhone[] = []) => ({
  ...contact,
  phones: [...phones],
}));
export type ContactWithPhones = ReturnType<typeof withPhones>;

const withDiet = viewOf((residentDiet: ResidentDiet, diet?: Diet) => ({ ...residentDiet, name: diet?.name ?? '' }));

interface Levelled {
  name: string;
  levelId: string | null;
}
/** Severe ones first. Where nobody has said how bad it is, it is last, but never left out. */
const bySeverity = <T extends Levelled>(all: readonly T[]) => {
  const sorted = sortByLevel(all);
  return [...sorted, ...all.filter((one) => !sorted.includes(one))];
};

/** What belongs to the resident in the address. */
export const FacesheetSelectors = {
  selectFacesheetAllergies: createSelector(AllergiesSelectors.selectResidentAllergies, bySeverity),
  selectFacesheetDiagnoses: createSelector(selectOfAddress(DiagnosesSelectors.selectAll, 'residentId'), bySeverity),
  selectFacesheetMedicalHistories: selectOfAddress(MedicalHistoriesSelectors.selectAll, 'residentId'),
  selectFacesheetInsurances: selectOfAddress(ResidentInsurancesSelectors.selectAll, 'residentId'),
  selectFacesheetDiets: createSelector(
    selectOfAddress(ResidentDietsSelectors.selectAll, 'residentId'),
    DietsSelectors.selectEntities,
    (all, diets) => all.map((one) => withDiet(one, diets[one.dietId])),
  ),
  /** Memberships, each with the name of its group. */
  selectFacesheetGroups: createSelector(
    selectOfAddress(ResidentGroupMembersSelectors.selectAll, 'residentId'),
    ResidentGroupsSelectors.selectEntities,
    (members, groups) =>
      members.flatMap(({ id, residentGroupId }) => {
        const group = groups[residentGroupId];
        return group ? [{ id, name: group.name }] : [];
      }),
  ),
  selectFacesheetContacts: createSelector(
    ResidentContactsSelectors.selectCurrentResidentContacts,
    selectGroups(ResidentContactPhonesSelectors.selectAll, 'contactId'),
    (contacts, phones) => contacts.map((contact) => withPhones(contact, phones[contact.id])),
  ),
  /** The primary one first. */
  selectFacesheetMedicalProfessionals: createSelector(
    MedicalProfessionalsSelectors.selectResidentMedicalProfessionals,
    (all) => [...all].sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary) || compareByName(a, b)),
  ),
};
export type ResidentProfessional = ReturnType<typeof FacesheetSelectors.selectFacesheetMedicalProfessionals>[number];
