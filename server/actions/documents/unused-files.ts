import { everywhere } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { fieldsOf } from '../../records/relations.ts';
import { internal, keys } from '../../records/table.ts';

/** Where files are named: `fileId`, `imageFileId`. Emails keep none. */
const holders = keys
  .filter((key) => !internal.includes(key))
  .map((key) => ({ key, names: [...fieldsOf(key)].filter((name) => /fileId$/i.test(name)) }))
  .filter(({ names }) => names.length);

/** Removes the file of a record that goes or gets another one, unless it is also somebody's picture or document. */
export function removeUnused(call: Call, fileId: string | null) {
  if (!fileId) return;
  const uses = holders.map(({ key, names }) =>
    call.as(everywhere).count(key, { $or: names.map((name) => ({ [name]: fileId })) } as object),
  );
  if (uses.reduce((sum, one) => sum + one, 0) <= 1) call.removeAll('files', { id: fileId });
}
