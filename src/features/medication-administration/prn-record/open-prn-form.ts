import type { Prn } from '../../../data/entities/records';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { PrnGraph } from '../prn/prn';
import type { UpdatePrn } from './response';

/** Opens the form to correct a recorded dose. Resolves to the saved dose. */
export const openPrnForm = (overlay: OverlayService, prn: PrnGraph, update: UpdatePrn) =>
  overlay.showModal<Prn>(() => import('./prn.form'), { prn, update }, { size: 'md-tall' });

/** Records or corrects the response to a dose. Closes once the server has saved it. */
export const openResponse = (overlay: OverlayService, prn: PrnGraph, update: UpdatePrn) =>
  overlay.showModal<Prn>(() => import('./response.form'), { prn, update }, { size: 'sm-tall' });
