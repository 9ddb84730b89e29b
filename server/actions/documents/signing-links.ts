import { createHash } from 'node:crypto';
import { Conflict } from '@feathersjs/errors';
import type { DurationLikeObject } from 'luxon';
import { hasLeft } from '../../../src/core/helpers/has-left.ts';
import { fullName } from '../../../src/core/helpers/person-names.ts';
import { everywhere } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import type { Fields } from '../../records/relations.ts';

type Participant = Records['documentParticipants'];

const years = 10 * 365 * 24 * 3600;

/** Until when somebody may sign: to the end of the last day, which is all that they are told of it. */
export const windowOf = (call: Call, duration: DurationLikeObject = { weeks: 2 }) =>
  call.now().plus(duration).endOf('day').toUTC().toISO();

/** Nobody is asked any more to sign the unfinished forms of a resident, except those that are `stillNeeded`. */
export function endTimeToSign(
  call: Call,
  residentId: string,
  endedWith: Participant['endedWith'],
  stillNeeded: (document: Records['documents']) => boolean = () => false,
) {
  const unfinished = call.list('documents', { residentId, status: { $ne: 'complete' } });
  const $in = unfinished.filter((document) => !stillNeeded(document)).map(({ id }) => id);
  const now = new Date().toISOString();
  const open = { documentId: { $in }, signingTokenExpirationDate: { $gt: now } };
  call.asServer().patchAll('documentParticipants', open, { signingTokenExpirationDate: now, endedWith });
}

const untilDue = (call: Call, { dueAt }: Records['documents']) =>
  dueAt && call.inZone(dueAt).endOf('day').toUTC().toISO()!;

/** The first link to a document lasts until the document is due, or longer. */
export function firstWindow(call: Call, document: Records['documents']) {
  const due = untilDue(call, document);
  const usual = windowOf(call)!;
  return due && due > usual ? due : usual;
}

/** Somebody has time to sign again. They need a new link: one that has expired, or was replaced, stays closed. */
export function giveTime(call: Call, { id, facilityUserId }: Participant, signingTokenExpirationDate: string | null) {
  const server = call.asServer();
  server.patch('documentParticipants', id, { signingTokenExpirationDate, endedWith: null });
  server.patch('facilityUsers', facilityUserId, { linksSince: new Date().toISOString() });
}

export const isOver = ({ signingTokenExpirationDate: end }: Participant) => !end || end <= new Date().toISOString();

/** The death or the move was a mistake: links that ended with it open their documents again. */
export function resumeTimeToSign(call: Call, residentId: string, ...reasons: Participant['endedWith'][]) {
  const server = call.asServer();
  const ended = { 'document.residentId': residentId, endedWith: { $in: reasons } };
  for (const { id, documentId } of server.list('documentParticipants', ended))
    server.patch('documentParticipants', id, {
      signingTokenExpirationDate: firstWindow(server, server.get('documents', documentId)),
      endedWith: null,
    });
}

/** Links go on until a corrected due date, unless the time to sign is over, or is a longer one that was given by itself. */
export function followDueDate(call: Call, before: Records['documents'], after: Records['documents']) {
  const [was, due] = [untilDue(call, before), untilDue(call, after)];
  const open = { documentId: after.id, signingTokenExpirationDate: { $gt: new Date().toISOString() } };
  const server = call.asServer();
  for (const { id, signingTokenExpirationDate: end } of server.list('documentParticipants', open))
    if (end === was || (due && end! < due))
      server.patch('documentParticipants', id, { signingTokenExpirationDate: firstWindow(server, after) });
}

/**
 * Where links to sign go: to the address of a person's account, if there is one. The one in the staff list can be changed
 * by colleagues, who could then sign in that person's name.
 */
function addressOf(call: Call, facilityUserId: string) {
  const { email, userId } = call.get('facilityUsers', facilityUserId);
  const [account] = call.as(everywhere).list('users', { id: userId });
  return account?.password ? account.email : email;
}

/** A link opens nothing any more once the address that it went to has been corrected. */
const hashOf = (email: string) => createHash('sha256').update(email.trim().toLowerCase()).digest('base64url');

/** Emails the documents to sign, once for each person in a call: with a link that opens all that wait for them. */
export function emailSigningLink(
  call: Call,
  facilityUserId: string,
  request = 'you have been asked to fill in or sign documents. Open them here.',
) {
  call.atEnd(`signing link ${facilityUserId}`, () => {
    const email = addressOf(call, facilityUserId);
    const person = call.get('facilityUsers', facilityUserId);
    const name = fullName(person);
    if (!email && person.userTypeId === 'documentParticipant')
      throw new Conflict(`${name} has no email address any more. Remove them here, and add them with the new one.`);
    if (!email) return; // colleagues sign without a link
    const facility = call.get('facilities', call.session.facilityId);
    // made last, because a renewal ends earlier links
    const token = call.tokens.make('sign-documents', years, {
      sub: facilityUserId,
      madeAt: Date.now(),
      sentTo: hashOf(email),
    });
    call.create('outbox', {
      to: email,
      subject: `Documents from ${facility.displayName || facility.name}`,
      // several people may read one inbox, and each signs by their own link
      text: `${name}, ${request}`,
      link: `/documents-portal/overview?token=${token}`,
    });
  });
}

function contentOf(call: Call, token: unknown): Fields {
  try {
    return call.tokens.open('sign-documents', token);
  } catch {
    return {}; // to a visitor, a damaged link is no other than an old one
  }
}

/**
 * What the holder of a link takes part in, as long as each may be signed. Nothing, if the link has expired. Staff who
 * have left still sign what is about themselves.
 */
export function openSigningLink(caller: Call, token: unknown): Participant[] {
  const { sub, madeAt, sentTo } = contentOf(caller, token);
  if (!sub) return [];
  const call = caller.as(everywhere);
  const { linksSince, employmentStatus } = call.get('facilityUsers', sub);
  if (linksSince && madeAt < Date.parse(linksSince)) return [];
  // earlier links don't say where they went
  if (sentTo && sentTo !== hashOf(addressOf(call, sub) ?? '')) return [];
  const now = new Date().toISOString();
  const about = hasLeft.includes(employmentStatus) && { 'document.facilityUserId': sub };
  return call.list('documentParticipants', { facilityUserId: sub, signingTokenExpirationDate: { $gt: now }, ...about });
}
