import { Medication } from '../../../data/entities/records';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import type { MedicationFormInputs } from '../form/prescription';

/** Resolves to the saved medication, or to `undefined` if the user canceled or rejected the proposal. */
export const openMedicationForm = (overlay: OverlayService, inputs: MedicationFormInputs) =>
  overlay.showModal<Medication>(() => import('../form/medication-form.page'), inputs, { size: 'md-tall' });
