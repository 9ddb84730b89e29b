import type { DocumentVM } from '../../../store/documents/document-views';
import type { OverlayService } from '../../../ui/overlay/overlay.service';

/** Opens the list of those who fill in and sign these documents. */
export async function manageParticipants(overlay: OverlayService, documents: readonly DocumentVM[]) {
  const load = () => import('../participants/participant-manager.modal');
  await overlay.showModal(load, { documents }, { size: 'md-tall' });
}
