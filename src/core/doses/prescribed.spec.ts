/*
 * Checks which version of a prescription `prescribedAt` shows at a moment, whether it is taken,
 * and what is still to begin. Small builders make versions from day numbers in January 2027, and
 * `said` condenses the result to a line such as "v1 taken, v2 from 8", so that a case fits in one
 * table row. The moment is noon of day 2 unless a test passes another one.
 */
import { prescribedAt } from './prescribed';

const day = (date: number, hour = 8) => new Date(Date.UTC(2027, 0, date, hour)).toISOString();
/**
 * An `until` lies at 23:00 UTC of its day, so a course until day 1 is over at noon of day 2, while
 * one until day 5 still runs.
 */
const schedule = (from: number, until?: number) => ({
  dtstart: day(from),
  until: until ? day(until, 23) : null,
  isActive: true,
});
/**
 * `more` is spread last, so it can override the defaults, such as `createdAt` or `statusId`.
 */
const version = (number: number, schedules: object[], more: object = {}) =>
  ({ version: number, isPrn: false, createdAt: day(1, 0), statusId: 'active', schedules, ...more }) as any;
const asNeeded = (number: number, more: object = {}) => version(number, [], { isPrn: true, ...more });
const ended = { statusId: 'dc', discontinuedAt: day(1) };

describe('what is prescribed today', () => {
  /** The shown version, whether the resident takes it, and what begins when. */
  const said = (versions: object[], at = day(2, 12)) => {
    const { version: shown, isInForce, planned } = prescribedAt(versions as any[], at)!;
    // The UTC date matches how `day` builds its moments, so the expected texts don't depend on the
    // time zone of the machine.
    const later = planned.map((one) => `, v${one.version.version} from ${new Date(one.from).getUTCDate()}`);
    return `v${shown.version} ${isInForce ? 'taken' : 'not taken'}${later.join('')}`;
  };

  it.each([
    ['a change planned for later', [version(1, [schedule(1)]), version(2, [schedule(8)])], 'v1 taken, v2 from 8'],
    ['one that has begun', [version(1, [schedule(1)]), version(2, [schedule(2)])], 'v2 taken'],
    ['as needed, then daily', [asNeeded(1), version(2, [schedule(8)])], 'v1 taken, v2 from 8'],
    ['daily, then as needed at once', [version(1, [schedule(1)]), asNeeded(2)], 'v2 taken'],
    ['a new medication that begins later', [version(1, [schedule(8)])], 'v1 not taken, v1 from 8'],
    [
      'one whose start was moved forward',
      [version(1, [schedule(8)]), version(2, [schedule(5)])],
      'v2 not taken, v2 from 5',
    ],
    [
      'two steps',
      [version(1, [schedule(1)]), version(2, [schedule(5)]), version(3, [schedule(8)])],
      'v1 taken, v2 from 5, v3 from 8',
    ],
    [
      'a planned change that another replaced',
      [version(1, [schedule(1)]), version(2, [schedule(8)]), version(3, [schedule(5)])],
      'v1 taken, v3 from 5',
    ],
    ['stopped', [version(1, [schedule(1)], ended)], 'v1 not taken'],
    [
      'stopped and prescribed again',
      [version(1, [schedule(1)], ended), version(2, [schedule(8)])],
      'v2 not taken, v2 from 8',
    ],
    ['on hold', [version(1, [schedule(1)], { statusId: 'hold', heldAt: day(1) })], 'v1 taken'],
    ['a course that is over', [version(1, [schedule(1, 1)])], 'v1 not taken'],
    ['a course that goes on at another dose', [version(1, [schedule(1, 1), schedule(2, 5)])], 'v1 taken'],
    [
      'a change after the planned end',
      [
        { ...version(1, [schedule(1)]), discontinuedAt: day(5) },
        { ...version(2, [schedule(8)]), discontinuedAt: day(5) },
      ],
      'v1 taken',
    ],
  ])('%s', (_, versions, expected) => expect(said(versions)).toBe(expected));

  it('is the later of two versions with the same number', () => {
    const [earlier, later] = [day(1), day(2)].map((createdAt) => version(2, [schedule(1)], { createdAt }));
    // The second list has the newest first, so the result must come from `createdAt` and not from
    // the position in the list.
    for (const versions of [
      [version(1, [schedule(1)]), earlier, later],
      [later, earlier],
    ])
      expect(prescribedAt(versions, day(3))!.version).toBe(later);
  });

  it('is never a change that would have begun after the end', () => {
    const ends = { statusId: 'dc', discontinuedAt: day(5) };
    const versions = [version(1, [schedule(1)], ends), version(2, [schedule(8)], ends)];
    // On day 10 the start of version 2 on day 8 has passed, but both ended on day 5. Unless it is
    // left out as never taken, version 2 would be shown as the latest one that has begun.
    expect(said(versions, day(10))).toBe('v1 not taken');
  });
});
