import { FacilityTime } from '../../../core/time/facility-time';
import type { CarePlanItemSchedule } from '../../../data/entities/records';
import { frequencyOf, timesOf } from './schedule-texts';
import {
  newSchedule,
  restartOfDraft,
  ScheduleDraft,
  scheduleDraftOf,
  scheduleOf,
  schedulesOf,
} from './care-schedule.fields';

const ft = new FacilityTime('America/Los_Angeles');
const schedule = (changes: Partial<CarePlanItemSchedule>) =>
  ({
    su: false,
    mo: false,
    tu: false,
    we: false,
    th: false,
    fr: false,
    sa: false,
    id: 's1',
    frequencyTypeId: 'daily',
    interval: 1,
    byMonthDay: null,
    typeId: 'specific',
    dtstart: '2026-03-01T08:00:00.000Z',
    until: null,
    times: [{ time: '08:00' }],
    ...changes,
  }) as CarePlanItemSchedule;

const allDay = schedule({ typeId: 'allday', times: ['00:01', '00:02', '00:03'].map((time) => ({ time })) });
const weekly = schedule({ frequencyTypeId: 'weekdays', interval: 2, mo: true, fr: true });

const edits: [what: string, stored: CarePlanItemSchedule, changes: Partial<ScheduleDraft>, sent: object][] = [
  ['nothing', schedule({}), {}, {}],
  ['nothing of all-day tasks', allDay, {}, {}],
  ['nothing of weekdays', weekly, {}, {}],
  ['the end', schedule({}), { until: '2026-03-09T06:59:59.999Z' }, { until: '2026-03-09T06:59:59.999Z' }],
  ['no end', schedule({ until: '2026-03-09T06:59:59.999Z' }), { until: null }, { until: null }],
  [
    'times, in order and once each',
    schedule({}),
    { times: ['09:00', '08:00', '09:00'].map((time) => ({ time })) },
    { times: [{ time: '08:00' }, { time: '09:00' }] },
  ],
  ['fewer all-day tasks', allDay, { allDayTaskCount: 1 }, { times: [{ time: '00:01' }] }],
  // the day on which the clocks go forward ends after 23 hours
  [
    'a start within the day',
    schedule({}),
    { dtstart: '2026-03-09T01:00:00.000Z' },
    { dtstart: '2026-03-08T08:00:00.000Z' },
  ],
  [
    'days that no longer matter',
    weekly,
    { frequencyTypeId: 'daily' },
    { frequencyTypeId: 'daily', mo: false, fr: false },
  ],
];
it.each(edits)('an edit sends what the user has changed: %s', (_, stored, changes, sent) => {
  const draft = { ...scheduleDraftOf(stored), ...changes };
  expect(schedulesOf([draft], [stored], ft)).toEqual([{ ...stored, ...sent }]);
});

it('a new schedule is sent complete, beside those of colleagues', () => {
  const draft = { ...newSchedule(ft), frequencyTypeId: 'weekdays', days: ['tu'] } as ScheduleDraft;
  const [sent] = schedulesOf([draft], [weekly], ft);
  expect(sent).toEqual(scheduleOf(draft, ft));
  expect(sent).toMatchObject({ tu: true, mo: false, times: [{ time: '08:00' }] });
  expect(sent).not.toHaveProperty('id');
});

describe('a new schedule, at 1:00 PM', () => {
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-10T20:00:00Z') }));
  afterEach(() => void vi.useRealTimers());
  const start = (day: string) => ({ dtstart: `2026-03-${day}T07:00:00.000Z`, startsToday: false });

  it.each([
    ['as it was proposed three days ago', { dtstart: '2026-03-07T08:00:00.000Z' }, undefined],
    ['from today on', start('10'), undefined],
    ['from yesterday on', start('09'), '2026-03-11T15:00:00.000Z'],
    [
      'from yesterday on, also in the evening',
      { ...start('09'), times: [{ time: '20:00' }] },
      '2026-03-11T03:00:00.000Z',
    ],
    ['from yesterday on, for the whole day', { ...start('09'), typeId: 'allday' }, '2026-03-10T07:01:00.000Z'],
  ] as const)('goes on with the next task if it began on an earlier day: %s', (_, changes, next) => {
    const draft = { ...newSchedule(ft), ...changes } as ScheduleDraft;
    expect(restartOfDraft(draft, ft)).toBe(next);
    if (!next) expect(scheduleOf(draft, ft).dtstart).toBe('2026-03-10T07:00:00.000Z');
  });
});

it.each([
  [schedule({}), 'Daily', '8:00 AM'],
  [schedule({ interval: 3 }), 'Every 3 days', '8:00 AM'],
  [schedule({ times: [{ time: '8 AM' }] }), 'Daily', '8 AM'],
  [weekly, 'Every 2 weeks', '8:00 AM'],
  [allDay, 'Daily', 'ALL DAY (3 tasks a day)'],
  [schedule({ typeId: 'allday' }), 'Daily', 'ALL DAY (1 task a day)'],
  [schedule({ frequencyTypeId: 'monthly', byMonthDay: 22 }), 'Every 22nd day of the Month', '8:00 AM'],
  [
    schedule({ frequencyTypeId: 'monthly', byMonthDay: 31, interval: 2 }),
    'Every 31st day of the Month, or the last day of a shorter month. Every 2 months',
    '8:00 AM',
  ],
])('describes a schedule: %#', (one, frequency, times) => {
  expect([frequencyOf(one), timesOf(one).join()]).toEqual([frequency, times]);
});
