import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { FeathersError, NotFound } from '@feathersjs/errors';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Entry } from '../records/relations.ts';

/** The two emails with a one-time link, and how long it works. */
const purposes = {
  'reset-password': { hours: 1, subject: 'Your new password', text: 'Choose a new password here.' },
  signup: {
    hours: 14 * 24,
    subject: 'Your invitation',
    text: 'You have been invited to Verimo. Create your account here.',
  },
};
type Purpose = keyof typeof purposes;

const hash = (secret: string) => createHash('sha256').update(secret).digest('hex');

/** Writes the email. Only the newest link of each purpose works, and only once. */
export function sendLink(caller: Call, user: Entry, purpose: Purpose, facilityId?: string) {
  const call = caller.as(everywhere);
  const { hours, subject, text } = purposes[purpose];
  for (const { id } of call.list('links', { userId: user.id, purpose })) call.remove('links', id);
  const code = randomBytes(4).toString('hex');
  const secret = randomBytes(24).toString('base64url');
  const expiresAt = new Date(Date.now() + hours * 3_600_000).toISOString();
  call.create('links', { userId: user.id, purpose, code, secret: hash(secret), expiresAt });
  // new colleagues know where they will work, and not this app
  const [facility] = facilityId ? call.list('facilities', { id: facilityId }) : [];
  const invitation =
    facility && `${facility.displayName || facility.name} has invited you to Verimo. Create your account here.`;
  const link = `/${purpose}?token=${code}.${secret}${facilityId ? `&facilityId=${facilityId}` : ''}`;
  call.create('outbox', { to: user.email, subject, text: invitation ?? text, link });
}

/**
 * Whether the last email is less than a minute old. Strangers can ask for one, too: they would fill somebody's inbox, and each
 * new link would end the one that its owner has just opened.
 */
export function sentLately(call: Call, user: Entry, purpose: Purpose) {
  const aMinuteAgo = new Date(Date.now() - 60_000).toISOString();
  return call.list('links', { userId: user.id, purpose, createdAt: { $gt: aMinuteAgo } }).length > 0;
}

/** The user who received a link. */
export function holder(call: Call, purpose: Purpose, token: unknown, { evenExpired = false } = {}): Entry {
  const [code = '', secret = ''] = String(token).split('.');
  const link = call
    .list('links', { purpose, code })
    .find((one) => timingSafeEqual(Buffer.from(one.secret), Buffer.from(hash(secret))));
  if (!link) throw new NotFound('This link is no longer valid');
  if (!evenExpired && link.expiresAt <= new Date().toISOString())
    throw new FeathersError('This link has expired', 'ExpiredTokenError', 400, 'expired-token-error', {});
  return call.get('users', link.userId);
}

export function useUp(call: Call, purpose: Purpose, user: Entry) {
  for (const { id } of call.list('links', { userId: user.id, purpose })) call.remove('links', id);
}
