import { createActionGroup, createSelector } from '@ngrx/store';
import {
  MedicalProfessional,
  MedicalProfessionalPhone,
  PhoneDetails,
  ResidentMedicalProfessional,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { selectParam } from '../shared/route-selectors';
import { ById, Change, New } from '../shared/payloads';
import { keyBy, viewOf } from '../shared/selector-helpers';
import { selectGroups } from '../medications/indexes';
import { ChangeSome } from '../shared/payloads';

interface Phones {
  phones?: readonly PhoneDetails[];
}
export const MedicalProfessionalFormActions = createActionGroup({
  source: 'Medical Professional Form',
  events: {
    /** With a resident it becomes theirs. */
    'Create Medical Professional': paramsProps<New<'medicalProfessionals', Phones & { residentId?: string }>>({
      toast: 'Medical Professional created successfully!',
    }),
    'Update Medical Professional': paramsProps<Change<'medicalProfessionals', Phones>>(),
    'Reject Proposed Change': paramsProps<ChangeSome<'proposedChanges'>>(),
  },
});
export const MedicalProfessionalInfoModalActions = createActionGroup({
  source: 'Medical Professional Info Modal',
  events: { 'Fetch Medical Professional': paramsProps<ById>() },
});
/** Says who cares for a resident. */
export const MedicalProfessionalsManagerActions = createActionGroup({
  source: 'Medical Professionals Manager',
  events: {
    'Load Medical Professionals': paramsProps<object>(),
    'Add Resident Medical Professional':
      paramsProps<Pick<ResidentMedicalProfessional, 'residentId' | 'medicalProfessionalId'>>(),
    'Remove Resident Medical Professional': paramsProps<ById>(),
  },
});
export const MedicalHistoryFormPageActions = createActionGroup({
  source: 'Medical History Form Page',
  events: {
    'Create Medical History': paramsProps<New<'medicalHistories'>>(),
    'Update Medical History': paramsProps<Change<'medicalHistories'>>(),
  },
});

const form = MedicalProfessionalFormActions;
const manager = MedicalProfessionalsManagerActions;

export const medicalProfessionalRequests = [
  ask(form.createMedicalProfessional).create('medicalProfessionals'),
  ask(form.updateMedicalProfessional).update('medicalProfessionals'),
  ask(form.rejectProposedChange).update('proposedChanges'),
  ask(MedicalProfessionalInfoModalActions.fetchMedicalProfessional).fetch('medicalProfessionals'),
  ask(manager.loadMedicalProfessionals).load('medicalProfessionals'),
  ask(manager.addResidentMedicalProfessional).create('residentMedicalProfessionals', {
    prepare: ({ residentId, medicalProfessionalId, params }) => ({
      residentMedicalProfessional: { residentId, medicalProfessionalId },
      params,
    }),
  }),
  ask(manager.removeResidentMedicalProfessional).delete('residentMedicalProfessionals'),
  ask(MedicalHistoryFormPageActions.createMedicalHistory).create('medicalHistories'),
  ask(MedicalHistoryFormPageActions.updateMedicalHistory).update('medicalHistories'),
];

const professionals = entitySelectors('medicalProfessionals');
const phones = entitySelectors('medicalProfessionalPhones');
const links = entitySelectors('residentMedicalProfessionals');
const residents = entitySelectors('residents');

export const MedicalHistoriesSelectors = entitySelectors('medicalHistories');
export const ResidentMedicalProfessionalsSelectors = links;

const selectPhonesByProfessional = selectGroups(phones.selectAll, 'medicalProfessionalId');
export const MedicalProfessionalPhonesSelectors = phones;

const withPhones = viewOf((professional: MedicalProfessional, phones: readonly MedicalProfessionalPhone[] = []) => ({
  ...professional,
  phones,
}));
const ofResident = viewOf(({ id, isPrimary }: ResidentMedicalProfessional, professional: MedicalProfessional) => ({
  ...professional,
  isPrimary,
  residentMedicalProfessionalId: id,
}));
const selectProfessionalsByResident = createSelector(links.selectAll, professionals.selectEntities, (all, byId) => {
  const byResident: Record<string, ReturnType<typeof ofResident>[]> = {};
  for (const link of all) {
    const professional = byId[link.medicalProfessionalId];
    if (professional) (byResident[link.residentId] ??= []).push(ofResident(link, professional));
  }
  return byResident;
});

export const MedicalProfessionalsSelectors = {
  ...professionals,
  selectViewModelsById: createSelector(professionals.selectAll, selectPhonesByProfessional, (all, byProfessional) =>
    keyBy(
      all.map((professional) => withPhones(professional, byProfessional[professional.id])),
      ({ id }) => id,
    ),
  ),
  selectCurrentFacilityMedicalProfessionals: createSelector(
    professionals.selectAll,
    UserSelectors.selectFacilityId,
    (all, here) => all.filter(({ facilityId, archivedAt }) => facilityId === here && !archivedAt),
  ),
  /** Who cares for the resident in the address. */
  selectResidentMedicalProfessionals: createSelector(
    selectProfessionalsByResident,
    selectParam('residentId'),
    (byResident, residentId) => byResident[residentId ?? ''] ?? [],
  ),
  /** Those who care for a resident, and all others. */
  selectMedicalProfessionalsWithResidentId: (residentId: string) =>
    createSelector(professionals.selectAll, selectProfessionalsByResident, (all, byResident) => {
      const theirs = new Set(byResident[residentId]?.map(({ id }) => id));
      return { resident: all.filter(({ id }) => theirs.has(id)), other: all.filter(({ id }) => !theirs.has(id)) };
    }),
  selectResidentsByMedicalProfessionalId: (id: string) =>
    createSelector(links.selectAll, residents.selectEntities, (all, byId) =>
      all.flatMap(({ medicalProfessionalId, residentId }) => (medicalProfessionalId === id && byId[residentId]) || []),
    ),
};
