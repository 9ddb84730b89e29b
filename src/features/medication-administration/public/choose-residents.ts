import type { OverlayService } from '../../../ui/overlay/overlay.service';

/** Lets the user choose one resident ("radio") or several. Resolves to their ids, or to `undefined`. */
export const chooseResidents = (overlay: OverlayService, type: 'checkbox' | 'radio' = 'checkbox') =>
  overlay.showModal<string[] | null>(() => import('../dashboard/resident-picker.modal'), { type });
