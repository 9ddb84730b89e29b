import { logger } from '../../core/logging/logger';
import { ById } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';

function blobToDataUrl(blob: Blob) {
  return new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

/** What the server is to do with a file that the user has picked. */
export async function uploadAttachedFileActions(file: File) {
  logger.assert(file, 'File is required to upload a file');
  return [{ uploadAttachedFile: { url: await blobToDataUrl(file), filename: file.name } }];
}

interface Upload extends ById {
  changes?: object;
  file: File;
  params?: RequestParams;
}

/** A file travels as an action for the server, along with what else is changed. */
export const withFile = {
  prepare: async ({ id, changes = {}, file, params }: Upload) => {
    const $actions = await uploadAttachedFileActions(file);
    return { id, changes, params: { ...params, query: { ...params?.query, $actions } } };
  },
};

/** The record loses its file, and the server deletes it. */
export const removeFile = ({ id, fileId }: ById & { fileId: string }) => ({
  id,
  changes: { fileId: null },
  params: {
    query: { $actions: [{ removeFile: { fileId } }] },
    loading: { message: 'Removing file...' },
    toast: { message: 'File removed successfully' },
  } as RequestParams,
});
