import { countMissingSigners } from '../../../core/documents/signing';
import type { DocumentRecord } from '../../../data/entities/records';
import { blobToDataUrl } from '../../../data/files/data-url';
import type { DocumentVM } from '../../../store/documents/document-views';
import type { OverlayService } from '../../../ui/overlay/overlay.service';
import { replacing } from '../../documents/public/replace-file';

/** What can be uploaded. */
export const accepted = 'pdf, image, doc, excel, powerpoint';

/** Tells the server to keep a file with a document. */
export async function uploadQuery(accessToken: string, { id: documentId }: DocumentRecord, file: File) {
  const url = await blobToDataUrl(file);
  return { accessToken, $actions: [{ uploadDocumentFile: { documentId, url, filename: file.name } }] };
}

/** Asks before a paper takes the place of another one. Resolves to true if there is none, or it isn't needed any more. */
export const mayReplace = async ({ fileId }: DocumentRecord, overlay: OverlayService) =>
  !fileId ||
  overlay.mayGoOn(
    'This document already has a file, which would be lost. To add a page, put all pages into one file. Replace it?',
    replacing,
  );

/** Why a visitor can no longer change a document. */
export function closedReason({ isLocked, status, formConfig, participants }: DocumentVM) {
  if (status !== 'complete') {
    if (!isLocked) return undefined;
    const signed = countMissingSigners(formConfig, participants)
      ? 'The facility has not asked for all signatures yet.'
      : 'Everyone who was asked to sign has signed.';
    return `${signed} Nothing can be added for now.`;
  }
  const reason = isLocked ? 'Everyone has signed this document.' : 'This document is complete.';
  return `${reason} Nothing more can be added.`;
}
