/*
 * Runs the rules for form fields against single values and compares their messages. The tables
 * call the rules directly, while the first test goes through `complaint`, which prepares the typed
 * text before a rule sees it. An expected `undefined` stands for a valid value.
 */
import { Field, text } from './fields';
import {
  digits,
  digitsAndMedCharacters,
  divisibleBy,
  emailAddress,
  equal,
  maxDose,
  medicationStrength,
  minDose,
  notZero,
  phoneNumber,
  postalCode,
  saying,
  weekdaysRequired,
  zipCode,
} from './rules';
import { complaint } from './validation';

/**
 * Days that are left out count as not chosen, so no weekday is set here.
 */
const schedule = { frequencyTypeId: 'weekdays', su: false, mo: false };

describe('rules', () => {
  it('check a text as it is saved, without the space that phones add after a word', () => {
    const field = text('Zipcode', { rule: zipCode, maxLength: 5 });
    // "90012 " has six characters and fits `maxLength` 5 and the pattern only without its space;
    // "9001 " has five, but just four digits.
    expect(['90012 ', '9001 '].map((typed) => complaint(field as Field, typed, {}))).toEqual([
      undefined,
      'Enter 5 digits, or 9 as in 90012-1234',
    ]);
  });

  it.each([
    [digits, '94110', undefined],
    [digits, '12.5', 'Must be a whole number'],
    [saying('Field can only contain digits', digits), '9411O', 'Field can only contain digits'],
    [postalCode, '90012-1234', undefined],
    [postalCode, '90012-', 'Enter digits, such as 90012 or 90012-1234'],
    [zipCode, '90012', undefined],
    [zipCode, '90012-1234', undefined],
    [zipCode, '9001', 'Enter 5 digits, or 9 as in 90012-1234'],
    [digitsAndMedCharacters, '10.5%', undefined],
    [digitsAndMedCharacters, '5 - 10', 'Invalid characters'],
    [medicationStrength, '2.5/5-10', undefined],
    [medicationStrength, '5 mg', 'Invalid amount'],
    [phoneNumber, '4155550123', undefined],
    [phoneNumber, '4151550123', 'Must be a valid phone number'],
    [divisibleBy(4), '1.75', undefined],
    [divisibleBy(4), 0.3, 'Must be a multiple of 1/4'],
    [divisibleBy(12), '0.6667', undefined],
    [divisibleBy(4), 0, 'Must be a multiple of 1/4'],
    [notZero, 0, 'Must not be 0'],
    [notZero, '0', undefined],
    [equal('DELETE'), 'delete', 'Must match DELETE'],
    [minDose('5/325', 'mg'), '5/300', 'Must be greater than or equal to 5/325'],
    [maxDose('10', 'mg'), '9.5', undefined],
    [maxDose('10', 'mg'), '100', 'Must be less than or equal to 10'],
  ])('%o of %j says %s', (rule, value, message) => {
    // A rule may answer `false` for a valid value, which `|| undefined` evens out. With
    // `divisibleBy(4)`, 0.3 gives 1.2 and fails, 1.75 gives 7 and passes; "0.6667" counts as 2/3,
    // so times 12 it is 8.
    expect((rule as (value: unknown, record: object) => unknown)(value, {}) || undefined).toBe(message);
  });

  it.each([
    ['jane@example.org', undefined],
    ['  Jane@Example.ORG ', undefined],
    ['jane@gmial.com', 'Did you mean jane@gmail.com?'],
    ['jane@example,org', 'Did you mean jane@example.org?'],
    ['jane@example.con', 'Did you mean jane@example.com?'],
    ['jane@mail.example,ogr', 'Did you mean jane@mail.example.org?'],
    ['jane@alder.care', undefined],
    ['jane@example.mx', undefined],
    ['jane@example.xyz', undefined],
    ['jane', 'Must contain a valid email e.g. jane@example.org'],
  ])('the address %j: %s', (address, message) => {
    // The comma in "mail.example,ogr" first becomes a dot, and only then is "ogr" found as an
    // ending and corrected. "jane" has no domain to correct, so it keeps the general message.
    expect(emailAddress(address, {})).toBe(message);
  });

  it('look at the other answers where they must', () => {
    expect(weekdaysRequired('weekdays', schedule)).toBe('One or more days required');
    expect(weekdaysRequired('weekdays', { ...schedule, mo: true })).toBe(false);
    expect(weekdaysRequired('daily', schedule)).toBe(false);
  });
});
