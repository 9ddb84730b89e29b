import { isSame } from '../../src/core/helpers/merged.ts';
import { logDetails } from '../../src/core/logs/log-types.ts';
import { mayKeepAll } from '../session/session.ts';
import type { Call } from './call.ts';
import { listsOf } from './parts.ts';
import type { Key, Records } from './record-types.ts';
import { fieldsOf, stamps, type Fields } from './relations.ts';
import { isTimeField } from './table.ts';

/** What somebody is named for: a field with their id, and the fields that they answer for. */
interface Words<Type extends Key = any> {
  by: keyof Records[Type];
  said: readonly string[];
}

const fieldsBut = <Type extends Key>(key: Type, ...others: (keyof Records[Type] & string)[]) =>
  [...fieldsOf(key)].filter((name) => ![...stamps, 'editedBy', 'editedAt', ...others].includes(name));

/** They say where a log belongs, and not what somebody has seen. */
const links = ['residentId', 'careTaskId', 'medicationTaskId', 'prnId', 'batchId'] as never[];
const logs = Object.values(logDetails).map(({ table }) => [
  table,
  [{ by: 'recordedBy', said: fieldsBut(table, ...links) }],
]);

/** The first author of a record is the one beside whom its editor is named. */
const words: { [Type in Key]?: readonly Words<Type>[] } = {
  ...Object.fromEntries(logs),
  careTasks: [{ by: 'completedBy', said: ['currentState', 'completedAt', 'careTaskOmittedReasonId', 'omittedNotes'] }],
  medicationMars: [{ by: 'performedBy', said: ['state', 'performedAt', 'omittedMedicationId'] }],
  prns: [
    { by: 'givenBy', said: ['medicationId', 'givenAt', 'reason', 'amountNotes'] },
    { by: 'responseBy', said: ['response', 'responseNotes', 'responseAt'] },
  ],
  incidentReports: [
    {
      by: 'recordedBy',
      // an approval and the comments of a supervisor are nobody else's words
      said: fieldsBut(
        ...(['incidentReports', 'status', 'approvedBy', 'approvedAt', 'submittedAt'] as const),
        ...(['licenseeComments', 'notes', 'notificationRecipients'] as const),
      ),
    },
  ],
  announcements: [{ by: 'createdBy', said: ['subject', 'body'] }],
  announcementReplies: [{ by: 'createdBy', said: ['body'] }],
  medicationInventoryItems: [
    {
      by: 'createdBy',
      // whoever gives doses from a package changes these
      said: fieldsBut(
        ...(['medicationInventoryItems', 'medicationId', 'itemNumber', 'isCurrent', 'isEmpty', 'emptyOn'] as const),
        ...(['medicationOrderItemId', 'dispensedAmount', 'endedNeed', 'hasPrescribedStrength'] as const),
      ),
    },
  ],
  medicationDestructionItems: [
    {
      by: 'createdBy',
      said: fieldsBut('medicationDestructionItems', 'status', 'medicationDestructionId', 'omittedMedicationId'),
    },
  ],
};

/** An unticked box says the same as one that nobody has seen. */
const plain = (value: unknown) => (value === false ? null : value);

/**
 * Whoever changes what somebody else is named for is named, too, and so is whoever records something in a colleague's name.
 * If somebody takes over the words of a colleague as their own, that colleague stays named.
 */
export function nameEditor({ session, options }: Call, key: Key, before: Fields | null, after: Fields, body: Fields) {
  const [first, ...others] = words[key] ?? [];
  if (!first) return;
  const { facilityUserId: user, isServer } = session;
  const isDated = fieldsOf(key).has('editedAt');
  if (!before && !isServer) Object.assign(after, { editedBy: null, ...(isDated && { editedAt: null }) });
  // a new author starts without an editor
  if (!after[first.by] || (!isServer && before && before[first.by] !== after[first.by])) after['editedBy'] = null;
  if (mayKeepAll(session) || !user) return;
  const isNew = (name: string) => !isSame(plain(before?.[name]), plain(after[name]));
  // clients send a list, such as what was seen on the skin, only if it has changed
  const hasNewLists = [...Object.keys(listsOf(key)), 'residents'].some(
    (name) => name in { ...body, ...options.$relations },
  );
  for (const { by, said } of [first, ...others]) {
    const [was, is] = [before?.[by], after[by]];
    const isEdited = said.some(isNew) || (by === first.by && hasNewLists);
    if (before && isEdited && isDated) after['editedAt'] = new Date().toISOString();
    if (!is || (!isEdited && was === is)) continue;
    const remains = (name: string) => !isTimeField(name) && plain(after[name]) && !isNew(name);
    if (is !== user) after['editedBy'] = user;
    else if (was && was !== is && said.some(remains)) after['editedBy'] = was;
  }
}
