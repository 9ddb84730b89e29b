import { logger } from '../logging/logger';

/** The value in a JSON text. A text that is no JSON is the value itself. */
function textOrJson(text: string) {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function texts(text: string): string[] {
  const parsed = textOrJson(text);
  if (Array.isArray(parsed) && parsed.every((item) => typeof item === 'string'))
    return [...new Set(parsed.map((item) => item.trim()))];
  logger.error('Parsed json is not an array of strings', { parsed, value: text });
  return [];
}

function fields(text: string): object {
  const parsed = textOrJson(text);
  return parsed && typeof parsed === 'object' ? parsed : {};
}

const setting = <Value>(initial: Value, parse: (text: string) => Value) => ({ initial, parse });
const flag = (initial: boolean) => setting(initial, (text) => text === 'true');
const text = setting<string | null>(null, textOrJson);

/** All that this device remembers after the app was closed. */
export const SETTINGS = {
  DASHBOARD_CARETASKS_SHOWCOMPLETED: flag(true),
  DASHBOARD_PRNS_SHOWCOMPLETED: flag(true),
  MAIN_MENU_COLLAPSED: flag(false),
  ACCESS_TOKEN: text,
  /** The push token that the signed-in user has on the server. */
  FCM_TOKEN: text,
  /** The version whose release notes were read last. */
  RELEASE_NOTES_APP_VERSION: text,
  /** Who signed in here before. */
  EMAILS_ON_THIS_DEVICE: setting<readonly string[]>([], texts),
  LAST_USED_EMAIL: text,
  VIEWS__ROUTINE_MEDICATIONS__GROUP_BY: setting<'time' | 'resident'>('time', textOrJson),
  FILTERS__MEDICATION_ORDERS_LIST_PAGE: setting<object>({}, fields),
};

export type SettingName = keyof typeof SETTINGS;
export type SettingValue<Name extends SettingName> = (typeof SETTINGS)[Name]['initial'];
