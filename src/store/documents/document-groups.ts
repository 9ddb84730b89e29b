import { hasLeft } from '../../core/helpers/has-left';
import { sortByCodeThenName, compareByName } from '../../core/helpers/sorting';
import { documentStatuses } from '../../core/lookups/documents';
import { logger } from '../../core/logging/logger';
import { now } from '../../core/time/clock';
import { DocumentRecord } from '../../data/entities/records';
import { groupBy } from '../shared/selector-helpers';
import { DocumentSubject, DocumentVM } from './document-views';

type Dated = Pick<DocumentRecord, 'id' | 'status' | 'dueAt' | 'expiresAt' | 'isCurrentVersion'>;
type Status = keyof typeof documentStatuses;

/** What needs attention comes first. */
export const DOCUMENT_STATUS_GROUPS = [
  'Urgent',
  'Upcoming',
  ...Object.values(documentStatuses).map(({ name }) => name),
] as const;
export type DocumentStatusGroup = (typeof DOCUMENT_STATUS_GROUPS)[number];

const WEEK = 7 * 24 * 3_600_000;
export const DEFAULT_WEEKS = 6;

const isPast = (time: string | null, at: number) => !!time && Date.parse(time) < at;
export const isExpired = ({ expiresAt }: Pick<Dated, 'expiresAt'>, at = now()) => isPast(expiresAt, at);
export const isPastDue = ({ dueAt }: Pick<Dated, 'dueAt'>, at = now()) => isPast(dueAt, at);

const reported = new Set<string>();
/** A document with a status that this version of the app doesn't know counts as not started. */
export function statusOf({ id, status }: Pick<Dated, 'id' | 'status'>): Status {
  if (Object.hasOwn(documentStatuses, status)) return status;
  if (!reported.has(id)) logger.error('Unknown document status', { id, status });
  reported.add(id);
  return 'new';
}

/** The group of a document in lists. `weeks` say how far ahead "Upcoming" looks. */
export function getDocumentStatusGroup(document: Dated, weeks = DEFAULT_WEEKS, at = now()): DocumentStatusGroup {
  const { dueAt, expiresAt, isCurrentVersion } = document;
  const status = statusOf(document);
  const isOpen = status !== 'complete';
  if (isCurrentVersion && (isExpired(document, at) || (isOpen && isPastDue(document, at)))) return 'Urgent';
  const isSoon = (time: string | null) => !!time && Date.parse(time) >= at && Date.parse(time) < at + weeks * WEEK;
  if ((isOpen && isSoon(dueAt)) || isSoon(expiresAt)) return 'Upcoming';
  return documentStatuses[status].name;
}

export interface StatusGroup<T> {
  name: DocumentStatusGroup;
  items: readonly T[];
}

/** In the order of the groups, without empty ones. */
export function groupDocumentsByStatus<T extends Dated>(
  documents: readonly T[],
  weeks?: number,
  at = now(),
): StatusGroup<T>[] {
  const groups = groupBy(documents, (document) => getDocumentStatusGroup(document, weeks, at));
  return DOCUMENT_STATUS_GROUPS.flatMap((name) => (groups[name] ? { name, items: groups[name] } : []));
}

export interface SubjectGroup {
  id: string;
  name: string;
  subject: DocumentSubject;
  items: readonly DocumentVM[];
}

/** By the person or facility that they belong to, in the order of names. */
export function groupDocumentsBySubject(documents: readonly DocumentVM[]): SubjectGroup[] {
  const groups = Object.entries(groupBy(documents, ({ subject }) => subject.id ?? ''));
  return groups
    .map(([id, items]) => {
      const { subject } = items![0]!;
      return { id, name: subject.name, subject, items: sortByCodeThenName(items!) };
    })
    .sort(compareByName);
}

/** For people who have left, only documents that are needed after a resident's death are still tracked. */
export const filterTrackedDocuments = (documents: readonly DocumentVM[]) =>
  documents.filter(({ facilityUser, resident, template }) => {
    if (facilityUser && hasLeft.includes(facilityUser.employmentStatus)) return false;
    if (!resident || resident.statusId === 'active') return true;
    return resident.statusId === 'deceased' && template?.requirement === 'residentDeceased';
  });

/** One document for each batch: its highest version. */
export function latestDocumentVersions<T extends Pick<DocumentRecord, 'batchId' | 'version'>>(documents: readonly T[]) {
  const latest = new Map<string, T>();
  for (const document of documents) {
    const other = latest.get(document.batchId);
    if (!other || document.version > other.version) latest.set(document.batchId, document);
  }
  return [...latest.values()];
}
