import { logger } from '../../core/logging/logger';
import { blobToDataUrl } from '../../data/files/data-url';
import { ById } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';

/** Actions that upload a picked file. */
export async function uploadAttachedFileActions(file: File) {
  logger.assert(file, 'File is required to upload a file');
  return [{ uploadAttachedFile: { url: await blobToDataUrl(file), filename: file.name } }];
}

interface Upload extends ById {
  changes?: object;
  file: File;
  params?: RequestParams;
}

/** Adds the file to an update as an action for the server, along with other changes. */
export const withFile = {
  prepare: async ({ id, changes = {}, file, params }: Upload) => {
    const $actions = await uploadAttachedFileActions(file);
    return { id, changes, params: { ...params, query: { ...params?.query, $actions } } };
  },
};

/** Removes the file from its record and deletes it. */
export const removeFile = ({ id, fileId }: ById & { fileId: string }) => ({
  id,
  changes: { fileId: null },
  params: {
    query: { $actions: [{ removeFile: { fileId } }] },
    loading: { message: 'Removing file...' },
    toast: { message: 'File removed successfully' },
  } as RequestParams,
});
