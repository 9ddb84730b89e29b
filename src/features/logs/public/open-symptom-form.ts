import type { Symptom } from '../../../data/entities/records';
import type { OverlayService } from '../../../ui/overlay/overlay.service';

/** Adds to the facility's list of seizure symptoms, or changes one of them. */
export function openSymptomForm(overlay: OverlayService, symptom?: Symptom) {
  const load = () => import('../forms/symptom.form');
  return overlay.showModalSingleton<Symptom>(load, { symptom });
}
