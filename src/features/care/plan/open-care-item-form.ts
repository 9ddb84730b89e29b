import type { CarePlanItem } from '../../../data/entities/records';
import type { OverlayService } from '../../../ui/overlay/overlay.service';

export interface CareItemFormInputs {
  residentId: string;
  /** The item to edit. The store has to have its schedules. Without it, a new one is created. */
  carePlanItem?: CarePlanItem;
}

export function openCareItemForm(overlay: OverlayService, inputs: CareItemFormInputs) {
  const load = () => import('./care-item.form');
  return overlay.showModalSingleton<CarePlanItem>(load, inputs);
}
