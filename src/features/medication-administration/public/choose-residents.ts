import type { OverlayService } from '../../../ui/overlay/overlay.service';

/** Lets the user choose one resident ("radio") or several. Answers with their ids, or with nothing. */
export const chooseResidents = (overlay: OverlayService, type: 'checkbox' | 'radio' = 'checkbox') =>
  overlay.showModal<string[] | null>(
    () => import('../dashboard/resident-picker.modal').then(({ VrmResidentPickerModal }) => VrmResidentPickerModal),
    { type },
  );
