import { TooManyRequests } from '@feathersjs/errors';
import { counted } from '../../src/core/helpers/plural.ts';
import type { Call } from '../records/call.ts';
import type { Records, WrongPasswords } from '../records/record-types.ts';

type User = Records['users'];

/** Wrong passwords in a row before somebody has to wait. */
const FREE = 10;
/** The longest wait in minutes: on a device where the user has signed in before, and elsewhere. */
const LONGEST = { known: 1, other: 15 };
/** Shared devices are replaced now and then, so the earliest ones are forgotten. */
const DEVICES = 50;

/**
 * Where passwords are entered: at sign-in, or to choose a new one in an open session. Each has its own count, so that
 * strangers can't keep anybody from changing a password, nor do somebody's own sign-ins help who guesses in the session.
 */
type Place = 'wrongPasswords' | 'wrongCurrentPasswords';

/**
 * At sign-in, each device that the user has used before has a count of its own, and all others share one. So nobody is
 * locked out by what others try elsewhere. The id of a device can be copied, so guessing is slow there, too.
 */
const knownDevice = (call: Call, user: User, place: Place) =>
  place === 'wrongPasswords'
    ? user.knownDevices?.find(({ deviceId }) => deviceId && deviceId === call.options['$deviceId'])
    : undefined;

const wrongAt = (call: Call, user: User, place: Place) => {
  const device = knownDevice(call, user, place);
  return (device ? device.wrongPasswords : user[place]) ?? { count: 0, lastAt: '' };
};

/** Makes guessing a password slow: after ten wrong ones the next attempt has to wait for a minute, then two, and so on. */
export function checkWait(call: Call, user: User, place: Place = 'wrongPasswords') {
  const { count, lastAt } = wrongAt(call, user, place);
  if (count < FREE) return;
  const longest = knownDevice(call, user, place) ? LONGEST.known : LONGEST.other;
  const minutes = Math.min(count - FREE + 1, longest) - (Date.now() - Date.parse(lastAt)) / 60_000;
  if (minutes > 0)
    throw new TooManyRequests(`Too many wrong passwords. Try again in ${counted(Math.ceil(minutes), 'minute')}.`);
}

export function countWrong(call: Call, user: User, place: Place = 'wrongPasswords') {
  const { count } = wrongAt(call, user, place);
  setWrong(call, user, place, { count: count + 1, lastAt: new Date().toISOString() });
}

/** After the right password at sign-in. The counts of other places stay, or each sign-in would allow more guesses there. */
export const forgetWrong = (call: Call, user: User) => setWrong(call, user, 'wrongPasswords', null);

/** For a new password: whoever had forgotten the old one doesn't have to wait any more. */
export const forgottenCounts = ({ knownDevices }: User) => ({
  wrongPasswords: null,
  wrongCurrentPasswords: null,
  knownDevices: knownDevices?.map((device) => ({ ...device, wrongPasswords: null })) ?? null,
});

function setWrong(call: Call, user: User, place: Place, wrongPasswords: WrongPasswords | null) {
  const device = knownDevice(call, user, place);
  if (!device) return call.patch('users', user.id, { [place]: wrongPasswords });
  const knownDevices = user.knownDevices!.map((one) => (one === device ? { ...one, wrongPasswords } : one));
  return call.patch('users', user.id, { knownDevices });
}

export function rememberDevice(call: Call, userId: string, facilityId: string) {
  const deviceId: unknown = call.options['$deviceId'];
  const known = call.get('users', userId).knownDevices ?? [];
  const device = known.find((one) => one.deviceId === deviceId);
  if (typeof deviceId !== 'string' || device?.facilityId === facilityId) return;
  const knownDevices = device
    ? known.map((one) => (one === device ? { ...one, facilityId } : one))
    : [...known, { deviceId, facilityId, wrongPasswords: null }].slice(-DEVICES);
  call.patch('users', userId, { knownDevices });
}
