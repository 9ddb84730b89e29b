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

/** Whether a token is whole. Only the server can tell whether it is still valid: this device's clock may be wrong. */
export function isWhole(token: string | null) {
  const payload = readJwt(token) as unknown as AccessTokenPayload | null;
  return (
    !!payload &&
    ids.every((name) => REGEX_PATTERNS.UUID4.test(payload[name])) &&
    numbers.every((name) => typeof payload[name] === 'number') &&
    words.every((name) => typeof payload[name] === 'string')
  );
}
