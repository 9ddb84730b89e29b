/*
 * Declares the requests for medical professionals and joins the records that belong to them.
 * Phones and residents are stored apart: a phone names its professional, while a separate link
 * record connects a professional with a resident and says whether that one is primary. The
 * selectors group these records by owner and build view models from them. Since the links are
 * records of their own, assigning or removing a professional changes a link and leaves the
 * professional as it is.
 */
import { createSelector } from '@ngrx/store';
import {
  MedicalProfessional,
  MedicalProfessionalPhone,
  PhoneDetails,
  ResidentMedicalProfessional,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, New } from '../../data/requests/page-events';
import { UserSelectors } from '../../data/session/user.state';
import { selectParam } from '../shared/route-selectors';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { selectGroups } from '../shared/indexes';
import { ChangeSome } from '../shared/payloads';

/**
 * Phones are records of their own, but the form sends them within the professional's payload, on
 * creation as well as on update.
 */
interface Phones {
  phones?: readonly PhoneDetails[];
}
export const MedicalProfessionalFormActions = pageEvents('Medical Professional Form', {
  /** With a `residentId`, the resident gets this medical professional. */
  'Create Medical Professional': ask.create('medicalProfessionals', {
    payload: paramsProps<New<'medicalProfessionals', Phones & { residentId?: string }>>({
      toast: 'Medical Professional created successfully!',
    }),
  }),
  'Update Medical Professional': ask.update<'medicalProfessionals', Phones>('medicalProfessionals'),
  'Reject Proposed Change': ask.update('proposedChanges', { payload: paramsProps<ChangeSome<'proposedChanges'>>() }),
});
export const MedicalProfessionalInfoModalActions = pageEvents('Medical Professional Info Modal', {
  'Fetch Medical Professional': ask.fetch('medicalProfessionals'),
});
/** Selects the medical professionals of a resident. */
export const MedicalProfessionalsManagerActions = pageEvents('Medical Professionals Manager', {
  'Load Medical Professionals': ask.load('medicalProfessionals'),
  'Add Resident Medical Professional': ask.create('residentMedicalProfessionals', {
    payload: paramsProps<Pick<ResidentMedicalProfessional, 'residentId' | 'medicalProfessionalId'>>(),
    // Builds the link record from exactly the two ids and keeps `params` outside it, so options of
    // the request don't end up in the record.
    prepare: ({ residentId, medicalProfessionalId, params }) => ({
      residentMedicalProfessional: { residentId, medicalProfessionalId },
      params,
    }),
  }),
  'Remove Resident Medical Professional': ask.delete('residentMedicalProfessionals'),
});
export const MedicalHistoryFormPageActions = pageEvents('Medical History Form Page', {
  'Create Medical History': ask.create('medicalHistories'),
  'Update Medical History': ask.update('medicalHistories'),
});

const professionals = entitySelectors('medicalProfessionals');
const phones = entitySelectors('medicalProfessionalPhones');
const links = entitySelectors('residentMedicalProfessionals');
const residents = entitySelectors('residents');

export const MedicalHistoriesSelectors = entitySelectors('medicalHistories');
export const ResidentMedicalProfessionalsSelectors = links;

const selectPhonesByProfessional = selectGroups(phones.selectAll, 'medicalProfessionalId');
export const MedicalProfessionalPhonesSelectors = phones;

/**
 * A professional without phones has no group in the index; the default turns that into an empty
 * list, so views can loop without a check.
 */
const withPhones = viewOf(
  (professional: MedicalProfessional, { phones = [] }: { phones?: readonly MedicalProfessionalPhone[] }) => ({
    ...professional,
    phones,
  }),
);
/**
 * `id` stays that of the professional. The link's own id is kept as
 * `residentMedicalProfessionalId`, because removing the professional from the resident means
 * deleting the link.
 */
const ofResident = viewOf(
  ({ id, isPrimary }: ResidentMedicalProfessional, { professional }: { professional: MedicalProfessional }) => ({
    ...professional,
    isPrimary,
    residentMedicalProfessionalId: id,
  }),
);
/**
 * Groups by resident in one pass over the links. A professional linked to two residents appears in
 * both groups, as separate view models, since `isPrimary` can differ between them.
 */
const selectProfessionalsByResident = createSelector(links.selectAll, professionals.selectEntities, (all, byId) => {
  const byResident: Record<string, ReturnType<typeof ofResident>[]> = {};
  for (const link of all) {
    const professional = byId[link.medicalProfessionalId];
    // The link and the professional are separate records, so a link can be in the store without
    // its professional. It is skipped then, and shows up once the professional arrives, because
    // the selector also depends on the professionals.
    if (professional) (byResident[link.residentId] ??= []).push(ofResident(link, { professional }));
  }
  return byResident;
});

/**
 * The list for the current facility leaves out archived professionals, but the index by resident
 * doesn't, so a resident's list still shows one who has been archived.
 */
export const MedicalProfessionalsSelectors = {
  ...professionals,
  selectViewModelsById: createSelector(professionals.selectAll, selectPhonesByProfessional, (all, byProfessional) =>
    keyBy(
      all.map((professional) => withPhones(professional, { phones: byProfessional[professional.id] })),
      ({ id }) => id,
    ),
  ),
  selectCurrentFacilityMedicalProfessionals: createSelector(
    professionals.selectAll,
    UserSelectors.selectFacilityId,
    (all, here) => all.filter(({ facilityId, archivedAt }) => facilityId === here && !archivedAt),
  ),
  selectByResident: selectProfessionalsByResident,
  /** The medical professionals of the resident in the URL. */
  selectResidentMedicalProfessionals: createSelector(
    selectProfessionalsByResident,
    selectParam('residentId'),
    (byResident, residentId) => byResident[residentId ?? ''] ?? [],
  ),
  /** The medical professionals of a resident, and all others. */
  selectMedicalProfessionalsWithResidentId: (residentId: string) =>
    createSelector(professionals.selectAll, selectProfessionalsByResident, (all, byResident) => {
      // For a resident without professionals the lookup is `undefined`, which makes an empty set:
      // `resident` is then empty and `other` holds everyone.
      const theirs = new Set(byResident[residentId]?.map(({ id }) => id));
      // Both lists filter the same `all` by the same set, so each professional is in exactly one
      // of them and the store's order is kept. With the professionals 1, 2 and 3 and a link to 2,
      // the result is 2 in `resident` and 1 and 3 in `other`.
      return { resident: all.filter(({ id }) => theirs.has(id)), other: all.filter(({ id }) => !theirs.has(id)) };
    }),
  // `flatMap` adds a resident as one entry and an empty array as none, so links of other
  // professionals and residents who aren't in the store drop out in the same step. Two links to
  // the same resident would list that resident twice.
  selectResidentsByMedicalProfessionalId: (id: string) =>
    createSelector(links.selectAll, residents.selectEntities, (all, byId) =>
      all.flatMap(({ medicalProfessionalId, residentId }) => (medicalProfessionalId === id && byId[residentId]) || []),
    ),
};
