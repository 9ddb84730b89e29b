import { MaskitoOptions, MaskitoPreprocessor, maskitoTransform } from '@maskito/core';

/** A way of writing: what the user sees, and which of it the record keeps. */
export interface Mask extends MaskitoOptions {
  keep?: (shown: string) => string;
}

const digit = /\d/;
const three = [digit, digit, digit];
const four = [...three, digit];

/** A pasted or filled in "+1 415 555 0123" would lose its last digit for the country's first. */
const COUNTRY = /^\D*1\D*(?=(\D*\d){10}\D*$)/;
const withoutCountry: MaskitoPreprocessor = ({ elementState, data }) => {
  const { value } = elementState;
  const own = value.replace(COUNTRY, '');
  return {
    elementState: own === value ? elementState : { value: own, selection: [own.length, own.length] },
    data: data.replace(COUNTRY, ''),
  };
};

/** (415) 555-0123, kept as ten digits */
export const phoneMask: Mask = {
  mask: ['(', ...three, ')', ' ', ...three, '-', ...four],
  preprocessors: [withoutCountry],
  keep: (shown) => shown.replace(/\D/g, ''),
};
/** 000-00-0000, kept with its dashes */
export const ssnMask: Mask = { mask: [...three, '-', digit, digit, '-', ...four] };

export const masked = (kept: string, mask: Mask) => (kept ? maskitoTransform(kept, mask) : '');
