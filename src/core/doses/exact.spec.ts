/*
 * Checks the arithmetic of doses. `Exact.from` turns a text into a fraction, which is cut off only
 * when it is written again. `readCommas` works on typed text before that: it resolves a clear
 * comma and leaves an unclear one, which `Exact.from` then refuses.
 */
import { Exact, readCommas } from './exact';

const written = (text: string) => Exact.from(text) as Exact;

it.each([
  ['5', '5'],
  ['5.0', '5'],
  ['0.50', '0.5'],
  ['.5', '0.5'],
  ['5.', '5'],
  ['007', '7'],
  ['1,000.25', '1000.25'],
  ['0.000001', '0.000001'],
  ['100000000000000000000.1', '100000000000000000000.1'],
  // a decimal comma that is read as a thousands separator would make the dose ten times as high
  ['1,5', undefined],
  ['0,500', undefined],
  ['1.000,5', undefined],
  ['1.2.3', undefined],
  ['1 000', undefined],
  ['-5', undefined],
  ['1:1000', undefined],
  ['1e3', undefined],
  ['.', undefined],
  ['', undefined],
])('reads %o as %o', (text, expected) => expect(Exact.from(text)?.toString()).toBe(expected));

it.each([
  ['98,6', '98.6'],
  ['1,25', '1.25'],
  [',5', '.5'],
  ['0,125', '0.125'],
  ['1,125', '1125'],
  ['1,000,000.5', '1000000.5'],
  ['2,5/1,000', '2.5/1000'],
  // a comma that may mean either
  ['1.000,5', '1.000,5'],
  ['1234,567', '1234,567'],
  ['1,2345', '1,2345'],
])('takes a typed %o as %o', (typed, read) => expect(readCommas(typed)).toBe(read));

it('stays exact through every operation', () => {
  // Zero is left out, as `over` would give undefined for it. The longest product, 28349.523125 by
  // itself, has twelve decimals, the most that are written in full, so reading it back loses
  // nothing.
  const numbers = ['0.1', '0.2', '0.3', '0.7', '1.005', '2.675', '3', '7', '162.5', '28349.523125'].map(written);
  for (const a of numbers)
    for (const b of numbers) {
      expect(a.plus(b).compare(b.plus(a))).toBe(0);
      expect(a.plus(b).minus(b).toString()).toBe(a.toString());
      expect(a.over(b)?.times(b).toString()).toBe(a.toString());
      expect(written(a.times(b).toString()).compare(a.times(b))).toBe(0);
    }
  expect(written('0.1').plus(written('0.2')).toString()).toBe('0.3');
  expect(written('1').over(written('0'))).toBeUndefined();
});

it('rounds what never ends, without losing small amounts', () => {
  const third = written('1').over(written('3')) as Exact;
  expect(third.times(written('2')).toString()).toBe('0.6667');
  // 1/30000 would be 0.0000 after four decimals, so the cut moves on to eight, which keeps four
  // digits of it.
  expect(third.times(written('0.0001')).toString()).toBe('0.00003333');
  expect(written('1').minus(written('1.25')).toString()).toBe('-0.25');
});

it('reads a part of a tablet as it was meant, however it was cut off', () => {
  const times = (text: string, count: string) => written(text).times(written(count)).toString();
  // 0.3333 is stored as (3 × 3333 + 1) / (3 × 10000), which is 1/3, and 1.1667 as 7/6. This takes
  // at least four decimals and a digit other than zero before the final 333 or 667, so 0.333 and
  // 0.0333 stay as written.
  expect([times('0.3333', '3'), times('0.6667', '3'), times('1.1667', '6'), times('0.33333333', '3')]).toEqual([
    '1',
    '2',
    '7',
    '1',
  ]);
  // a third of such tablets has to be written as it is read
  for (const tablet of ['0.125', '0.3125', '1.25', '6.25', '30'])
    expect(times(written(tablet).over(written('3'))!.toString(), '3')).toBe(tablet);
  // what nobody would write for a third
  expect([times('0.333', '3'), times('0.0333', '3'), times('0.3334', '3')]).toEqual(['0.999', '0.0999', '1.0002']);
});
