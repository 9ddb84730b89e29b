import { endedSignatures } from '../../../core/documents/signing';
import { fullName } from '../../../core/helpers/person-names';
import type { DocumentVM } from '../../../store/documents/document-views';
import { html } from '../../../ui/components/html';
import type { OverlayService } from '../../../ui/overlay/overlay.service';

/** What to know before a document gets another file, or loses it; empty if nobody has signed it. */
export function endedByFile({ formConfig, participants }: DocumentVM) {
  const names = endedSignatures(formConfig, participants, ['scan']).map((one) => fullName(one.signerIdentity));
  return names.length
    ? html`This document was already signed. These signatures will end: <b>${names.join(', ')}</b>.`
    : '';
}

/** Asks before another file ends signatures. */
export async function mayEndSignatures(document: DocumentVM, overlay: OverlayService) {
  const ended = endedByFile(document);
  const options = { title: 'Document Already Signed', goOn: 'Save File', goBack: 'Go Back' };
  return !ended || overlay.mayGoOn(ended, options);
}
