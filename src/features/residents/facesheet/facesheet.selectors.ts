/*
 * Joins the separately stored records of the resident in the URL into the lists that the facesheet
 * shows. Contacts get their phone numbers, diets and memberships get names, and each kind of list
 * that needs an order is sorted here. A last selector names linked records that the store lacks,
 * which makes the page load again.
 */
import { createSelector } from '@ngrx/store';
import { byUrgency } from '../../../core/helpers/contact-order';
import { compareByName, sortByLevel } from '../../../core/helpers/sorting';
import { Diet, ResidentContact, ResidentContactPhone, ResidentDiet } from '../../../data/entities/records';
import { selectGroups } from '../../../store/shared/indexes';
import {
  MedicalHistoriesSelectors,
  MedicalProfessionalsSelectors,
  ResidentMedicalProfessionalsSelectors,
} from '../../../store/contacts/medical-professionals';
import { selectAllByParam } from '../../../store/shared/route-selectors';
import { ResidentGroupMembersSelectors, ResidentGroupsSelectors } from '../../../store/residents/resident-groups';
import {
  AllergiesSelectors,
  DiagnosesSelectors,
  DietsSelectors,
  ResidentContactPhonesSelectors,
  ResidentContactsSelectors,
  ResidentDietsSelectors,
  ResidentInsurancesSelectors,
} from '../../../store/residents/resident-records';
import { viewOf } from '../../../store/shared/selector-helpers';

/**
 * A contact without any numbers has no group in the index, so phones defaults to an empty list.
 * The copy turns the readonly array into a mutable one, as the type of the contact form requires.
 */
const withPhones = viewOf(
  (contact: ResidentContact, { phones = [] }: { phones?: readonly ResidentContactPhone[] }) => ({
    ...contact,
    phones: [...phones],
  }),
);
/**
 * Derived from the function, so the type follows whatever the join returns.
 */
export type ContactWithPhones = ReturnType<typeof withPhones>;

/**
 * A diet that isn't in the store yet keeps its row with an empty name. Memberships differ: without
 * their group they are left out.
 */
const withDiet = viewOf((residentDiet: ResidentDiet, { diet }: { diet?: Diet }) => ({
  ...residentDiet,
  name: diet?.name ?? '',
}));

/**
 * The least that bySeverity needs, so that allergies and diagnoses can share it.
 */
interface Levelled {
  name: string;
  levelId: string | null;
}
/** Severe ones first, those without a severity last. */
const bySeverity = <T extends Levelled>(all: readonly T[]) => {
  // May leave out records without a level, so the next line compares its result with the full
  // list.
  const sorted = sortByLevel(all);
  // Appends whatever the sorting left out. If a severe, an unrated and a mild record come in and
  // sorted holds the severe and the mild one, the unrated one ends up last. includes compares by
  // identity, so this relies on sortByLevel returning the same objects and not copies.
  return [...sorted, ...all.filter((one) => !sorted.includes(one))];
};

/**
 * The plain links, needed by selectUnknown to find ids of professionals that have no record.
 */
const selectLinks = selectAllByParam(ResidentMedicalProfessionalsSelectors.selectAll, 'residentId');
const selectDiets = selectAllByParam(ResidentDietsSelectors.selectAll, 'residentId');
/**
 * Used twice: for the list of groups and for the search for missing ones.
 */
const selectMemberships = selectAllByParam(ResidentGroupMembersSelectors.selectAll, 'residentId');

/** Records of the resident in the URL. */
export const FacesheetSelectors = {
  selectFacesheetAllergies: createSelector(AllergiesSelectors.selectResidentAllergies, bySeverity),
  selectFacesheetDiagnoses: createSelector(selectAllByParam(DiagnosesSelectors.selectAll, 'residentId'), bySeverity),
  selectFacesheetMedicalHistories: selectAllByParam(MedicalHistoriesSelectors.selectAll, 'residentId'),
  selectFacesheetInsurances: selectAllByParam(ResidentInsurancesSelectors.selectAll, 'residentId'),
  selectFacesheetDiets: createSelector(selectDiets, DietsSelectors.selectEntities, (all, diets) =>
    all.map((one) => withDiet(one, { diet: diets[one.dietId] })),
  ),
  /** Memberships with the names of their groups. */
  selectFacesheetGroups: createSelector(selectMemberships, ResidentGroupsSelectors.selectEntities, (members, groups) =>
    members.flatMap(({ id, residentGroupId }) => {
      // Undefined if the group hasn't been loaded. flatMap then drops the membership, since it
      // would have no name to show, while selectUnknown still reports its group.
      const group = groups[residentGroupId];
      return group ? [{ id, name: group.name }] : [];
    }),
  ),
  selectFacesheetContacts: createSelector(
    ResidentContactsSelectors.selectCurrentResidentContacts,
    selectGroups(ResidentContactPhonesSelectors.selectAll, 'contactId'),
    (contacts, phones) =>
      contacts.toSorted(byUrgency).map((contact) => withPhones(contact, { phones: phones[contact.id] })),
  ),
  /** The primary one first. */
  selectFacesheetMedicalProfessionals: createSelector(
    MedicalProfessionalsSelectors.selectResidentMedicalProfessionals,
    (all) => [...all].sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary) || compareByName(a, b)),
  ),
  /**
   * Ids of linked records that aren't in the store. When a colleague links a professional, diet or group, the live
   * event contains only its id.
   */
  selectUnknown: createSelector(
    selectLinks,
    MedicalProfessionalsSelectors.selectEntities,
    selectDiets,
    DietsSelectors.selectEntities,
    selectMemberships,
    ResidentGroupsSelectors.selectEntities,
    (links, professionals, residentDiets, diets, memberships, groups) =>
      [
        ...links.map((link) => link.medicalProfessionalId).filter((id) => !professionals[id]),
        ...residentDiets.map(({ dietId }) => dietId).filter((id) => !diets[id]),
        ...memberships.map(({ residentGroupId }) => residentGroupId).filter((id) => !groups[id]),
      ].join(),
  ),
};
/**
 * The type of one element of the list, including the id of the link that the contact list needs
 * for its actions.
 */
export type ResidentProfessional = ReturnType<typeof FacesheetSelectors.selectFacesheetMedicalProfessionals>[number];
