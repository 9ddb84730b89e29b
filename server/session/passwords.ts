/*
 * Stores a password as a random salt and its scrypt hash, joined by a dot, and tests later
 * attempts by hashing them with that salt.
 */
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { BadRequest } from '@feathersjs/errors';

const hash = (password: string, salt: string) => scryptSync(password, salt, 32);

/** Same requirements as in the app. */
const good = /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)\S{8,}$/;

export function sealed(password: unknown) {
  if (typeof password !== 'string' || !good.test(password))
    throw new BadRequest('Use at least 8 characters, with an uppercase letter, a lowercase letter and a number');
  const salt = randomBytes(16).toString('hex');
  return `${salt}.${hash(password, salt).toString('hex')}`;
}

export function opens(password: unknown, seal: string | null) {
  // Without a seal, `expected` is undefined and the answer false, before anything is hashed.
  const [salt, expected] = (seal ?? '').split('.');
  return !!expected && timingSafeEqual(hash(String(password), salt!), Buffer.from(expected, 'hex'));
}
