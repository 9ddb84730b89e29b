/**
 * Fields whose values say how the app works, and nothing about the people it is used for. All others leave the device
 * without their values.
 */
const TECHNICAL = new Set(
  `actionId appInfo buildNumber className code currentUrl delay deviceId entity errorStack event eventId eventName
  facilityId fields groupBy isVirtual key level manufacturer method model of operatingSystem orgId osVersion page path
  platform requestId route source stack status step suffix timeout timestamp traceId type url userAction userId verb
  version webViewVersion zone __date __dateTime`.split(/\s+/),
);
const ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** A search for a resident is part of the URL, and links to call or write to somebody have their number or address. */
export const outlineUrls = (text: string) =>
  text
    .replace(/\b(mailto|tel):[^"'<>\\]+/g, '$1:[TEXT]')
    .replace(/([?&][\w.$[\]-]+=)([^&#\s"'<>\\]+)/g, (_, name: string, value: string) =>
      ID.test(value) ? name + value : `${name}[TEXT]`,
    );

/** The app's own errors quote what they could not read. */
export const withoutQuotes = (text: string) => text.replace(/"[^"]*"/g, '"[TEXT]"');

function outlineText(text: string, name: string): unknown {
  if (/^[[{]/.test(text))
    try {
      return JSON.stringify(outline(JSON.parse(text)));
    } catch {
      // only looked like JSON
    }
  if (ID.test(text) || /^\[[A-Z]/.test(text)) return text;
  if (!TECHNICAL.has(name)) return '[TEXT]';
  return outlineUrls(name === 'stack' || name === 'errorStack' ? withoutQuotes(text) : text);
}

/**
 * What outside services may learn of data: its form and its ids. Names of residents, medications and notes stay here,
 * whatever a caller hands over.
 */
export function outline(data: unknown, name = ''): unknown {
  if (typeof data === 'string') return outlineText(data, name);
  if (Array.isArray(data)) return data.map((one) => outline(one, name));
  if (!data || typeof data !== 'object')
    return data == null || TECHNICAL.has(name) ? data : `[${(typeof data).toUpperCase()}]`;
  // the server's errors name residents and medications; those of the app itself have a stack
  const isOwnError = 'stack' in data && !('className' in data);
  return Object.fromEntries(
    Object.entries(data).map(([key, value]) => {
      const isKept = isOwnError && (key === 'message' || key === 'name');
      return [key, isKept ? withoutQuotes(String(value)) : outline(value, key)];
    }),
  );
}
