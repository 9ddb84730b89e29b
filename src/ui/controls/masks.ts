import { MaskitoOptions, MaskitoPreprocessor, maskitoTransform } from '@maskito/core';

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
/** (415) 555-0123, or 555-0123 without an area code. Stored as digits. */
export const phoneMask: Mask = {
  mask: ({ value }) => (value.replace(/\D/g, '').length === 7 ? local : national),
  preprocessors: [withoutCountry],
  keep: (shown) => shown.replace(/\D/g, ''),
};
/** 000-00-0000, stored with its dashes */
export const ssnMask: Mask = { mask: [...three, '-', digit, digit, '-', ...four] };

export const masked = (kept: string, mask: Mask) => (kept ? maskitoTransform(kept, mask) : '');
