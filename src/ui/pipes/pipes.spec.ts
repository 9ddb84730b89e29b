/*
 * Checks how values read once pipes and text helpers have formatted them, along with a few helpers
 * of components and directives. Most cases are rows of tables that pair a result with its expected
 * text. Code that needs the facility's clock runs through `TestBed`. The last test replaces the
 * system clock, so there the order of setup matters.
 */
import { documentName } from '../../core/documents/document-name';
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FacilityTime } from '../../core/time/facility-time';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { errorMessage } from '../components/error';
import { splitAtMatches } from '../components/highlight';
import { meets, WindowCondition } from '../directives/when-window';
import { ConvertFrom24To12FormatPipe, FacilityDateTimePipe, RelativeTimePipe, UtcDatePipe } from './date-pipes';
import { textFormatters } from './formatters';
import { LookupPipe } from './lookup-pipes';
import { MedNamePipe } from './medication-pipes';
import {
  AddressPipe,
  FeetInchesPipe,
  FileSizePipe,
  OrdinalPipe,
  ParenthesizePipe,
  PersonNamePipe,
  PluralizePipe,
} from './text-pipes';

/**
 * The empty `address2` must leave no stray comma, and the state is stored as an id that has to be
 * printed as "CA".
 */
const address = { address1: '1 Elm St', address2: '', city: 'Davis', state: 'US-CA', postalCode: '95616' } as const;
const mary = { firstName: 'Mary', middleName: 'ann', lastName: 'van Beek ' };
/**
 * Inches are rounded before feet are split off: 71.96 must give 6' 0", not 5' 12". 170 cm is 66.93
 * inches, so 5' 6.9".
 */
const inches = new FeetInchesPipe();
const ordinal = new OrdinalPipe();
const person = new PersonNamePipe();
const plural = new PluralizePipe();
const { fullName, phoneNumber, safeRender } = textFormatters;

// The results are worked out while the table is built, before a test runs. These pipes are made
// with a plain `new`, so one that calls `inject()` can't be added here; it needs an injection
// context as below.
it.each<[string, unknown, unknown]>([
  ['an address', new AddressPipe().transform(address), '1 Elm St, Davis, CA 95616'],
  ['without a state', new AddressPipe().transform({ ...address, state: null }), '1 Elm St, Davis 95616'],
  ['its second line', new AddressPipe().transform(address, ['city', 'postalCode']), 'Davis 95616'],
  ['a name', person.transform(mary), 'Mary van Beek'],
  ['all of it', person.transform(mary, { includeMiddle: true }), 'Mary ann van Beek'],
  ['nobody', person.transform(null), ''],
  ['an initial', fullName(mary, 'initial'), 'Mary a. van Beek'],
  ['65 inches', inches.transform(65), `5' 5"`],
  ['170 cm', inches.transform('170', 'cm'), `5' 6.9"`],
  ['nearly six feet', inches.transform(71.96), `6' 0"`],
  ['no length', inches.transform(0), ''],
  ['a file', new FileSizePipe().transform(1536), '1.5 KB'],
  ['a phone', phoneNumber('916.555.0123'), '(916) 555-0123'],
  ['a phone without an area code', phoneNumber('5550199'), '555-0199'],
  ['a phone with a country', phoneNumber('1 916 555 0123'), ''],
  ['a zero', safeRender(0), '0'],
  ['blanks', safeRender('  '), '-'],
  ['a zero in parentheses', new ParenthesizePipe().transform(0, { prefix: 'x' }), '(x0)'],
  ['a document', documentName({ code: 'LIC 601', name: 'Physician’s Report' }), 'LIC 601: Physician’s Report'],
  ['a nameless document', documentName({}), 'Untitled Document'],
  ['a status', new LookupPipe().transform('active', 'medicationStatuses'), 'Active'],
  ['a unit', new LookupPipe().transform('mgml', 'measurements.abbreviation'), 'mg/mL'],
  ['an unknown id', new LookupPipe().transform('constructor', 'measurements'), null],
  ['a medication', new MedNamePipe().transform({ brandName: '<b>A', genericName: 'b' }), '&lt;b&gt;A <i>(b)</i>'],
  ['one', plural.transform(1, 'symptom'), '1 symptom'],
  ['several', plural.transform('3', 'allergy'), '3 allergies'],
  ['an irregular word', plural.transform(0, ['person', 'people'], false), 'people'],
  ['what is no number', plural.transform('abc', 'item'), 'abc'],
  ['a time', new ConvertFrom24To12FormatPipe().transform('13:05'), '1:05 PM'],
])('writes %s', (_, written, expected) => expect(written).toBe(expected));

it('puts the right ending to a number', () => {
  // 11, 12, 13, 111 and 113 take "th" in spite of their last digit, while 21 and 101 follow it.
  const numbers = [0, 1, '2', 3, 4, 11, 12, 13, 21, 22, 101, 111, 113, 122, null];
  expect(numbers.map((number) => ordinal.transform(number)).join(' ')).toBe(
    '0th 1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 101st 111th 113th 122nd {nil}',
  );
});

it('shows moments on the clock of the facility, and days as they are', () => {
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  // The pipe is created in an injection context, because it gets the facility's time from a
  // service.
  const inFacility = TestBed.runInInjectionContext(() => new FacilityDateTimePipe());
  // Los Angeles is 8 hours behind UTC on this day, so 02:30 falls on the evening before.
  expect(inFacility.transform('2024-03-08T02:30:00.000Z', 'DATE_SHORT_TIME_12')).toBe('2024-03-07 6:30 PM');
  expect(inFacility.transform('2024-03-08T02:30:00.000Z', { format: 'TIME_12', keepLocalTime: true })).toBe('2:30 AM');
  expect(inFacility.transform(null, 'TIME_12')).toBe('');
  // On the facility's clock this midnight would still be March 7.
  expect(new UtcDatePipe().transform('2024-03-08T00:00:00.000Z', 'DATE_SHORT')).toBe('2024-03-08');
});

// Each moment is midnight on March 7 somewhere: 08:00Z in Los Angeles, 05:00Z in New York, 00:00Z
// in UTC, and 15:00Z of the day before in Tokyo. Simply converting 05:00Z to Los Angeles would
// print March 6.
it.each([
  ['born in this facility', '1940-03-07T08:00:00.000Z', 'America/Los_Angeles'],
  ['born in another facility', '1940-03-07T05:00:00.000Z', 'America/Los_Angeles'],
  ['imported', '1940-03-07T00:00:00.000Z', 'America/Los_Angeles'],
  ['written without a time', '1940-03-07', 'America/Los_Angeles'],
  ['east of Greenwich', '1940-03-06T15:00:00.000Z', 'Asia/Tokyo'],
])('prints the same birthday: %s', (_, birthDate, zone) => {
  expect(textFormatters.simpleDate(birthDate, new FacilityTime(zone))).toBe('3-7-1940');
});

// With `true` the words of the search are found separately and only where a word starts, so "ann"
// isn't marked in "Joanna". The "(" must be taken literally, and case is ignored for accented
// letters too.
it.each<[string, string, boolean, string]>([
  ['Ann Smith', 'ann smi', true, '[Ann] [Smi]th'],
  ['Ann Smith', 'ann smi', false, '[Ann Smi]th'],
  ['Joanna', 'ann', true, 'Joanna'],
  ['Émile (a)', '(a', false, 'Émile [(a])'],
  ['Zoé Éric', 'éric', false, 'Zoé [Éric]'],
  ['Ann', '', false, 'Ann'],
])('marks in "%s" what "%s" finds', (text, search, multi, expected) => {
  // Pieces alternate between plain text and match, so odd indexes are the matches. A text that
  // starts with a match has an empty first piece.
  const pieces = splitAtMatches(text, search, multi);
  expect(pieces.map((piece, index) => (index % 2 ? `[${piece}]` : piece)).join('')).toBe(expected);
});

it('compares windows with named widths', () => {
  const conditions: WindowCondition[] = ['<sm', '<=sm', '>=sm', '<lg', '>sm', '>=md', '>md', '>=xl', '>xl'];
  // The current width is a position in the named widths: -1 is below `sm`, 1 is `md` and 3 is
  // `xl`. Filtering keeps the order of the list, which the expected texts rely on.
  const holding = (current: number) => conditions.filter((condition) => meets(condition, current)).join(' ');
  expect([-1, 1, 3].map(holding)).toEqual(['<sm <=sm <lg', '>=sm <lg >sm >=md', '>=sm >sm >=md >md >=xl']);
});

it('names the first thing that is wrong with a field', () => {
  const tooShort = { kind: 'minLength', minLength: 8 };
  // "Required" wins although it comes second, so the order of the errors doesn't decide.
  expect(errorMessage([tooShort, { kind: 'required' }])).toBe('Required');
  expect(errorMessage([tooShort])).toBe('Minimum length is 8');
  expect(errorMessage([{ kind: 'min', message: 'Too little' }])).toBe('Too little');
  expect(errorMessage([{ kind: 'ownRule', message: 'Already chosen' }])).toBe('Already chosen');
  expect(errorMessage([])).toBe('');
});

it('relative times follow the clock', () => {
  // The clock is replaced before the pipe and `at` exist, so that both use the fake time.
  vi.useFakeTimers({ now: Date.UTC(2027, 2, 1), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  const pipe = TestBed.runInInjectionContext(() => new RelativeTimePipe());
  const at = new Date();
  // A `computed` runs again only if a signal it has read changes. New texts therefore prove that
  // the pipe itself tells its readers about passing time.
  const shown = computed(() => pipe.transform(at));
  const after = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    return shown();
  };
  // The waits add up: 10, 30 and then 570 seconds. The last is 9.5 minutes and is rounded down.
  expect([after(10), after(20), after(9 * 60)]).toEqual(['10 seconds ago', '30 seconds ago', '9 minutes ago']);
  vi.useRealTimers();
});
