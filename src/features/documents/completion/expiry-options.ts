/*
 * Works out the expiry dates a user can choose from when completing a document. The template's
 * schedule gives a length in months and an anchor; the completion day plus that length yields one
 * choice, and the anchor's anniversaries around today yield two more. A value that is missing
 * along the way removes the choices that depend on it, so callers get at least the custom one.
 */
import type { DateTime } from 'luxon';
import { renewalsAround } from '../../../core/documents/renewal';
import { LookupId, LOOKUPS_BY_ID } from '../../../core/lookups/lookups';
import type { FacilityTime } from '../../../core/time/facility-time';
import { formatDateTime } from '../../../core/time/formats';
import type { DocumentVM } from '../../../store/documents/document-views';

export type ExpiryStrategy = 'completion' | 'anchorPrevious' | 'anchorNext' | 'custom';
export interface ExpiryOption {
  id: ExpiryStrategy;
  name: string;
  description: string;
  /** `null`: the user picks the date. */
  date: DateTime | null;
}
type Anchor = LookupId<'documentScheduleAnchors'>;
type Dated = Pick<DocumentVM, 'createdAt' | 'resident' | 'facilityUser' | 'template'>;

/**
 * Needs an entry for each anchor that anchorDay can resolve, or the option's name would read
 * "Previous undefined". The other anchors have no start day, so their label is not shown.
 */
const ANCHOR_LABELS: Partial<Record<Anchor, string>> = {
  documentCreation: 'Document Creation',
  residentAnniversary: 'Anniversary of Admission',
  employeeAnniversary: 'Anniversary of Hire Date',
  residentBirthDate: 'Birth Date',
};

/** Whether a template's documents have to be renewed at all. */
export const isRenewed = ({ template }: Pick<Dated, 'template'>) =>
  (template?.schedule?.renewalInterval ?? 'never') !== 'never';

/**
 * A birth date of 1941-08-03T00:00Z is still August 2 in Los Angeles, so the time is cut off
 * before the day is read. The creation time is a real instant and is passed on whole.
 */
function anchorDay(document: Dated, anchor: Anchor | null | undefined, ft: FacilityTime) {
  // calendar dates are the same day everywhere
  const calendarDay = (day: string | null | undefined) => (day ? ft.createDate(day.slice(0, 10)) : undefined);
  switch (anchor) {
    case 'documentCreation':
      return ft.createDate(document.createdAt);
    case 'residentAnniversary':
      return calendarDay(document.resident?.admissionDate);
    case 'employeeAnniversary':
      return calendarDay(document.facilityUser?.hireDate);
    case 'residentBirthDate':
      return calendarDay(document.resident?.birthDate);
    default:
      return undefined;
  }
}

/** Until when a document can hold that is completed on a day. What can't be calculated is not offered. */
export function expiryOptions(document: Dated, completedOn: string | null, ft: FacilityTime): ExpiryOption[] {
  const { renewalInterval, anchor } = document.template?.schedule ?? {};
  const months = LOOKUPS_BY_ID.documentRenewalIntervals[renewalInterval ?? '']?.months;
  const text = (date: DateTime) => formatDateTime(date, 'DATE_MED');
  // Returns a list of one or none, so that the result below can spread it without checks.
  const option = (id: ExpiryStrategy, name: string, from: DateTime | undefined, date: DateTime | undefined) =>
    from && date
      ? [
          {
            id,
            name: `${name} (${text(from).replaceAll(' ', '\u00a0')})`,
            description: `Expires on: ${text(date)}`,
            date,
          },
        ]
      : [];

  const completed = completedOn ? ft.createDate(completedOn) : undefined;
  const start = months ? anchorDay(document, anchor, ft) : undefined;
  // The assertion on months holds because start is set only when months is.
  const around = start && renewalsAround(start, months!, ft.createDate());
  const label = ANCHOR_LABELS[anchor!];
  // An anchored period ends where the following one begins: for an admission on 2012-06-01 seen
  // from March 2025, the previous anniversary 2024-06-01 expires on 2025-06-01 and the next one on
  // 2026-06-01.
  return [
    ...option('completion', "Document's Completion Date", completed, months ? completed?.plus({ months }) : undefined),
    ...option('anchorPrevious', `Previous ${label}`, around?.previous, around?.next),
    ...option('anchorNext', `Next ${label}`, around?.next, around?.afterNext),
    { id: 'custom', name: 'Custom Expiration', description: 'Choose a date', date: null },
  ];
}
