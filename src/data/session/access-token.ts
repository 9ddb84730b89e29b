import { readJwt } from '../../core/logging/jwt';
import { REGEX_PATTERNS } from '../../core/constants/patterns';

/** The claims of every access token. */
export interface AccessTokenPayload {
  orgId: string;
  facilityId: string;
  facilityUserId: string;
  sub: string;
  iat: number;
  exp: number;
  aud: string;
  iss: string;
  jti: string;
}

const ids = ['orgId', 'facilityId', 'facilityUserId', 'sub'] as const;
const numbers = ['iat', 'exp'] as const;
const words = ['aud', 'iss', 'jti'] as const;

/** The claims of a token, or `null` if it is malformed or has expired. Only the server can verify it. */
export function usablePayload(token: string | null, now = Date.now()): AccessTokenPayload | null {
  const payload = readJwt(token) as unknown as AccessTokenPayload | null;
  const isWhole =
    payload &&
    ids.every((name) => REGEX_PATTERNS.UUID4.test(payload[name])) &&
    numbers.every((name) => typeof payload[name] === 'number') &&
    words.every((name) => typeof payload[name] === 'string');
  return isWhole && payload.exp * 1000 >= now ? payload : null;
}
