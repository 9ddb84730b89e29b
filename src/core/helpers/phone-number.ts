/** Ten digits, however they are written, perhaps after a 1. Neither area nor exchange code begins with 0 or 1. */
export const isValidUsPhoneNumber = (text: string) => /^1?([2-9]\d\d){2}\d{4}$/.test(text.replace(/\D/g, ''));
