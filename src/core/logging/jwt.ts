/** Three parts, of which the first two are JSON objects in base64. */
export const looksLikeJwt = (text: string) => /^ey[\w-]*\.ey[\w-]*\.[\w-]*$/.test(text);

const partOf = (token: string, index: number): Record<string, unknown> =>
  JSON.parse(atob(token.split('.')[index]!.replaceAll('-', '+').replaceAll('_', '/')));

/** What a token says, unchecked: only the server can tell whether it is true. */
export function readJwt(token: unknown) {
  try {
    return partOf(token as string, 1);
  } catch {
    return undefined;
  }
}

const time = (seconds: number) =>
  new Date(seconds * 1000).toLocaleString(undefined, {
    timeZone: 'America/Denver',
    dateStyle: 'long',
    timeStyle: 'long',
  });

const REGISTERED = ['iat', 'exp', 'aud', 'iss', 'jti', 'sub'];

/** Tells of a token what helps to find a fault, and nothing that would let anybody use it. */
export function summarizeJwt(token: string) {
  const claims = readJwt(token) ?? {};
  const { iat, exp, sub } = claims;
  if (typeof iat !== 'number' || typeof exp !== 'number') return undefined;
  const own = Object.fromEntries(Object.entries(claims).filter(([name]) => !REGISTERED.includes(name)));
  const times = { issuedAt: time(iat), expiresAt: time(exp), isExpired: Date.now() > exp * 1000 };
  return { __jwt: true, ...times, ...partOf(token, 0), ...own, userId: sub };
}
