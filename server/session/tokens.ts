/*
 * Makes and opens HS256 JSON Web Tokens. `open` computes the signature of the received text again,
 * and reads the claims only if it matches.
 */
import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto';
import { NotAuthenticated } from '@feathersjs/errors';
import type { Fields } from '../records/relations.ts';

const issuer = 'verimo-local-server';
const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');
const header = encode({ alg: 'HS256', typ: 'JWT' });

/** Signed tokens that expire. Each has one purpose: the token in the URL of a file does not sign anyone in. */
export class Tokens {
  /**
   * Read at each signature: a new secret in this object applies at once and ends earlier tokens.
   */
  private readonly keeper: { readonly secret: string };

  constructor(keeper: { readonly secret: string }) {
    this.keeper = keeper;
  }

  make(purpose: string, seconds: number, claims: Fields): string {
    const iat = Math.floor(Date.now() / 1000);
    // The claims come first, so that they can't replace the purpose or the expiry.
    const all = { ...claims, aud: purpose, iss: issuer, jti: randomUUID(), iat, exp: iat + seconds };
    const body = `${header}.${encode(all)}`;
    return `${body}.${this.sign(body)}`;
  }

  open(purpose: string, token: unknown): Fields {
    const [head, body = '', signature = ''] = String(token).split('.');
    const given = Buffer.from(signature);
    const expected = Buffer.from(this.sign(`${head}.${body}`));
    // `timingSafeEqual` throws if the lengths differ.
    const signed = given.length === expected.length && timingSafeEqual(given, expected);
    // After a wrong signature, the empty claims have no `aud`, which leads to the same error as an
    // expired token.
    const claims = signed ? JSON.parse(Buffer.from(body, 'base64url').toString()) : {};
    if (claims.aud !== purpose || claims.exp * 1000 <= Date.now()) throw new NotAuthenticated('Please log in again');
    return claims;
  }

  private sign(text: string) {
    return createHmac('sha256', this.keeper.secret).update(text).digest('base64url');
  }
}
