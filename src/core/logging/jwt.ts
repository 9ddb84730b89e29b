/** A JWT has three parts; the first two are JSON objects in base64. */
export const looksLikeJwt = (text: string) => /^ey[\w-]*\.ey[\w-]*\.[\w-]*$/.test(text);

const partOf = (token: string, index: number): Record<string, unknown> =>
  JSON.parse(atob(token.split('.')[index]!.replaceAll('-', '+').replaceAll('_', '/')));

/** The claims of a token, without verification: only the server can verify it. */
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

/** Describes a token for diagnosis, without anything that would allow its use. */
export function summarizeJwt(token: string) {
  const claims = readJwt(token) ?? {};
  const { iat, exp, sub } = claims;
  if (typeof iat !== 'number' || typeof exp !== 'number') return undefined;
  const own = Object.fromEntries(Object.entries(claims).filter(([name]) => !REGISTERED.includes(name)));
  const times = { issuedAt: time(iat), expiresAt: time(exp), isExpired: Date.now() > exp * 1000 };
  return { __jwt: true, ...times, ...partOf(token, 0), ...own, userId: sub };
}
