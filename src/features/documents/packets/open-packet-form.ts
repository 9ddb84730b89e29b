import type { DocumentPacket } from '../../../data/entities/records';
import type { DocumentScope } from '../../../store/documents/document-views';
import type { TemplatePacketItem } from '../../../store/documents/packet-views';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { DocumentOwner } from '../person/person-frame';

/** A packet of documents has an owner; a packet of templates is for everybody in a scope. */
export type PacketFormInputs =
  { owner: DocumentOwner; packet?: DocumentPacket } | { scope: DocumentScope; packet?: TemplatePacketItem };

export const openPacketForm = (overlay: OverlayService, inputs: PacketFormInputs) =>
  overlay.showModal(() => import('./packet.form'), inputs);
