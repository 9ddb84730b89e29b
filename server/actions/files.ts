import type { Area } from '../records/areas.ts';
import { signFile } from '../records/files.ts';

export default {
  records: {
    files: {
      rule: (call, file, changed) => void (changed ?? call.database.dropContents(file!.id)),
      actions: { getUrl: signFile, signFile },
    },
  },
} satisfies Area;
