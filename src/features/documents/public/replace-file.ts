import type { DocumentRecord } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import { outdatedBy } from '../../../data/server/service';
import { html } from '../../../ui/components/html';
import type { OverlayService } from '../../../ui/overlay/overlay.service';

/**
 * Stores a PDF that was filled in, in place of the one that was opened. If somebody else has stored another one since, the
 * user decides. Resolves to true once it is stored.
 */
export async function replaceFile(
  { id, fileId }: Pick<DocumentRecord, 'id' | 'fileId'>,
  overlay: OverlayService,
  upload: (params: RequestParams) => Promise<unknown>,
): Promise<boolean> {
  let newer: DocumentRecord | undefined;
  let reason = '';
  const done = await upload({
    query: { $seen: { [id]: { fileId } } },
    onError: (error) => {
      [newer] = outdatedBy(error) as DocumentRecord[];
      reason = (error as Error).message;
    },
    errorMessages: { title: 'The file was not saved', skip: () => !!newer },
  });
  if (done || !newer) return !!done;
  const question = html`${reason} Do you want to replace that file with yours?`;
  const options = { title: 'Replace File?', goOn: 'Replace', goBack: 'Keep' };
  return (await overlay.mayGoOn(question, options)) && replaceFile(newer, overlay, upload);
}
