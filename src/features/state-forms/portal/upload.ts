import type { DocumentRecord } from '../../../data/entities/records';
import { blobToDataUrl } from '../../../data/files/data-url';

/** What can be uploaded. */
export const accepted = 'pdf, image, doc, excel, powerpoint';

/** Tells the server to keep a file with a document. */
export async function uploadQuery(accessToken: string, { id: documentId }: DocumentRecord, file: File) {
  const url = await blobToDataUrl(file);
  return { accessToken, $actions: [{ uploadDocumentFile: { documentId, url, filename: file.name } }] };
}

/** Why a visitor can no longer change a document. */
export function closedReason({ isLocked, status }: { isLocked: boolean; status: DocumentRecord['status'] }) {
  if (status !== 'complete')
    return isLocked ? 'Everyone who was asked to sign has signed. Nothing can be added for now.' : undefined;
  const reason = isLocked ? 'Everyone has signed this document.' : 'This document is complete.';
  return `${reason} Nothing more can be added.`;
}
