/*
 * Checks how schedules travel between their stored form, the draft that the form edits, and what
 * is sent on saving. The first tests convert in both directions and look at what an edit changes.
 * The group with a fixed clock follows a new schedule from its proposed start to the questions
 * asked when tasks have passed in the meantime. The last table covers the texts that describe a
 * schedule to the user.
 */
import { FacilityTime } from '../../../core/time/facility-time';
import type { CarePlanItemSchedule } from '../../../data/entities/records';
import { withDependentValues } from '../../../ui/forms/dependent-values';
import { frequencyOf, timesOf } from './schedule-texts';
import {
  isNeverDue,
  newSchedule,
  passedToday,
  proposedStart,
  restartOfDraft,
  ScheduleDraft,
  scheduleDraftOf,
  scheduleOf,
  scheduleRows,
  schedulesOf,
} from './care-schedule.fields';

/**
 * Days are cut at midnight of this zone: 08:00 UTC up to March 8, 2026, and 07:00 UTC from March 9
 * on, since the clocks go forward on the 8th.
 */
const ft = new FacilityTime('America/Los_Angeles');
/**
 * A daily schedule at 8:00 AM from March 1 on, midnight in the facility. The cast allows for the
 * fields of a record that are left out here.
 */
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

/**
 * In a draft these three times become allDayTaskCount 3 and an empty list of times. Saving builds
 * 00:01 to 00:03 again from the number.
 */
const allDay = schedule({ typeId: 'allday', times: ['00:01', '00:02', '00:03'].map((time) => ({ time })) });
const weekly = schedule({ frequencyTypeId: 'weekdays', interval: 2, mo: true, fr: true });

/**
 * Changes are applied to the draft, and sent lists the stored fields that are then expected to
 * differ. An end of 06:59:59.999 UTC on March 9 is the last millisecond of March 8 in the
 * facility. The start at 01:00 UTC on March 9 is 6:00 PM on March 8, so it goes back to that day's
 * midnight, 08:00 UTC.
 */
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
  // Expecting the whole stored record also proves that fields the form doesn't know survive an
  // edit, and that untouched ones keep their stored spelling.
  expect(schedulesOf([draft], [stored], ft)).toEqual([{ ...stored, ...sent }]);
});

it('a new schedule is sent complete, beside those of colleagues', () => {
  // The id of a new draft is null, so schedulesOf finds no stored schedule for it and returns the
  // result of scheduleOf as it is.
  const draft = { ...newSchedule(ft), frequencyTypeId: 'weekdays', days: ['tu'] } as ScheduleDraft;
  // The stored weekly schedule has no draft here. The result is built from the drafts alone, so it
  // isn't sent along.
  const [sent] = schedulesOf([draft], [weekly], ft);
  expect(sent).toEqual(scheduleOf(draft, ft));
  expect(sent).toMatchObject({ tu: true, mo: false, times: [{ time: '08:00' }] });
  expect(sent).not.toHaveProperty('id');
});

it('who taps "All Day" by mistake gets their times back, and an all-day schedule starts with one in the morning', () => {
  const { row } = scheduleRows({
    newRow: () => newSchedule(ft),
    // With no start proposed, the change handler of the type returns nothing but the times, which
    // is what this test looks at.
    proposedStart: () => undefined,
    confirmRemove: () => true,
  });
  // Passes the draft with the new type along with the one before it, so that the change handler of
  // typeId runs as it does after a tap.
  const choose = (draft: object, typeId: string) => withDependentValues(row!, { ...draft, typeId }, draft as never);
  const twice = scheduleDraftOf(schedule({ times: [{ time: '10:00' }, { time: '15:00' }] }));
  const mistaken = choose(twice, 'allday');
  // The draft still holds 10:00 and 15:00, but scheduleOf ignores them for all-day schedules and
  // counts up to allDayTaskCount, here 1.
  expect(scheduleOf(mistaken as ScheduleDraft, ft).times).toEqual([{ time: '00:01' }]);
  expect(choose(mistaken, 'specific')).toMatchObject(twice);
  // A stored all-day schedule brings no times into the draft, so there is nothing to go back to
  // and 08:00 is filled in.
  expect(choose(scheduleDraftOf(allDay), 'specific')).toMatchObject({ times: [{ time: '08:00' }] });
});

describe('a new schedule, on a Tuesday at 1:00 PM', () => {
  // 1:00 PM in the facility, which is seven hours behind UTC on this day.
  const noon = '2026-03-10T20:00:00Z';
  // An empty startsAfter stands for a start that the user has chosen.
  const today = { dtstart: '2026-03-10T07:00:00.000Z', startsAfter: null };
  const yesterday = { ...today, dtstart: '2026-03-09T07:00:00.000Z' };
  const [morning, evening] = [[{ time: '08:00' }], [{ time: '20:00' }]];
  // Only Date is replaced, so real timers keep running. The fixed moment decides which tasks have
  // passed.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(noon) }));
  afterEach(() => void vi.useRealTimers());

  // At 1:00 PM the task of 8:00 AM is over, so the day moves to the 11th, while 8:00 PM still
  // belongs to the 10th. All-day tasks are compared with midnight and not with the present time,
  // so today still counts. March 5 is over, and the first 5th ahead is in April, even with an
  // interval of two months.
  it.each([
    ['tomorrow morning', {}, '03-11'],
    ['tonight', { times: evening }, '03-10'],
    ['today, all day long', { typeId: 'allday' }, '03-10'],
    ['every second Monday', { frequencyTypeId: 'weekdays', days: ['mo'], interval: 2 }, '03-16'],
    ['every 2 months on the 5th', { frequencyTypeId: 'monthly', byMonthDay: 5, interval: 2 }, '04-05'],
  ] as const)('begins with the first task that is still ahead: %s', (_, changes, day) => {
    const draft = { ...newSchedule(ft), ...changes } as ScheduleDraft;
    // Changes are merged first and the start is proposed afterwards, because the proposal depends
    // on them.
    const proposed = { ...draft, ...proposedStart(draft, ft) };
    expect(scheduleOf(proposed, ft).dtstart).toBe(`2026-${day}T07:00:00.000Z`);
    expect(restartOfDraft(proposed, ft)).toBeUndefined();
    // Once startsAfter is empty, the start belongs to the user and no other is proposed.
    expect(proposedStart({ ...draft, startsAfter: null }, ft)).toBeUndefined();
  });

  // The expected value is the next task itself, not its day: 8:00 PM on the 10th is 03:00 UTC on
  // the 11th. Undefined means that there is nothing to ask.
  it.each([
    ['from today on, if a task is left', { ...today, times: [...morning, ...evening] }, undefined],
    ['from today on, if none is left', today, '2026-03-11T15:00:00.000Z'],
    ['from yesterday on', yesterday, '2026-03-11T15:00:00.000Z'],
    ['from yesterday on, also in the evening', { ...yesterday, times: evening }, '2026-03-11T03:00:00.000Z'],
    ['from yesterday on, for the whole day', { ...yesterday, typeId: 'allday' }, '2026-03-10T07:01:00.000Z'],
  ] as const)('goes on with the next task if the first one has passed: %s', (_, changes, next) =>
    expect(restartOfDraft({ ...newSchedule(ft), ...changes } as ScheduleDraft, ft)).toBe(next),
  );

  // The 10th is a Tuesday, so the first Monday is the 16th. An end on that very Monday still
  // includes it, because scheduleOf moves the end to the last moment of its day.
  it.each([
    ['Mondays until Friday', '2026-03-13', true],
    ['Mondays until the next one', '2026-03-16', false],
    ['Mondays without an end', null, false],
  ])('is never due if it ends before its first day: %s', (_, end, isNever) => {
    const until = end && ft.createDateTime(end).toISO();
    const draft = { ...newSchedule(ft), ...today, frequencyTypeId: 'weekdays', days: ['mo'], until } as ScheduleDraft;
    expect(isNeverDue(draft, ft)).toBe(isNever);
  });

  it('asks about a task that has passed while the form was open, and has it if the user wants that', () => {
    const draft = { ...newSchedule(ft), times: [{ time: '13:05' }, ...evening] };
    const proposed = { ...draft, ...proposedStart(draft, ft) };
    // Twelve minutes later it is 1:12 PM: the task of 1:05 PM was ahead when the start was
    // proposed and has now passed.
    vi.setSystemTime(Date.parse(noon) + 12 * 60_000);
    expect(restartOfDraft(proposed, ft)).toBe('2026-03-11T03:00:00.000Z');
    // Looks from startsAfter, 1:00 PM, up to now and finds 1:05 PM. That another task is left
    // tonight doesn't matter here, since the user was promised this one.
    const startsAt = passedToday(proposed, ft);
    expect(startsAt).toBe('2026-03-10T20:05:00.000Z');
    // With startsAt the schedule begins at that exact moment instead of midnight, and the question
    // isn't asked a second time.
    const wanted = { ...proposed, startsAt };
    expect([restartOfDraft(wanted, ft), scheduleOf(wanted, ft).dtstart]).toEqual([undefined, startsAt]);
  });
});

// A time that can't be read as hours and minutes, such as "8 AM", is shown as it was stored. The
// 31st gets an explanation because shorter months don't have it.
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
