import { Medication, MedicationSchedule, ProposedChange } from '../../../data/entities/records';
import { OverlayService } from '../../../ui/overlay/overlay.service';

export interface MedicationFormInputs {
  residentId: string;
  /** The medication to change. */
  medication?: Medication;
  /**
   * "edit" corrects a mistake in place, "update" creates a new version, "resume" renews a discontinued prescription.
   */
  action?: 'create' | 'edit' | 'update' | 'resume' | null;
  /** The medication's schedules, by id. */
  existingSchedules?: Readonly<Record<string, MedicationSchedule>>;
  /** The change that a pharmacy's system proposes. */
  proposedChange?: Pick<ProposedChange, 'id' | 'action' | 'changes'>;
}

/** Resolves to the saved medication, or to `undefined` if the user canceled or rejected the proposal. */
export const openMedicationForm = (overlay: OverlayService, inputs: MedicationFormInputs) =>
  overlay.showModal<Medication>(() => import('../form/medication-form.page'), inputs, { size: 'md-tall' });
