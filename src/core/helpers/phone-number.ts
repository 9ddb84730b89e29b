/** Accepts ten digits in any notation, optionally after a 1 or +1. Area and exchange codes can't begin with 0 or 1. */
export const isValidUsPhoneNumber = (text: string) => /^(\+?1)?([2-9]\d\d){2}\d{4}$/.test(text.replace(/[^\d+]/g, ''));
