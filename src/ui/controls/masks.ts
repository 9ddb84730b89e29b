import { MaskitoOptions, maskitoTransform } from '@maskito/core';

/** A way of writing: what the user sees, and which of it the record keeps. */
export interface Mask extends MaskitoOptions {
  keep?: (shown: string) => string;
}

const digit = /\d/;
const three = [digit, digit, digit];
const four = [...three, digit];

/** A pasted "+1 415 555 0123" would lose its last digit for the country's first. */
const withoutCountry = (text: string) => {
  const digits = text.replace(/\D/g, '');
  return digits.length === 11 && digits.startsWith('1') ? digits.slice(1) : text;
};

/** (415) 555-0123, kept as ten digits */
export const phoneMask: Mask = {
  mask: ['(', ...three, ')', ' ', ...three, '-', ...four],
  preprocessors: [({ elementState, data }) => ({ elementState, data: withoutCountry(data) })],
  keep: (shown) => shown.replace(/\D/g, ''),
};
/** 000-00-0000, kept with its dashes */
export const ssnMask: Mask = { mask: [...three, '-', digit, digit, '-', ...four] };

export const masked = (kept: string, mask: Mask) => (kept ? maskitoTransform(kept, mask) : '');
export const phoneText = (digits: string | null | undefined) => masked(digits ?? '', phoneMask);
