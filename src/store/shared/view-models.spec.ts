/*
 * Tests the view models that screens read: residents, care tasks, announcements and staff. Records
 * enter as `created` or `patched` events from a fake server, pass through the real reducers, and
 * are read back through selectors, so a case covers the joins between several slices at once.
 * Where the result depends on the time, the case sets the clock itself, and the clock is restored
 * after each test.
 */
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { startStore } from '../../data/testing/store';
import { AnnouncementsSelectors } from '../communication/announcements';
import { CareTasksSelectors, isMissed } from '../care/care';
import { ResidentsSelectors } from '../residents/residents';
import { FacilityUsersSelectors } from '../staff/staff';

type Records = Record<string, object[]>;

/** A store in which Dana is signed in to the facility f1, with these records by their service. */
function start(records: Records, params: Record<string, string> = {}) {
  // The reducers for `user` and `router` return constants, so no action can change who is signed
  // in or what the URL names. The route parameters are fixed by the second argument.
  const started = startStore();
  const user = { user: { id: 'dana' }, facilityUserId: 'u1', facilityId: 'f1', permissions: {} };
  started.store.addReducer('user', () => user);
  started.store.addReducer('router', () => ({ state: { params, queryParams: {} } }));
  // The record is spread after the default facility, so one that brings its own `facilityId`, such
  // as `f2`, stays outside the facility of the user.
  for (const [path, all] of Object.entries(records))
    for (const record of all) started.server.send(path, 'created', { facilityId: 'f1', ...record });
  return started;
}
const ids = (records: readonly { id: string }[]) => records.map(({ id }) => id).join(' ');
/**
 * Timers and promises stay real. Calling it again within a test moves the clock to another moment.
 */
const at = (time: string) => vi.useFakeTimers({ now: new Date(time), toFake: ['Date'] });
afterEach(() => void vi.useRealTimers());

const losAngeles = { id: 's1', code: 'general.location.timezone', jsonValue: { value: 'America/Los_Angeles' } };

it('shows residents with the age of their facility, their room and its name', () => {
  at('2026-06-15T06:30:00.000Z'); // the evening of the 14th in Los Angeles
  // This is midnight of June 15 in Los Angeles, where summer time is seven hours behind UTC. At
  // 06:30 UTC it is still 23:30 on June 14 there, so Ana is 25 for another half hour.
  const birthDate = '2000-06-15T07:00:00.000Z';
  const { read } = start({
    'facility-settings': [losAngeles],
    facilities: [{ id: 'f1', name: 'Oak House' }],
    rooms: [{ id: 'r7', identifier: '7' }],
    residents: [
      {
        id: 'ana',
        firstName: 'Ana',
        birthDate,
        roomId: 'r7',
        mobilityStatus: 'ambulatory',
        canFollowInstructions: true,
      },
      // the same calendar day, by whoever counts from midnight in Greenwich
      {
        id: 'bob',
        firstName: 'Bob',
        birthDate: '2000-06-15T00:00:00.000Z',
        dischargedAt: '2020-06-16T01:00:00.000Z',
        statusId: 'discharged',
      },
      { id: 'cy', firstName: 'Cy', birthDate: null, mobilityStatus: 'ambulatory', canFollowInstructions: false },
    ],
  });
  const shown = () =>
    read(ResidentsSelectors.selectResidentVMList).map((one) =>
      [one.firstName, one.age, one.roomIdentifier, one.ambulatoryStatus, one.facilityName].join(', '),
    );
  // The age of Bob stops at his discharge in 2020, hence 20. Cy has no birth date, so the age is
  // empty, and being ambulatory also takes the ability to follow instructions. Without a room the
  // text is "unassigned".
  expect(shown()).toEqual([
    'Ana, 25, 7, Ambulatory, Oak House',
    'Bob, 20, unassigned, Non-ambulatory, Oak House',
    'Cy, , unassigned, Non-ambulatory, Oak House',
  ]);
  // No record changes between the two readings, so the new age can come only from the clock: it is
  // now 00:30 on the birthday.
  at('2026-06-15T07:30:00.000Z');
  expect(shown()[0]).toContain('26');
});

describe('care tasks', () => {
  const scheduledFor = '2026-03-01T08:00:00.000Z';
  const task = (id: string, more = {}) => ({
    id,
    scheduledFor,
    currentState: 'scheduled',
    residentId: 'ana',
    carePlanItemId: 'walk',
    carePlanItemScheduleId: 'daily',
    ...more,
  });
  // The item `ended` and the schedule `old` have no `isActive` at all, which has to count the same
  // as not being in force.
  const records: Records = {
    residents: [
      { id: 'ana', statusId: 'active', roomId: 'r7' },
      { id: 'bob', statusId: 'discharged' },
    ],
    rooms: [{ id: 'r7', identifier: '7' }],
    'care-plan-items': [{ id: 'walk', isActive: true }, { id: 'ended' }],
    'care-plan-item-schedules': [{ id: 'daily', isActive: true }, { id: 'old' }],
    'water-logs': [{ id: 'w1', careTaskId: 'a' }],
  };

  it('of today are those of residents who live here, from plans in force', () => {
    // Apart from `a`, the tasks differ from the valid one in a single field each, so a failure
    // points to the one condition that broke.
    const { read } = start({
      ...records,
      'care-tasks': [
        task('a'),
        task('elsewhere', { facilityId: 'f2' }),
        task('moved-out', { residentId: 'bob' }),
        task('item-ended', { carePlanItemId: 'ended' }),
        task('planned-anew', { carePlanItemScheduleId: 'old' }),
      ],
    });
    expect(ids(read(CareTasksSelectors.selectAllActive))).toBe('a');
  });

  it('become late while a screen stays open, and only one that changed is joined anew', () => {
    // The route names the item `walk`, while `c` belongs to `ended`. The empty rest at the end of
    // the test shows that `c` is not selected.
    const { server, read } = start(
      { ...records, 'care-tasks': [task('a'), task('b'), task('c', { carePlanItemId: 'ended' })] },
      { careItemId: 'walk' },
    );
    const ft = TestBed.inject(FacilityTimeService);
    // Sets the clock and the time zone before asking, so the answers hold for that moment in Los
    // Angeles.
    const missedAt = (time: string, ...all: Parameters<typeof isMissed>[0][]) => {
      at(time);
      ft.setTimezone('America/Los_Angeles');
      return all.map((task) => isMissed(task, ft));
    };
    const [a, b] = read(CareTasksSelectors.selectCareTasks);
    expect([a!.logs.map(({ type }) => type), a!.resident?.room?.identifier]).toEqual([['water'], '7']);
    expect(missedAt('2026-03-01T07:59:00.000Z', a!)).toEqual([false]);
    // an all-day task has until midnight there, which is at 8:00 AM here
    const allDay = { ...a!, isAllDay: true, scheduledFor: '2026-02-28T08:01:00.000Z' };
    // The all-day task was due at 00:01 on February 28 there. Almost 24 hours later, ten seconds
    // before the day ends, it is not yet missed.
    expect(missedAt('2026-03-01T07:59:50.000Z', allDay)).toEqual([false]);
    expect(missedAt('2026-03-01T08:01:00.000Z', a!, b!, allDay)).toEqual([true, true, true]);

    server.send('care-tasks', 'patched', { id: 'b', currentState: 'completed' });
    const [sameA, newB, ...more] = read(CareTasksSelectors.selectCareTasks);
    // The clock still stands one minute after the due time, so `b` is no longer missed only
    // because it was completed. The view of `a` must be the identical object, as an equal copy
    // would be drawn again.
    expect([sameA === a, newB === b, isMissed(newB!, ft), more]).toEqual([true, false, false, []]);
  });
});

it('leaves to read what others wrote to the user, newest first', () => {
  const announcement = (id: string, createdBy: string, more = {}) => ({
    id,
    createdBy,
    createdAt: `2026-03-0${id}`,
    ...more,
  });
  const { server, read } = start({
    'facility-users': [{ id: 'u2', firstName: 'Eve', lastName: 'Ng' }],
    announcements: [
      announcement('1', 'u2', { totalAcknowledgements: 5, readAcknowledgements: 0 }),
      announcement('2', 'u2'),
      announcement('3', 'u1'),
      announcement('4', 'u2'),
      announcement('5', 'gone'),
    ],
    acknowledgements: [
      ...['1', '3', '5'].map((announcementId) => ({ id: `a${announcementId}`, announcementId, facilityUserId: 'u1' })),
      { id: 'a2', announcementId: '2', facilityUserId: 'u1', isRead: true },
      { id: 'a4', announcementId: '4', facilityUserId: 'u9' },
    ],
  });
  const cards = () => read(AnnouncementsSelectors.selectAnnouncementsCards).map(({ id, createdBy }) => id + createdBy);
  // Announcement 2 is already read, 3 was written by the user, and 4 was addressed to `u9`. The
  // author of 5 is not in the store, so its name is empty but the card remains.
  expect(cards()).toEqual(['5', '1Eve Ng']);
  server.send('acknowledgements', 'patched', { id: 'a1', isRead: true });
  expect(cards()).toEqual(['5']);
  // corrected, while the news of the earlier confirmation's removal was lost
  server.send('acknowledgements', 'created', { id: 'a0', announcementId: '1', facilityUserId: 'u1', isRead: false });
  // The store now holds `a1`, which is read, and `a0`, which is not, for the same announcement.
  // The unread one brings the card back.
  expect(cards()).toEqual(['5', '1Eve Ng']);

  // an event about the text brings no counts, and takes none away
  server.send('announcements', 'patched', announcement('1', 'u2', { subject: 'Snow' }));
  const { 1: counted, 2: uncounted } = read(AnnouncementsSelectors.selectMetrics);
  // The count of 0 must survive the patch as 0, because null means that a count is not known, as
  // for the replies.
  expect(counted).toEqual({ totalAcknowledgements: 5, readAcknowledgements: 0, totalReplies: null });
  expect(uncounted?.readAcknowledgements).toBe(null);
});

it('names staff as the user knows them', () => {
  const { read } = start({
    'facility-users': [
      { id: 'u1', userId: 'dana', firstName: 'Dana', lastName: 'Fox' },
      { id: 'u2', userId: null, displayName: '', firstName: 'Eve', lastName: 'Ng', employmentStatus: 'active' },
      { id: 'u3', displayName: 'Dr. Lee', employmentStatus: 'quit' },
      { id: 'u4', facilityId: 'f2', employmentStatus: 'active' },
    ],
  });
  const { selectFacilityUserName, selectCurrentFacilityUsers } = FacilityUsersSelectors;
  const names = ['u1', 'u2', 'u3', 'nobody'].map((id) => read(selectFacilityUserName(id)));
  // `u2` has an empty display name, so first and last name are used instead.
  expect(names).toEqual(['You', 'Eve Ng', 'Dr. Lee', '']);
  // `u1` has no employment status and `u4` works in another facility, so neither matches.
  expect(ids(read(selectCurrentFacilityUsers('active')))).toBe('u2');
  expect(ids(read(selectCurrentFacilityUsers(['active', 'quit'])))).toBe('u2 u3');
});
