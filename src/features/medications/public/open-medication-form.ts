import { Medication, MedicationSchedule, ProposedChange } from '../../../data/entities/records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

export interface MedicationFormInputs {
  residentId: string;
  /** The one to change. */
  medication?: Medication;
  /**
   * "edit" corrects a mistake in place, "update" makes a new version of a prescription that changed, "resume" takes a
   * discontinued one up again.
   */
  action?: 'create' | 'edit' | 'update' | 'resume' | null;
  /** The medication's schedules, by id. */
  existingSchedules?: Readonly<Record<string, MedicationSchedule>>;
  /** What a pharmacy's system would create or change. */
  proposedChange?: Pick<ProposedChange, 'id' | 'action' | 'changes'>;
}

/** Answers with the saved medication, or with nothing when the user leaves the form or rejects the proposal. */
export const openMedicationForm = (overlay: OverlayService, inputs: MedicationFormInputs) =>
  overlay.showModal<Medication>(
    () => import('../form/medication-form.page').then(({ VrmMedicationFormPage }) => VrmMedicationFormPage),
    inputs,
    { size: 'md-tall' },
  );
