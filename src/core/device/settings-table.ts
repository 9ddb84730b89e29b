import { logger } from '../logging/logger';

/** Parses a JSON text. Any other text is the value itself. */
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

/** Everything that this device remembers after the app is closed. */
export const SETTINGS = {
  DASHBOARD_CARETASKS_SHOWCOMPLETED: flag(true),
  DASHBOARD_PRNS_SHOWCOMPLETED: flag(true),
  MAIN_MENU_COLLAPSED: flag(false),
  ACCESS_TOKEN: text,
  /** The push token that is registered on the server for the signed-in user. */
  FCM_TOKEN: text,
  /** Ids of users who have turned push messages off on this device. */
  PUSH_DECLINED_BY: setting<readonly string[]>([], texts),
  /** The version whose release notes the user has read last. */
  RELEASE_NOTES_APP_VERSION: text,
  /** Email addresses that signed in on this device before. */
  EMAILS_ON_THIS_DEVICE: setting<readonly string[]>([], texts),
  LAST_USED_EMAIL: text,
  VIEWS__ROUTINE_MEDICATIONS__GROUP_BY: setting<'time' | 'resident'>('time', textOrJson),
  FILTERS__MEDICATION_ORDERS_LIST_PAGE: setting<object>({}, fields),
};

export type SettingName = keyof typeof SETTINGS;
export type SettingValue<Name extends SettingName> = (typeof SETTINGS)[Name]['initial'];
