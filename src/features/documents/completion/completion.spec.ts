/*
 * Checks which expiry dates are offered for a completed document and how the answers given become
 * the change that is saved. Both tests use Los Angeles days and a clock that stands still, so the
 * expected dates can be worked out by hand. Each row of the table pairs a schedule with a
 * completion day, while the second test starts from answers already given.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import type { DocumentVM } from '../../../store/documents/document-views';
import { changesOf } from './ask-completion';
import { expiryOptions } from './expiry-options';

const ft = new FacilityTime('America/Los_Angeles');
const documentWith = (renewalInterval: string, anchor: string | null, more: object = {}) =>
  ({
    id: 'd',
    createdAt: '2024-08-31T20:00:00.000Z',
    template: { schedule: { renewalInterval, anchor } },
    ...more,
  }) as unknown as DocumentVM;

// Noon on March 10, 2025 in Los Angeles. It decides which anniversary is the previous one and
// which is the next. Timers other than Date stay real.
beforeEach(() => vi.useFakeTimers({ now: new Date('2025-03-10T19:00:00Z'), toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

it.each([
  // completed, interval, anchor, whose date → what is offered
  ['today', 'annually', 'documentCompletion', {}, ['2026-03-10']],
  ['long ago', 'annually', 'documentCompletion', {}, ['2025-01-01'], '2024-01-01T08:00:00Z'],
  ['on the 31st', 'monthly', 'documentCompletion', {}, ['2025-02-28'], '2025-01-31T08:00:00Z'],
  ['on February 29', 'annually', null, {}, ['2025-02-28'], '2024-02-29T08:00:00Z'],
  [
    'by a long-time resident',
    'annually',
    'residentAnniversary',
    { resident: { admissionDate: '2012-06-01T07:00:00.000Z' } },
    ['2026-03-10', '2025-06-01', '2026-06-01'],
  ],
  [
    'without an admission date',
    'annually',
    'residentAnniversary',
    { resident: { admissionDate: null } },
    ['2026-03-10'],
  ],
  [
    'with a birthday that is kept in UTC',
    'annually',
    'residentBirthDate',
    { resident: { birthDate: '1941-08-03T00:00:00.000Z' } },
    ['2026-03-10', '2025-08-03', '2026-08-03'],
  ],
  [
    'every 6 months since it was created',
    'semiannually',
    'documentCreation',
    {},
    ['2025-09-10', '2025-08-31', '2026-02-28'],
  ],
  ['after a number of days nobody has told', 'numDays', 'documentCreation', {}, []],
  ['since a custom date', 'annually', 'customDate', {}, ['2026-03-10']],
])(
  'a document completed %s can expire on',
  (_, interval, anchor, more, dates, completedOn = '2025-03-10T19:00:00Z') => {
    // In the semiannual row the start is August 31, 2024, so the days around today are 2025-02-28,
    // 2025-08-31 and 2026-02-28. The last two are offered as expiry dates.
    const options = expiryOptions(documentWith(interval, anchor, more), completedOn, ft);
    expect(options.map(({ date }) => date?.toISODate() ?? 'custom')).toEqual([...dates, 'custom']);
  },
);

it('the answers change the expiry only where a document is complete and renewed', () => {
  const answers = {
    status: 'complete' as const,
    statusChangedAt: '2025-03-10T07:00:00.000Z',
    expirationStrategy: 'completion' as const,
    expiresAt: null,
  };
  const renewed = documentWith('annually', 'documentCompletion');
  // it still holds on its last day there
  expect(changesOf(renewed, answers, ft).expiresAt).toBe('2026-03-11T06:59:59.999Z');
  expect(changesOf(renewed, { ...answers, expirationStrategy: 'custom' }, ft).expiresAt).toBeNull();
  // A missing key leaves the expiry out of the change, unlike the null of the custom answer above.
  expect(changesOf(documentWith('never', null), answers, ft)).not.toHaveProperty('expiresAt');
  // For a document in review, the time and the expiry answers are dropped as well.
  expect(changesOf(renewed, { ...answers, status: 'review' }, ft)).toEqual({ status: 'review' });
});
