/*
 * Drops a file's contents on removal; both action names run the same `signFile`.
 */
import type { Area } from '../records/areas.ts';
import { signFile } from '../records/files.ts';

export default {
  records: {
    files: {
      removal: (call, { id }) => call.database.dropContents(id),
      actions: { getUrl: signFile, signFile },
    },
  },
} satisfies Area;
