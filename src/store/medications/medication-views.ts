import { createSelector } from '@ngrx/store';
import { MedicalProfessional, Pharmacy } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { PrescriptionsSelectors, PrescriptionVersion } from './prescriptions';

/** A version of a prescription with its people. Its active schedules are in the order of their start. */
export interface MedicationVM extends PrescriptionVersion {
  prescriber?: MedicalProfessional;
  pharmacy?: Pharmacy;
}

/** Joins the versions of prescriptions with their people. */
export const selectMedicationVMOf = createSelector(
  entitySelectors('medicalProfessionals').selectEntities,
  entitySelectors('pharmacies').selectEntities,
  (professionals, pharmacies) =>
    (version: PrescriptionVersion): MedicationVM => ({
      ...version,
      schedules: version.schedules
        .filter(({ isActive }) => isActive)
        .sort((a, b) => Date.parse(a.dtstart) - Date.parse(b.dtstart)),
      prescriber: professionals[version.medicalProfessionalId ?? ''],
      pharmacy: pharmacies[version.pharmacyId ?? ''],
    }),
);

/** The prescription in the URL as it is today. */
export const selectMedicationFromUrl = createSelector(
  PrescriptionsSelectors.selectFromUrl,
  selectMedicationVMOf,
  (prescription, vmOf) => prescription && vmOf(prescription.version),
);
