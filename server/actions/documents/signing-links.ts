import { DateTime, type DurationLikeObject } from 'luxon';
import { everywhere } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';

type Participant = Records['documentParticipants'];

const years = 10 * 365 * 24 * 3600;

/** How long somebody may sign, from now on. */
export const windowOf = (duration: DurationLikeObject = { weeks: 2 }) => DateTime.utc().plus(duration).toISO();

/** Emails the documents to sign, once for each person in a call: with a link that opens all that wait for them. */
export function emailSigningLink(call: Call, facilityUserId: string) {
  call.atEnd(`signing link ${facilityUserId}`, () => {
    const { email } = call.get('facilityUsers', facilityUserId);
    if (!email) return;
    const facility = call.get('facilities', call.session.facilityId);
    // made last, because a renewal ends earlier links
    const token = call.tokens.make('sign-documents', years, { sub: facilityUserId, madeAt: Date.now() });
    call.create('outbox', {
      to: email,
      subject: `Documents from ${facility.displayName || facility.name}`,
      text: 'You have been asked to fill in or sign documents. Open them here.',
      link: `/documents-portal/overview?token=${token}`,
    });
  });
}

/** What the holder of a link takes part in, as long as each may be signed. Nothing, if the link has expired. */
export function openSigningLink(caller: Call, token: unknown): Participant[] {
  const { sub, madeAt } = caller.tokens.open('sign-documents', token);
  const now = new Date().toISOString();
  const open = { facilityUserId: sub, signingTokenExpirationDate: { $gt: now } };
  return caller
    .as(everywhere)
    .list('documentParticipants', open)
    .filter(({ linksSince }) => !linksSince || madeAt >= Date.parse(linksSince));
}
