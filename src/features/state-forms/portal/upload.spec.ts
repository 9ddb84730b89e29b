/*
 * Checks what closedReason tells a visitor about a document in review, for different sets of
 * signed and unsigned participants.
 */
import { getDigitalFormByStateAndUseFor } from '../../../core/documents/digital-forms';
import { isFormLocked } from '../../../core/documents/signing';
import type { DocumentVM } from '../../../store/documents/document-views';
import { closedReason } from './upload';

describe('closedReason', () => {
  const formConfig = getDigitalFormByStateAndUseFor('US-CA', 'telecommunications-device-notification');
  const signed = (role: string) => ({ role, signedAt: '2026-01-05T10:00:00.000Z' });
  const asked = (role: string) => ({ role, signedAt: null });

  // In the second row the residentRep has not signed, yet a reason is expected: the form counts as
  // locked while a signer is still missing among the participants.
  it.each([
    ['others are still to sign', [signed('resident'), asked('facilityRep')], undefined],
    ['a signature was never asked for', [signed('resident'), asked('residentRep')], 'not asked for all signatures yet'],
    ['all have signed', [signed('resident'), signed('facilityRep')], 'Everyone who was asked to sign has signed.'],
  ])('says what a document waits for: %s', (_, people, text) => {
    const participants = people as unknown as DocumentVM['participants'];
    // Worked out by the real signing rules, not set by hand, so the cases also show that lock and
    // reason fit together.
    const isLocked = isFormLocked(formConfig, participants);
    const reason = closedReason({ formConfig, participants, isLocked, status: 'review' } as DocumentVM);
    if (text) expect(reason).toContain(text);
    else expect(reason).toBeUndefined();
  });
});
