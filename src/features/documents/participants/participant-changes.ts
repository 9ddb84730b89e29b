/*
 * Turns the edited lists of participants into the actions that bring the server in line with them.
 * `difference` compares the stored and wanted people of each document, and `participantActions`
 * merges the results of all documents, so that somebody who appears in several is created or
 * notified once.
 */
import { isSameItem, isSamePerson, ParticipantItem, ParticipantLists } from './participant-lists';

const identityOf = ({ firstName, lastName, email }: ParticipantItem) => ({ firstName, lastName, email });

/** How the people of one document differ from those stored: whoever only has another role keeps their record. */
function difference(documentId: string, stored: readonly ParticipantItem[], wanted: readonly ParticipantItem[]) {
  // Starts with everybody whose person and role are no longer wanted. The loop below takes out
  // those who only change roles, and the rest is removed at the end.
  const gone = stored.filter((item) => !wanted.some((other) => isSameItem(item, other)));
  const patch = [] as object[];
  const create = [] as ParticipantItem[];
  for (const item of wanted.filter((item) => !stored.some((other) => isSameItem(item, other)))) {
    // Ann, stored as 'editor' under id 5 and now wanted in another role, is found in `gone` and
    // becomes a patch of record 5. `splice` takes her out, so the record is neither removed nor
    // used for a second role.
    const at = gone.findIndex((other) => isSamePerson(item, other));
    if (at < 0) create.push(item);
    else patch.push({ id: gone.splice(at, 1)[0]!.id, documentParticipant: { role: item.role } });
  }
  const created = create.map((item) => ({
    ...(item.facilityUserId && { facilityUserId: item.facilityUserId }),
    documentId,
    role: item.role,
    signerIdentity: { ...identityOf(item), schemaVersion: 1 },
  }));
  // People without a `facilityUserId` aren't known as users yet; they end up in
  // `createFacilityUsers`.
  const newPeople = create.filter(({ facilityUserId }) => !facilityUserId);
  return { patch, create: created, newPeople, remove: gone.map(({ id }) => id) };
}

/**
 * Keeps the first entry of each person, whatever their roles.
 */
const once = (items: readonly ParticipantItem[]) =>
  items.filter((item, at) => items.findIndex((other) => isSamePerson(item, other)) === at);

interface Scope {
  scope?: 'resident' | 'employee';
  entityId: string | null;
}

/** What the server has to do so that every document has the people shown. Nothing to do gives an empty list. */
export function participantActions(stored: ParticipantLists, wanted: ParticipantLists, { scope, entityId }: Scope) {
  // Goes by the documents in `wanted`: one that is missing there stays untouched, while one with
  // an empty list loses all its participants.
  const changes = Object.entries(wanted).map(([id, items]) => difference(id, stored[id] ?? [], items));
  const all = Object.entries(wanted).flatMap(([documentId, items]) => items.map((item) => ({ documentId, item })));

  const manage = Object.entries({
    create: changes.flatMap(({ create }) => create),
    patch: changes.flatMap(({ patch }) => patch),
    remove: changes.flatMap(({ remove }) => remove),
  }).filter(([, list]) => list.length);
  const facilityUsers = once(changes.flatMap(({ newPeople }) => newPeople)).map(identityOf);
  // One entry with `notify` is enough to include a person, and `documentIds` then names all
  // documents they take part in. The set drops repeats that come from two roles in one document.
  const participants = once(all.flatMap(({ item }) => (item.notify ? item : []))).map((person) => ({
    ...identityOf(person),
    documentIds: [...new Set(all.filter(({ item }) => isSamePerson(item, person)).map(({ documentId }) => documentId))],
  }));
  // Only stored participants can have a token renewed; a newly added one has no id yet and is
  // skipped.
  const participantRenewals = all.flatMap(({ item: { id, renewSigningToken: duration } }) =>
    id && duration ? { id, duration } : [],
  );
  return [
    ...(facilityUsers.length ? [{ createFacilityUsers: { facilityUsers } }] : []),
    ...(manage.length ? [{ manageParticipants: Object.fromEntries(manage) }] : []),
    ...(participants.length ? [{ notifyParticipants: { scope, entityId, participants } }] : []),
    ...(participantRenewals.length ? [{ renewSigningToken: { participantRenewals } }] : []),
  ];
}
