import { MedicalProfessional, Pharmacy, ProposedChange } from '../../../data/entities/records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/* Opens the forms for medical professionals and pharmacies from other features. */

export interface ProfessionalFormInputs {
  /** The record to edit. Without it, a new one is created. */
  medicalProfessional?: MedicalProfessional | null;
  /** A new professional is linked to this resident. */
  residentId?: string;
  /** The change that a pharmacy's system proposes. */
  proposedChange?: Pick<ProposedChange, 'id' | 'action' | 'changes'> | null;
}

/** Resolves to the saved record, or to `undefined` if the user canceled or rejected the proposal. */
export const openMedicalProfessionalForm = (overlay: OverlayService, inputs: ProfessionalFormInputs = {}) =>
  overlay.showModal<MedicalProfessional>(() => import('./medical-professional.form'), inputs);

/** Without a pharmacy, a new one is created. Resolves to the saved record, if any. */
export const openPharmacyForm = (overlay: OverlayService, pharmacy?: Pharmacy | null) =>
  overlay.showModal<Pharmacy>(() => import('./pharmacy.form'), { pharmacy });

/** Shows contact details and the residents they care for. */
export const openMedicalProfessionalInfo = (overlay: OverlayService, medicalProfessionalId: string) =>
  overlay.showModal<void>(() => import('./medical-professional-info.modal'), { medicalProfessionalId });
