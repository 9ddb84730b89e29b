import type { FacilityTime } from '../../../core/time/facility-time';
import type { DocumentRecord } from '../../../data/entities/records';
import type { DocumentVM } from '../../../store/documents/document-views';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import type { Completion } from './completion.form';
import { expiryOptions, isRenewed } from './expiry-options';

/** The end of a day there, as the dates of documents are kept: on its last day, a document still holds. */
export const endOfDay = (day: string | null, ft: FacilityTime) =>
  day ? ft.createDate(day).endOf('day').toUTC().toISO() : null;

/** What changes with the answers. A document that is never renewed keeps the date it has. */
export function changesOf(document: DocumentVM, answers: Completion, ft: FacilityTime): Partial<DocumentRecord> {
  const { status, statusChangedAt, expirationStrategy, expiresAt } = answers;
  if (status !== 'complete') return { status };
  const changes = { status, statusChangedAt };
  if (!isRenewed(document)) return changes;
  const chosen = expiryOptions(document, statusChangedAt, ft).find(({ id }) => id === expirationStrategy);
  return { ...changes, expiresAt: endOfDay(chosen?.date?.toISO() ?? expiresAt, ft) };
}

/** Asks what a document needs to be complete. `undefined` when the user leaves. */
export async function askCompletion(
  document: DocumentVM,
  { overlay, ft, includeStatuses = false }: { overlay: OverlayService; ft: FacilityTime; includeStatuses?: boolean },
) {
  const load = () => import('./completion.form');
  const answers = await overlay.showModal<Completion>(load, { document, includeStatuses }, { size: 'sm-tall' });
  return answers && changesOf(document, answers, ft);
}
