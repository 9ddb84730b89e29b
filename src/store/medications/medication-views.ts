import { createSelector } from '@ngrx/store';
import {
  FacilityUser,
  MedicalProfessional,
  Medication,
  MedicationSchedule,
  Pharmacy,
} from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { selectParam } from '../shared/route-selectors';
import { viewOf } from '../shared/selector-helpers';
import { MedicationSchedulesSelectors, MedicationsSelectors } from './medications';

const professionals = entitySelectors('medicalProfessionals').selectEntities;
const pharmacies = entitySelectors('pharmacies').selectEntities;
const people = entitySelectors('facilityUsers').selectEntities;

interface Surroundings {
  schedules: readonly MedicationSchedule[];
  prescriber?: MedicalProfessional;
  pharmacy?: Pharmacy;
  creator?: FacilityUser;
}
export type MedicationVM = Medication & Surroundings;

const inOrder = (schedules: readonly MedicationSchedule[] = []) =>
  schedules.toSorted((a, b) => Date.parse(a.dtstart) - Date.parse(b.dtstart));
const vmOf = viewOf(
  (
    medication: Medication,
    {
      schedules,
      prescriber,
      pharmacy,
      creator,
    }: {
      schedules: readonly MedicationSchedule[] | undefined;
      prescriber: MedicalProfessional | undefined;
      pharmacy: Pharmacy | undefined;
      creator: FacilityUser | undefined;
    },
  ): MedicationVM => ({ ...medication, schedules: inOrder(schedules), prescriber, pharmacy, creator }),
);

const selectMedicationVMs = createSelector(
  MedicationsSelectors.selectAll,
  MedicationSchedulesSelectors.selectActiveGroupedBy('medicationId'),
  professionals,
  pharmacies,
  people,
  (all, schedules, professionalsById, pharmaciesById, peopleById) =>
    all.map((medication) => {
      const { id, medicalProfessionalId, pharmacyId, createdBy } = medication;
      return vmOf(medication, {
        schedules: schedules[id],
        prescriber: professionalsById[medicalProfessionalId ?? ''],
        pharmacy: pharmaciesById[pharmacyId ?? ''],
        creator: peopleById[createdBy ?? ''],
      });
    }),
);

/** Medications with their schedules and people. */
export const medicationVMSelectors = {
  selectMedicationVMs,
  /** The current version of the prescription in the URL. */
  selectLatestMedication: createSelector(selectMedicationVMs, selectParam('medicationBatchId'), (all, inAddress) =>
    all.find(({ active, batchId }) => active && batchId === inAddress),
  ),
};
