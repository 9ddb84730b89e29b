import type { Prn } from '../../../data/entities/records';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { PrnGraph } from './prn';

export interface GivePrnInputs {
  /** The dose to correct. Without it, a new dose is given. */
  prn?: PrnGraph;
  /** The resident of a new dose, if known. */
  residentId?: string;
}

/** Gives or corrects an as-needed dose. Resolves to the saved dose, or to `undefined` if the user canceled. */
export const openGivePrnForm = (overlay: OverlayService, inputs: GivePrnInputs = {}) =>
  overlay.showModal<Prn>(() => import('./give-prn.form'), {
    ...inputs,
  });
