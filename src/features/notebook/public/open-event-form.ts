import type { OverlayService } from '../../../ui/overlay/overlay.service';
import { AnyEvent, EventKind, EVENT_KINDS } from './event-kinds';

interface Inputs {
  /** The resident of a new event. Without it, the form asks. */
  residentId?: string;
  /** The event to edit. */
  event?: AnyEvent;
}

/** Adds or edits an event. Resolves to the saved record. A double tap opens only one form. */
export const openEventForm = <Kind extends EventKind>(overlay: OverlayService, kind: Kind, inputs: Inputs) =>
  overlay.showModalSingleton(EVENT_KINDS[kind].form, inputs, { size: kind === 'incident-report' ? 'lg' : 'md' });
