import { rightFor } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import { storeFile } from '../../records/files.ts';
import type { Reader } from '../../records/reader.ts';
import { removeUnused } from './unused-files.ts';

type WithFile = 'documents' | 'documentTemplates';
const fileOf = (reader: Reader, { fileId }: { fileId: string | null }) =>
  fileId ? { file: reader.list('files', { id: fileId })[0] } : {};

/** Stores a file of a record and removes it, but never one that belongs to another record. */
export const fileActions = (key: WithFile) => ({
  /** Whoever sees the record sees the name of its file, and nobody else does. */
  nests: ['file'],
  news: { created: fileOf, patched: fileOf },
  actions: {
    uploadAttachedFile(
      call: Call,
      { id, code }: { id: string; code: string | null },
      { url, filename }: { url: string; filename: string },
    ) {
      call.patch(key, id, { fileId: storeFile(call, url, filename, rightFor({ code })).id });
    },
  },
  instead: {
    removeFile(call: Call, { fileId }: { fileId: string }, { id }: { id: string | null }) {
      const entry = call.get(key, id, { fileId });
      removeUnused(call, fileId);
      return call.patch(key, entry.id, { fileId: null });
    },
  },
});
