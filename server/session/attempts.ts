import { TooManyRequests } from '@feathersjs/errors';
import { counted } from '../../src/core/helpers/plural.ts';
import type { Call } from '../records/call.ts';
import type { Records } from '../records/record-types.ts';

type User = Records['users'];

/** Wrong passwords in a row before somebody has to wait, and the longest wait in minutes. */
const FREE = 10;
const LONGEST = 15;
/** Shared devices are replaced now and then, so the earliest ones are forgotten. */
const DEVICES = 50;

/**
 * Where passwords are entered: at sign-in, or to choose a new one in an open session. Each has its own count, so that
 * strangers can't keep anybody from changing a password, nor do somebody's own sign-ins help who guesses in the session.
 */
type Place = 'wrongPasswords' | 'wrongCurrentPasswords';

/**
 * Makes guessing a password slow: after ten wrong ones the next attempt has to wait for a minute, then two, and so on.
 * At sign-in, devices on which the user has signed in before don't wait, so that nobody can lock out a colleague.
 */
export function checkWait(call: Call, user: User, place: Place = 'wrongPasswords') {
  const isKnown = place === 'wrongPasswords' && user.knownDevices?.includes(call.options['$deviceId']);
  const { count, lastAt } = user[place] ?? { count: 0, lastAt: '' };
  if (count < FREE || isKnown) return;
  const minutes = Math.min(count - FREE + 1, LONGEST) - (Date.now() - Date.parse(lastAt)) / 60_000;
  if (minutes > 0)
    throw new TooManyRequests(`Too many wrong passwords. Try again in ${counted(Math.ceil(minutes), 'minute')}.`);
}

export function countWrong(call: Call, user: User, place: Place = 'wrongPasswords') {
  const count = (user[place]?.count ?? 0) + 1;
  call.patch('users', user.id, { [place]: { count, lastAt: new Date().toISOString() } });
}

export function rememberDevice(call: Call, userId: string) {
  const deviceId: unknown = call.options['$deviceId'];
  const known = call.get('users', userId).knownDevices ?? [];
  if (typeof deviceId !== 'string' || known.includes(deviceId)) return;
  call.patch('users', userId, { knownDevices: known.concat(deviceId).slice(-DEVICES) });
}
