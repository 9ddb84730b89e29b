import { LoggerConfig } from './config';

/** Personal fields. They are masked in production. */
const PERSONAL = new Map(
  Object.entries({
    NAME: ['firstName', 'middleName', 'lastName', 'displayName'],
    GENDER: ['genderId'],
    ADDRESS: ['address1', 'address2', 'city', 'postalCode', 'zipCode'],
    RELIGION: ['religion'],
    IDENTIFIER: ['ssn', 'licensingId'],
    PHONE_NUMBER: ['number'],
    DATE: ['birthDate', 'deceasedAt'],
  }).flatMap(([kind, names]) => names.map((name) => [name, `[${kind}]`] as const)),
);

/** Secret fields in any spelling: `newPassword`, `signupToken`, `FCM_TOKEN`. The answers of a form are medical. */
const SECRET = /(password|token|formData)$/i;

/** Patterns that mask secrets inside longer texts, mostly URLs. */
const HIDDEN: [RegExp, string][] = [
  // signatures, pictures and documents that are uploaded as data URLs
  [/data:(\w+\/[\w.+-]+)[^,\s]*,[^\s"'<>)\\]*/g, '[FILE $1]'],
  [/(?<![\w-])(?:ey[\w-]+\.ey[\w-]+\.[\w-]*|[\w-]+:APA91b[\w-]+)/g, '[TOKEN]'],
  // a signed URL gives access to its file; the key is part of the path here, and a parameter in other storages
  [/(\/files\/)[^/\s"'\\]+(?=\/)/g, '$1[TOKEN]'],
  [/((?:password|token|signature|credential|\bsig)(?:=|%3D))(?:(?!%26)[^&#\s"'<>\\])+/gi, '$1[TOKEN]'],
  // JSON within a text
  [/(?<!\\)(\\*")(\w*(?:password|token))\1(\s*:\s*)\1[^]*?(?<!\\)\1/gi, '$1$2$1$3$1[TOKEN]$1'],
];

export function maskText(text: string): string {
  try {
    if (/^[[{]/.test(text)) return JSON.stringify(mask(JSON.parse(text)));
  } catch {
    // only looked like JSON
  }
  return HIDDEN.reduce((masked, [pattern, replacement]) => masked.replace(pattern, replacement), text);
}

/** What replaces a field's value if its name marks it as secret or personal. */
export function maskField(name: string, value: unknown, showPersonal = false): string | undefined {
  if (value == null) return undefined;
  const secret = SECRET.exec(name)?.[1];
  if (secret) return `[${secret.toUpperCase()}]`;
  return showPersonal || LoggerConfig.activeEnvironment !== 'production' ? undefined : PERSONAL.get(name);
}

/**
 * Copies plain data and masks what must not leave the browser. Everything that is sent to outside services passes
 * through here.
 */
export function mask<Data>(data: Data): Data;
export function mask(data: unknown): unknown {
  if (typeof data === 'string') return maskText(data);
  if (Array.isArray(data)) return data.map(mask);
  if (Object.prototype.toString.call(data) !== '[object Object]') return data;
  return Object.fromEntries(
    Object.entries(data as object).map(([name, value]) => [name, maskField(name, value) ?? mask(value)]),
  );
}
