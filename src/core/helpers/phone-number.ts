/** Not "555-0123 ext. 456" or "555-0123 / 0124". Copied numbers may have invisible characters. */
export const isOneNumber = (text: string) => !/[^\d\s()+.\p{Pd}\p{Cf}]/u.test(text);

/** Accepts ten digits in any notation, optionally after a 1 or +1. Area and exchange codes can't begin with 0 or 1. */
export const isValidUsPhoneNumber = (text: string) =>
  isOneNumber(text) && /^(\+?1)?([2-9]\d\d){2}\d{4}$/.test(text.replace(/[^\d+]/g, ''));
