import type { Prn } from '../../../../data/entities/records';
import type { OverlayService } from '../../../../ui/overlay/overlay.service';
import type { PrnGraph } from '../prn';

export interface GivePrnInputs {
  /** The dose to correct. Without one, a new dose is given. */
  prn?: PrnGraph;
  /** For whom a new dose is, where that is known. */
  residentId?: string;
}

/** Gives a dose as needed, or corrects one. The form saves it and answers with it, or with nothing when the user left. */
export const openGivePrnForm = (overlay: OverlayService, inputs: GivePrnInputs = {}) =>
  overlay.showModal<Prn>(
    () => import('../give-prn.form').then(({ VrmGivePrnFormComponent }) => VrmGivePrnFormComponent),
    {
      ...inputs,
    },
  );
