/*
 * Takes a signature for a document and moves the document on to its next status. `sign` checks the
 * document, the answers and the image, finds the role in which the person signs, stores the
 * signature and then counts who is still missing. `pictureOf` decides what counts as a readable
 * image, both here and when a form is printed.
 */
import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import {
  countMissingSigners,
  isUnwritten,
  relevantParticipants,
  signerRolesOf,
} from '../../../src/core/documents/signing.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import { readPng } from '../../records/picture.ts';
import { checkCurrent, checkOpen, formOf, isLocked } from '../documents/versions.ts';
import { checkAnswered, settled } from './initial-data.ts';

const image = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/;
/**
 * Counts the characters of the data URL, not the bytes of the picture. Base64 needs four
 * characters for three bytes, so this allows about 750,000 bytes.
 */
const longest = 1_000_000;

/** `undefined` if it can't be printed. */
export function pictureOf(signatureImage: string) {
  // Covers two failures: text that doesn't match the pattern, where `exec` gives null, and data
  // that `readPng` refuses.
  try {
    return readPng(Buffer.from(image.exec(signatureImage)![1]!, 'base64'));
  } catch {
    return undefined;
  }
}

/** `participantId` says in which of their roles somebody signs. */
export interface Signature {
  signatureImage?: unknown;
  participantId?: unknown;
}

/** Somebody signs where they were asked to: in nobody else's place, and only once. */
export function sign(
  caller: Call,
  { id }: Records['documents'],
  facilityUserId: string | null,
  { signatureImage, participantId }: Signature,
) {
  const call = caller.asServer();
  // Read again instead of using the document passed in, which may date from before the latest
  // answers were stored.
  const document = call.get('documents', id);
  checkOpen(call, document);
  checkCurrent(document);
  checkAnswered(call, document);
  // The length is checked before the image is decoded, so overlong text costs no work.
  if (typeof signatureImage !== 'string' || signatureImage.length > longest || !pictureOf(signatureImage))
    throw new BadRequest('The signature could not be read. Sign again');
  const form = formOf(call, document);
  const roles: readonly string[] = signerRolesOf(form);
  // Somebody with several open roles signs one at a time, in the order of the form's roles, unless
  // `participantId` picks one. Roles already signed drop out, so a second call gets the next.
  const [own] = relevantParticipants(form, call.list('documentParticipants', { documentId: id }))
    .filter((one) => one.facilityUserId === facilityUserId && !one.signedAt && roles.includes(one.role))
    .filter((one) => !participantId || one.id === participantId)
    .sort((a, b) => roles.indexOf(a.role) - roles.indexOf(b.role));
  if (!own) throw new Forbidden('This form is not waiting for your signature');
  if (isUnwritten(form, [own], document))
    throw new Conflict('The facility has not written this plan yet. You can sign it as soon as it has.');

  const signedAt = new Date().toISOString();
  // Has to come before the count below, which reads the participants again and would otherwise
  // find this signature missing.
  call.patch('documentParticipants', own.id, { signedAt, signatureImage });
  // somebody may still have to be invited for another signature
  const isComplete =
    isLocked(call, document) && !countMissingSigners(form, call.list('documentParticipants', { documentId: id }));
  // The document's own `signedAt` is the time of the signature that completed it.
  const status = isComplete ? { status: 'complete' as const, signedAt } : { status: 'signature' as const };
  call.patch('documents', id, { ...settled(call, document), ...status });
}

/** The images by participant, to show them on the form. */
export const signaturesOf = (call: Call, documentId: string) =>
  Object.fromEntries(
    call
      .asServer()
      .list('documentParticipants', { documentId })
      .flatMap((one) => (one.signatureImage ? [[one.id, one.signatureImage]] : [])),
  );
