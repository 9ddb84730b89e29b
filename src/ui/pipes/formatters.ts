import { medicationDose, medicationName, medicationStrength } from '../../core/doses/texts';
import { AddressPart, fullAddress } from '../../core/helpers/full-address';
import { fullName } from '../../core/helpers/person-names';
import { logger } from '../../core/logging/logger';
import { LookupId, lookupValue } from '../../core/lookups/lookups';
import { DateInput, FacilityTime, parseDateTime } from '../../core/time/facility-time';
import { formatDateTime, time12Hour } from '../../core/time/formats';
import { calculateAge, getAmbulatoryStatus } from '../../store/residents/resident-facts';

type Maybe<T> = T | null | undefined;

const SUFFIXES = ['th', 'st', 'nd', 'rd'];
const ordinal = (number: number) => {
  const isTeen = Math.trunc(number / 10) % 10 === 1;
  return number + ((!isTeen && SUFFIXES[number % 10]) || 'th');
};

/** 5 and 6 become 5' 6". */
const feetInches = ({ feet, inches }: { feet: number; inches: number }) => `${feet}' ${inches}"`;

/** A length in feet and inches: 5' 6.9". */
export function lengthInFeet(length: Maybe<number | string>, unit: 'in' | 'cm' = 'in') {
  if (!length) return '';
  const inches = Math.round((Number(length) / (unit === 'cm' ? 2.54 : 1)) * 10) / 10;
  if (Number.isNaN(inches)) {
    logger.warn('convertInchesToFeet: inches is not a number', { length });
    return feetInches({ feet: 0, inches: 0 });
  }
  // rounded before dividing: 71.96 inches are 6' 0", not 5' 12"
  return feetInches({ feet: Math.trunc(inches / 12), inches: Math.round((inches % 12) * 10) / 10 });
}

/** Ten digits, or seven without an area code. Anything else is not formatted as a phone number. */
const phoneNumber = (value: Maybe<string>) => {
  const [, area, exchange, line] = /^(\d{3})?(\d{3})(\d{4})$/.exec((value ?? '').replace(/\D/g, '')) ?? [];
  return line ? `${area ? `(${area}) ` : ''}${exchange}-${line}` : '';
};

/**
 * A day is stored as its start in some time zone: the facility's, a former facility's, or UTC. A birthday is the same day
 * in all of them. For a point in time use `simpleTimestamp` or `facilityDateTime`: its day depends on the zone.
 */
export function dayOf(day: DateInput, ft: FacilityTime) {
  if (typeof day !== 'string') return ft.createDate(day);
  const here = ft.convertDateTime(day);
  return +here === +here.startOf('day') ? here : parseDateTime(day).toUTC();
}

const simpleDate = (day: Maybe<DateInput>, ft: FacilityTime, fallback = '') =>
  day ? formatDateTime(dayOf(day, ft), 'M-d-y') : fallback;

const onClock = (date: Maybe<DateInput>, ft: FacilityTime, pattern: string) =>
  date ? formatDateTime(ft.convertDateTime(date), pattern) : '';

/** Formatters for single values. They return an empty text if the value is missing. */
export const textFormatters = {
  feetInches,
  fullAddress: (address: Parameters<typeof fullAddress>[0], parts?: readonly AddressPart[]) =>
    fullAddress(address, parts),
  fullName,
  gender: (person: Maybe<{ genderId?: LookupId<'genders'> | null }>, short = false) => {
    const name = lookupValue('genders', person?.genderId) ?? '';
    return short ? name.charAt(0) : name;
  },
  ordinal,
  phoneNumber,
  safeRender: (value: unknown, fallback = '-') => String(value ?? '').trim() || fallback,
  simpleDate,
  simpleDateRange: (start: Maybe<DateInput>, end: Maybe<DateInput>, ft: FacilityTime) =>
    start && end ? `${simpleDate(start, ft)} to ${simpleDate(end, ft)}` : '',
  simpleTime: (date: Maybe<DateInput>, ft: FacilityTime) => onClock(date, ft, 'TIME_12'),
  simpleTimestamp: (date: Maybe<DateInput>, ft: FacilityTime) => onClock(date, ft, "M-d-y '@' h:mm a"),
  text: (value: Maybe<string>, fallback = '') => value || fallback,
  time12Hour,
  yesOrNo: (value: unknown) => (value ? 'Yes' : 'No'),
};

export const medicationFormatters = { medicationName, medicationStrength, medicationDose };
export const residentFormatters = { calculateAge, getAmbulatoryStatus };
export const formatters = { ...textFormatters, ...medicationFormatters, ...residentFormatters };
