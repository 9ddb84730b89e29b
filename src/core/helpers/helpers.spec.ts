/*
 * Checks the small helpers with fixed examples, in tests that share no data. Background tasks and
 * expiry run on Vitest's fake clock, so nobody waits for them, while the concurrency tests use
 * real promises and timers. The tables pair an input with its expected answer, so a new case is
 * one more row.
 */
import { EMAIL_DOMAIN_TYPOS } from '../constants/email-domain-typos';
import { logger } from '../logging/logger';
import { runInBackground } from './background';
import { fullAddress } from './full-address';
import { mapWithConcurrency } from './map-with-concurrency';
import { parseBoolean } from './parse-boolean';
import { isValidUsPhoneNumber } from './phone-number';
import { ProblemError } from './problem-error';
import { formatSize, parseSize } from './sizes';
import { TtlCache } from './ttl-cache';

// The clock and the logger are shared by all tests here. If fake timers stayed on, the real
// `setTimeout` that the concurrency test waits for would never fire.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('logs what fails in the background, at once or later, and never stops the caller', async () => {
  const log = vi.spyOn(logger, 'error').mockReturnValue();
  const error = new Error('boom');
  vi.useFakeTimers();
  const fail = () => {
    throw error;
  };
  runInBackground('at once', fail);
  runInBackground('later', () => Promise.reject(error));
  // Even a task that throws at once runs only after the caller has gone on, so nothing is logged
  // until the timers run.
  expect(log).not.toHaveBeenCalled();
  await vi.runAllTimersAsync();
  const calls = ['at once', 'later'].map((msg) => ['Error in background task', { msg, error }]);
  expect(log.mock.calls).toEqual(calls);
});

describe('many slow things', () => {
  it('runs ten at once and keeps the order', async () => {
    let running = 0;
    let most = 0;
    const results = await mapWithConcurrency(Array.from({ length: 25 }), async (_, index) => {
      most = Math.max(most, ++running);
      // The delays are 0, 2, 4, 1 and 3 ms, again and again, so calls finish out of turn and the
      // results can't be in order by luck.
      await new Promise((resolve) => setTimeout(resolve, (index * 7) % 5));
      running--;
      return index;
    });
    expect(most).toBe(10);
    expect(results).toEqual([...Array(25).keys()]);
  });

  it('begins nothing after a failure', async () => {
    const begun: number[] = [];
    const work = mapWithConcurrency(
      [0, 1, 2, 3, 4],
      async (item) => {
        begun.push(item);
        await Promise.resolve();
        if (item === 1) throw new Error('boom');
      },
      { concurrency: 1 },
    );
    // With one call at a time, item 0 ends before item 1 begins. The failure of 1 moves the shared
    // position to the end of the list, so 2 to 4 are never taken.
    await expect(work).rejects.toThrow('boom');
    expect(begun).toEqual([0, 1]);
  });
});

it('forgets what is over', () => {
  vi.useFakeTimers({ now: 1000 });
  const cache = new TtlCache<string>();
  cache.set('file', 'address', new Date(2000));
  vi.setSystemTime(2000);
  // An entry still counts in the very millisecond in which it expires, 2000, and is gone in the
  // next.
  expect(cache.get('file')).toBe('address');
  vi.setSystemTime(2001);
  expect(cache.get('file')).toBeUndefined();
});

it('says a problem in whole sentences', () => {
  const { message } = new ProblemError('medication not found', ' check the order. ');
  expect(message).toBe('Medication not found.\n\nCheck the order.');
});

it('reads and writes sizes', () => {
  // Units are steps of 1024, and a part of a byte is rounded up: 0.3 × 1024 = 307.2 gives 308.
  const bytes = { '1.5 MB': 1.5 * 1024 ** 2, '10kb': 10240, '2 g': 2 * 1024 ** 3, 512: 512, '512b': 512, '0.3k': 308 };
  for (const [text, count] of Object.entries(bytes)) expect(parseSize(text), text).toBe(count);
  for (const wrong of ['1.5', 2.5]) expect(() => parseSize(wrong)).toThrow(/^A size/);
  const texts: [number | string, string][] = [
    ['10 mb', '10 Mb'],
    ['1536', '1.5 Kb'],
    [0, '0 B'],
    [1023, '1023 B'],
    [1024 ** 2, '1 Mb'],
    [1024 ** 4 * 3000, '3000 Tb'],
  ];
  for (const [size, text] of texts) expect(formatSize(size, 1)).toBe(text);
});

it('writes an address on one line', () => {
  const address = { postalCode: '94558', state: 'US-CA', city: 'Napa', address1: '1 Main St', address2: '' };
  expect(fullAddress(address)).toBe('1 Main St, Napa, CA, 94558');
  expect(fullAddress(address, ['state', 'city'])).toBe('Napa, CA');
});

it.each([
  ['(415) 555-0123', true],
  ['1-415-555-0123', true],
  ['2-415-555-0123', false],
  ['+45 32 12 34 56', false],
  ['415-155-0123', false],
  ['415-555-012', false],
])('%s is a telephone number: %s', (text, isValid) => expect(isValidUsPhoneNumber(text)).toBe(isValid));

it.each([
  ['TRUE', true],
  ['false', false],
  ['yes', undefined],
  [0, false],
  [undefined, false],
])('reads %o as %o', (value, answer) => expect(parseBoolean(value)).toBe(answer));

it('never takes a real mail provider for a typing slip', () => {
  const right = new Set(EMAIL_DOMAIN_TYPOS.values());
  expect(right.size).toBe(6);
  // If a right domain were also a key, a correct address would be taken for a slip.
  for (const domain of [...right, 'ymail.com', 'mail.com', 'gmx.com', 'live.com', 'yahoo.co.uk'])
    expect(EMAIL_DOMAIN_TYPOS.has(domain)).toBe(false);
  expect(EMAIL_DOMAIN_TYPOS.get('gmial.com')).toBe('gmail.com');
});
