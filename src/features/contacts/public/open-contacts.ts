import { MedicalProfessional, Pharmacy, ProposedChange } from '../../../data/entities/records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/* The people and pharmacies that a facility works with, for whoever needs one of them. */

export interface ProfessionalFormInputs {
  /** The one to change. */
  medicalProfessional?: MedicalProfessional | null;
  /** For whom a new one is entered: it becomes theirs. */
  residentId?: string;
  /** What a pharmacy's system would create or change. */
  proposedChange?: Pick<ProposedChange, 'id' | 'action' | 'changes'> | null;
}

/** Answers with the saved one, or with nothing when the user leaves the form or rejects the proposal. */
export const openMedicalProfessionalForm = (overlay: OverlayService, inputs: ProfessionalFormInputs = {}) =>
  overlay.showModal<MedicalProfessional>(
    () => import('./medical-professional.form').then((file) => file.VrmMedicalProfessionalFormPage),
    inputs,
  );

/** Without a pharmacy, a new one is entered. Answers with the saved one, if any. */
export const openPharmacyForm = (overlay: OverlayService, pharmacy?: Pharmacy | null) =>
  overlay.showModal<Pharmacy>(() => import('./pharmacy.form').then((file) => file.VrmPharmacyFormPage), { pharmacy });

/** How to reach somebody, and whom they care for. */
export const openMedicalProfessionalInfo = (overlay: OverlayService, medicalProfessionalId: string) =>
  overlay.showModal<void>(
    () => import('./medical-professional-info.modal').then((file) => file.VrmMedicalProfessionalInfoModal),
    { medicalProfessionalId },
  );
