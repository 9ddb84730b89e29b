import { identified } from '../../../core/helpers/merged';
import { nowText } from '../../../core/time/clock';
import type { SettingPart } from '../settings/setting-saver';
import type { AlertRow } from './alerts';

/** Who is alerted: everybody with a role, or one member of staff. */
export interface AlertRecipient {
  id: string;
  type: 'role' | 'user';
}
/** One step of an alert that goes on to others as long as nobody reacts. */
export interface AlertStep {
  id?: string;
  recipients: readonly AlertRecipient[];
  minutes: number | null;
}

/** All that the page of an alert can ask. */
export interface AlertAnswers {
  isOn: boolean;
  rules: readonly AlertStep[];
  recipients: readonly AlertRecipient[];
  days: number | null;
  minutes: number | null;
}

/** The stored value. A reminder has its recipients and minutes in `rule`, and a copy beside it. */
interface Stored extends Partial<Omit<AlertAnswers, 'isOn'>> {
  enabledOn?: string | null;
  rule?: Partial<AlertStep>;
}

/** All answers of an alert, as its setting has them. */
export const storedAnswers = (row: AlertRow, stored?: object) =>
  Object.fromEntries(
    Object.entries(alertParts(row)).map(([name, { read }]) => [name, read(stored)]),
  ) as unknown as AlertAnswers;

/** How an alert keeps its answers in its setting. */
export function alertParts({ code, kind }: AlertRow): {
  [Name in keyof AlertAnswers]: SettingPart<NonNullable<AlertAnswers[Name]>>;
} {
  const asked = (answer: Partial<AlertStep>, stored: Stored) => {
    if (kind !== 'reminder') return { ...stored, ...answer };
    const rule = { recipients: [], minutes: null, ...stored.rule, ...answer };
    return { ...stored, ...rule, rule };
  };
  // what is in the store can't be edited in place
  const read =
    <T>(of: (stored: Stored) => T) =>
    (stored?: Stored) =>
      structuredClone(of(stored ?? {}));
  return {
    isOn: {
      code,
      read: read(({ enabledOn }) => !!enabledOn),
      write: (isOn, stored: Stored) => ({ ...stored, enabledOn: isOn ? nowText() : null }),
    },
    rules: {
      code,
      read: read(({ rules }) => identified(rules ?? [])),
      write: (rules, stored) => ({ ...stored, rules }),
    },
    recipients: {
      code,
      read: read((stored) => (kind === 'reminder' ? stored.rule : stored)?.recipients ?? []),
      write: (recipients, stored) => asked({ recipients }, stored),
    },
    days: { code, read: read(({ days }) => days), write: (days, stored) => ({ ...stored, days }) },
    minutes: {
      code,
      read: read(({ rule }) => rule?.minutes || null),
      write: (minutes, stored) => asked({ minutes }, stored),
    },
  };
}
