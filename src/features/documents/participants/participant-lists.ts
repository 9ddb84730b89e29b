import { isSameName } from '../../../core/helpers/person-names';
import { missingSigners, signerRolesOf } from '../../../core/documents/signing';
import type { DocumentParticipant } from '../../../data/entities/records';
import type { DocumentVM } from '../../../store/documents/document-views';
import type { Pictured } from '../../../ui/people/avatar';

export type ParticipantRole = DocumentParticipant['role'];

export interface SigningDuration {
  value: number;
  units: 'days' | 'weeks' | 'months' | 'years';
}

export interface ParticipantPerson {
  firstName: string;
  lastName: string;
  email: string;
  /** `null` for somebody who is not known as a user of this facility. */
  facilityUserId: string | null;
  picture?: Pictured;
}

/** A person in one role of one document. */
export interface ParticipantItem extends ParticipantPerson {
  /** Of the stored record, if there is one. */
  id: string | null;
  role: ParticipantRole;
  hasSigned: boolean;
  notify: boolean;
  renewSigningToken: SigningDuration | null;
}

/** The people of each document, by its id. */
export type ParticipantLists = Readonly<Record<string, readonly ParticipantItem[]>>;

const emailOf = ({ email }: ParticipantPerson) => email.trim().toLowerCase();
/** Couples, and doctors of one practice, share an email address. */
export const isSamePerson = (a: ParticipantPerson, b: ParticipantPerson) =>
  emailOf(a) ? emailOf(a) === emailOf(b) && isSameName(a, b) : !emailOf(b) && a.facilityUserId === b.facilityUserId;
export const isSameItem = (a: ParticipantItem, b: ParticipantItem) => a.role === b.role && isSamePerson(a, b);

export const storedItems = ({ participants }: Pick<DocumentVM, 'participants'>): ParticipantItem[] =>
  participants.map(({ id, facilityUserId, facilityUser, signerIdentity, role, hasSigned }) => ({
    id,
    facilityUserId,
    role,
    hasSigned,
    firstName: facilityUser?.firstName ?? signerIdentity?.firstName ?? '',
    lastName: facilityUser?.lastName ?? signerIdentity?.lastName ?? '',
    email: facilityUser?.email ?? signerIdentity?.email ?? '',
    picture: facilityUser,
    notify: false,
    renewSigningToken: null,
  }));

/** Takes over what colleagues have changed on the server, next to the user's own changes. */
export function followStored(
  own: readonly ParticipantItem[],
  before: readonly ParticipantItem[],
  now: readonly ParticipantItem[],
) {
  const kept = own.flatMap((item) => {
    const [old, stored] = [before, now].map((list) => list.find(({ id }) => id !== null && id === item.id));
    if (!old) return item;
    if (!stored) return [];
    const { notify, renewSigningToken } = item;
    // a signature settles the role
    const role = item.role === old.role || stored.hasSigned ? stored.role : item.role;
    return { ...stored, notify, renewSigningToken, role };
  });
  // who has signed in the meantime can't be removed any more
  const added = now.filter(({ id, hasSigned }) => hasSigned || !before.some((old) => old.id === id));
  return [...kept, ...added.filter((item) => !kept.some((other) => isSameItem(other, item)))];
}

/** Adds a person. In several documents, they join those that ask for the role and have nobody in it yet. */
export function addPerson(
  lists: ParticipantLists,
  documents: readonly DocumentVM[],
  person: ParticipantPerson,
  role: ParticipantRole,
): ParticipantLists {
  const added: ParticipantItem = { ...person, id: null, role, hasSigned: false, notify: true, renewSigningToken: null };
  const next = documents.map((document) => {
    const items = lists[document.id] ?? [];
    const isWanted =
      documents.length === 1 ||
      (!items.some((item) => item.role === role) &&
        (role === 'editor' || signerRolesOf(document.formConfig).includes(role)));
    return [document.id, isWanted && !items.some((item) => isSameItem(item, added)) ? [...items, added] : items];
  });
  return { ...lists, ...Object.fromEntries(next) };
}

/** The role that is asked for next: for a signature that nobody has been invited for. */
export function nextRole(lists: ParticipantLists, documents: readonly DocumentVM[]): ParticipantRole {
  const signers = (id: string) => (lists[id] ?? []).map(({ role }) => ({ role, signedAt: null }));
  const [missing] = documents.flatMap(({ id, formConfig }) => missingSigners(formConfig, signers(id)));
  return missing?.[0]!.role ?? 'editor';
}

type Change = Partial<Pick<ParticipantItem, 'role' | 'notify' | 'renewSigningToken'>>;

/** Changes a person in a role, or takes them out, in each of the documents. Who has signed keeps their role and place. */
export function changeItem(
  lists: ParticipantLists,
  documents: readonly Pick<DocumentVM, 'id'>[],
  item: ParticipantItem,
  change: Change | 'remove',
): ParticipantLists {
  const changed = (own: ParticipantItem, others: readonly ParticipantItem[]) => {
    if (!isSameItem(own, item)) return own;
    if (change === 'remove') return own.hasSigned ? own : [];
    const next = { ...own, ...change, role: own.hasSigned ? own.role : (change.role ?? own.role) };
    // nobody is there twice in one role
    return others.some((other) => other !== own && isSameItem(other, next)) ? [] : next;
  };
  const next = documents.map(({ id }) => [id, (lists[id] ?? []).flatMap((own, _, all) => changed(own, all))]);
  return { ...lists, ...Object.fromEntries(next) };
}

export interface ConsolidatedItem extends ParticipantItem {
  /** In how many of the documents the person has this role. */
  participationCount: number;
}

/** Everybody once for each of their roles, over all documents. */
export function consolidated(lists: ParticipantLists): ConsolidatedItem[] {
  const merged: ConsolidatedItem[] = [];
  for (const item of Object.values(lists).flat()) {
    const at = merged.findIndex((other) => isSameItem(other, item));
    const same = merged[at];
    if (!same) merged.push({ ...item, participationCount: 1 });
    else
      merged[at] = {
        ...same,
        hasSigned: same.hasSigned && item.hasSigned,
        notify: same.notify || item.notify,
        renewSigningToken: same.renewSigningToken ?? item.renewSigningToken,
        participationCount: same.participationCount + 1,
      };
  }
  return merged;
}
