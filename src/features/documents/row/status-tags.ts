/*
 * Turns a document's status and dates into the one or two pills of a row. The caller supplies the
 * status group; an urgent document gets a single warning, while others get their status and,
 * outside the group 'Complete', the next date that matters.
 */
import { documentStatuses } from '../../../core/lookups/documents';
import type { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import type { DocumentRecord } from '../../../data/entities/records';
import { DocumentStatusGroup, isExpired, statusOf } from '../../../store/documents/document-groups';
import type { IconName } from '../../../ui/components/icon-names';
import type { PillColor } from '../../../ui/states/pill';

export interface StatusTag {
  text: string;
  color: PillColor;
  icon?: IconName;
}
type Dated = Pick<DocumentRecord, 'id' | 'status' | 'dueAt' | 'expiresAt'>;

/** The date that comes first of when a document is due and when it expires. */
function nextDate({ dueAt, expiresAt }: Dated, isComplete: boolean) {
  // A complete document has nothing left to be due, so only its expiry counts, and without one
  // there is no date.
  if (isComplete) return expiresAt ? { word: 'Expires', date: expiresAt } : undefined;
  // Due on the 10th and expiring on the 3rd gives 'Expires'. If both fall on the same moment, the
  // strict comparison lets 'Due' win.
  if (expiresAt && (!dueAt || Date.parse(expiresAt) < Date.parse(dueAt))) return { word: 'Expires', date: expiresAt };
  return dueAt ? { word: 'Due', date: dueAt } : undefined;
}

/** What matters now about a document that stands under a heading: its status, a date, or both. */
export function statusTags(document: Dated, group: DocumentStatusGroup, ft: FacilityTime): StatusTag[] {
  const text = (date: string) => formatDateTime(ft.convertDateTime(date), 'DATE_MED');
  const status = statusOf(document);
  if (group === 'Urgent') {
    // Expiry takes precedence over a missed due date. The assertion on dueAt holds only if a
    // document in 'Urgent' that hasn't expired has a due date, so the group must fit the document.
    const said = isExpired(document)
      ? `Expired on ${text(document.expiresAt!)}`
      : `Past due since ${text(document.dueAt!)}`;
    return [{ text: said, color: 'danger', icon: 'alert-circle' }];
  }
  const tag: StatusTag = { text: documentStatuses[status].name, color: status === 'complete' ? 'success' : 'plain' };
  // Status and group are separate: a complete document under another heading, such as 'Upcoming',
  // still gets its expiry date here.
  const next = group === 'Complete' ? undefined : nextDate(document, status === 'complete');
  if (!next) return [tag];
  // Under 'Upcoming' the text is 'Due' and the date; under other headings it is 'Due on' and the
  // date.
  const preposition = group === 'Upcoming' ? '' : ' on';
  const date: StatusTag = {
    text: `${next.word}${preposition} ${text(next.date)}`,
    color: 'warning',
    icon: 'clock-outline',
  };
  return [tag, date];
}
