import { EMAIL_DOMAIN_TYPOS } from '../../core/constants/email-domain-typos';
import { REGEX_PATTERNS } from '../../core/constants/patterns';
import { isDoseAtLeast, isDoseAtMost, isNothing } from '../../core/doses/checks';
import { Exact } from '../../core/doses/exact';
import { Measurement } from '../../core/doses/reading';
import { isStrength } from '../../core/doses/package-strength';
import { isValidUsPhoneNumber } from '../../core/helpers/phone-number';

/*
 * Rules for a field's `rule`. Each returns an error message, or nothing if the value is valid. Empty values are not
 * checked; use `required` for those.
 */

/**
 * Returns an error message, or nothing if the value is valid. Declared as a method, so that a rule for texts also
 * accepts ids.
 */
export type Rule<V = any, R = any> = { rule(value: V, record: R): string | false | null | undefined }['rule'];

/** Replaces the message of a rule: `saying('Field can only contain digits', digits)`. */
export const saying =
  <V, R>(message: string, rule: Rule<V, R>): Rule<V, R> =>
  (value, record) =>
    rule(value, record) && message;

const matching =
  (pattern: RegExp, message: string): Rule<string> =>
  (value) =>
    !pattern.test(value) && message;

export const digits = matching(/^\d+$/, 'Must be a whole number');
/** 5, 5/325, 5-10 or 1:1000, without a unit. */
export const medicationStrength = matching(REGEX_PATTERNS.MEDICATION_STRENGTH, 'Invalid amount');
/** Calculated with 0, every dose would be none. */
export const aboveZero: Rule<string> = (value) => isNothing(value) && 'Must be above 0';
/** The strength of a tablet. */
export const strengthAboveZero: Rule<string> = (value) => medicationStrength(value, {}) || aboveZero(value, {});
/** The same for a package or an amount, whose strength can have its own unit: 50 mcg. */
export const ownStrengthAboveZero: Rule<string> = (value) =>
  isStrength(value) ? aboveZero(value, {}) : 'Invalid amount';
/** 90012 or 90012-1234 */
export const postalCode = matching(/^\d+(-\d+)?$/, 'Enter digits, such as 90012 or 90012-1234');
export const zipCode = matching(/^\d{5}(-\d{4})?$/, 'Enter 5 digits, or 9 as in 90012-1234');
/** 5.5, 5-10 or 5% */
export const digitsAndMedCharacters = matching(/^[\d.%-]*$/, 'Invalid characters');
export const tenDigits = matching(/^\d{10}$/, 'Must be a 10 digit phone number');
export const phoneNumber: Rule<string> = (value) => !isValidUsPhoneNumber(value) && 'Must be a valid phone number';

export const notZero: Rule<unknown> = (value) => value === 0 && 'Must not be 0';
/** `divisibleBy(4)`: only quarters. "0.3333" is a third. */
export const divisibleBy =
  (parts: number): Rule<string | number> =>
  (value) => {
    const number = Exact.from(value)?.times(Exact.from(parts)!);
    return !/^[1-9]\d*$/.test(`${number}`) && `Must be a multiple of 1/${parts}`;
  };
export const equal =
  (expected: unknown): Rule =>
  (value) =>
    value !== expected && `Must match ${expected}`;

export const minDose =
  (min: string | null | undefined, measurement: Measurement): Rule<string> =>
  (dose) =>
    !!min && !isDoseAtLeast(dose, min, measurement) && `Must be greater than or equal to ${min}`;
export const maxDose =
  (max: string | null | undefined, measurement: Measurement): Rule<string> =>
  (dose) =>
    !!max && !isDoseAtMost(dose, max, measurement) && `Must be less than or equal to ${max}`;

const WEEKDAYS = ['su', 'mo', 'tu', 'we', 'th', 'fr', 'sa'] as const;
type Weekly = { frequencyTypeId: string | null } & Partial<Record<(typeof WEEKDAYS)[number], boolean | null>>;
/** For the frequency of a schedule. */
export const weekdaysRequired: Rule<string, Weekly> = (frequency, schedule) =>
  frequency === 'weekdays' && !WEEKDAYS.some((day) => schedule[day]) && 'One or more days required';

/** Slips for the usual endings. None of them is an ending of its own, as `co` and `cm` are. */
const ENDING_TYPOS: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries({
    com: 'con cmo comm coom ocm vom xom cim cpm copm',
    net: 'ner nte ent nett nrt',
    org: 'ogr orgg rog ofg prg',
  }).flatMap(([ending, typos]) => typos.split(' ').map((typo) => [typo, ending])),
);

/** `gmial.com` → `gmail.com`, `example.con` → `example.com` */
const domainMeant = (domain: string) =>
  EMAIL_DOMAIN_TYPOS.get(domain) ?? domain.replace(/[^.]+$/, (ending) => ENDING_TYPOS[ending] ?? ending);

function emailComplaint(address: string) {
  const domain = address.split('@')[1] ?? '';
  if (domainMeant(domain) !== domain) return `Did you mean ${domainMeant(domain)}?`;
  return REGEX_PATTERNS.EMAIL.test(address) ? undefined : 'Must contain a valid email e.g. jane@example.org';
}

/** Also finds typical typos: a comma instead of a dot, or a misspelled email provider. */
export const emailAddress: Rule<string> = (value) => {
  const address = value.trim().toLowerCase();
  const complaint = emailComplaint(address);
  if (!complaint) return undefined;
  const [name, ...rest] = address.split('@');
  const domain = rest.join('@').replace(/[`'",|\\/?:;[\]{}()~!@#$%^&*_=+]+/g, '.');
  const corrected = `${name}@${domainMeant(domain)}`;
  return emailComplaint(corrected) ? complaint : `Did you mean ${corrected}?`;
};
