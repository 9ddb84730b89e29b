import { MaskitoOptions, MaskitoPreprocessor, maskitoTransform } from '@maskito/core';
import { readCommas } from '../../core/doses/exact';
import { isOneNumber } from '../../core/helpers/phone-number';

/** How a value is typed, and which part of it is stored. */
export interface Mask extends MaskitoOptions {
  keep?: (shown: string) => string;
}

const digit = /\d/;
const three = [digit, digit, digit];
const four = [...three, digit];

/** Without this, a pasted "+1 415 555 0123" would keep the country code and lose its last digit. */
const COUNTRY = /^\D*1\D*(?=(\D*\d){10}\D*$)/;
const withoutCountry: MaskitoPreprocessor = ({ elementState, data }) => {
  const { value } = elementState;
  const own = value.replace(COUNTRY, '');
  return {
    elementState: own === value ? elementState : { value: own, selection: [own.length, own.length] },
    data: data.replace(COUNTRY, ''),
  };
};

const local = [...three, '-', ...four];
const national = ['(', ...three, ')', ' ', ...local];
const long = Array.from({ length: 30 }, () => digit);
/**
 * (415) 555-0123, or 555-0123 without an area code. Stored as digits. A foreign number keeps all of its digits and its plus,
 * and one with an extension its whole text, so that forms refuse them: as ten digits, they would be the number of somebody
 * else.
 */
export const phoneMask: Mask = {
  mask({ value }) {
    if (!isOneNumber(value)) return /^.*$/;
    const { length } = value.replace(/\D/g, '');
    if (value.trimStart().startsWith('+')) return ['+', ...long];
    return length > 10 ? long : length === 7 ? local : national;
  },
  preprocessors: [withoutCountry],
  // typed digit by digit, a country code is known by the last of them
  keep: (shown) => (isOneNumber(shown) ? shown.replace(/[^\d+]/g, '').replace(/^\+?1(?=\d{10}$)/, '') : shown),
};
/** 1,000 or 5/325. Stored without the commas. */
export const amountMask: Mask = { mask: /^.*$/, keep: readCommas };
/** 000-00-0000, stored with its dashes */
export const ssnMask: Mask = { mask: [...three, '-', digit, digit, '-', ...four] };

export const masked = (kept: string, mask: Mask) => (kept ? maskitoTransform(kept, mask) : '');
