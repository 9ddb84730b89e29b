/*
 * Checks with fake timers how long a call that was sent waits for its answer.
 */
import { Call } from './call';

it('a file has the time that it needs on a slow line, and so has whatever waits behind it', async () => {
  vi.useFakeTimers();
  const ended: string[] = [];
  const sent = (path: string, text: string, delay = 0) => {
    const call = new Call('patch', path, [{ text }], ({ path }) => ended.push(path));
    call.answer.catch(() => {});
    call.send(delay, () => {});
    return call;
  };
  sent('lost', 'A note');
  // 8,000,000 characters at 50 per millisecond make 160,000 ms. With the usual 20,000, this call
  // ends after 180,000 ms.
  const { timeOnLine } = sent('file', 'A'.repeat(8_000_000));
  sent('behind it', 'A note', timeOnLine);
  await vi.advanceTimersByTimeAsync(60_000); // at 1 Mbit/s, it has just arrived
  expect(ended).toEqual(['lost']);
  await vi.advanceTimersByTimeAsync(200_000);
  expect(ended).toEqual(['lost', 'file', 'behind it']);
  vi.useRealTimers();
});
