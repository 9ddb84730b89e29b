/*
 * Checks the finished message and URL of notifications, from raw event data to the text a user
 * reads. The clock is frozen and the facility's time zone is fixed, because the formatter leaves
 * out the date for events of the current facility day. The table covers ordinary events, and the
 * last test covers escaping and unknown events.
 */
import { fullName } from '../../core/helpers/person-names';
import { FacilityTime } from '../../core/time/facility-time';
import type { AppNotification } from '../../data/entities/records';
import { formatNotification } from './notification-formatter';

/**
 * Eight hours behind UTC on these dates, so the frozen time 06:00Z on March 6 is 10:00 PM on March
 * 5 here.
 */
const ft = new FacilityTime('America/Los_Angeles');
// still March 5 in the facility
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-06T06:00:00Z') }));
// Gives the real Date back, so the frozen clock does not leak into other tests.
afterEach(() => void vi.useRealTimers());

const resident = { id: 'r1', firstName: 'Harold', lastName: 'Lindqvist' };
const medication = { batchId: 'b1', brandName: 'Coumadin', genericName: 'Warfarin' };
/**
 * 16:00Z is 8:00 AM on March 5 in the facility, the frozen day, so messages show the time alone.
 */
const today = '2024-03-05T16:00:00.000Z';
/**
 * 04:30Z is 8:30 PM on March 4 in the facility. Although the UTC date is March 5, messages add "on
 * Mar 4" and URLs carry 2024-03-04.
 */
const yesterday = '2024-03-05T04:30:00.000Z';
/**
 * Start and end are the same day, since the formatter fills both from the event's one date.
 */
const missedPage = '/dashboard/overview/missed-medications?type=custom&startDate=2024-03-05&endDate=2024-03-05';
/**
 * Drops the bold tags so that the expected messages read as plain sentences.
 */
const plain = (html = '') => html.replace(/<[^>]*>/g, '');

// Each row holds the event name, its data, the message without tags and the URL. The row with
// omittedMedicationCount expects a bare "8:30 PM" even for yesterday, because its URL needs the
// time and the date apart, and the time is encoded there as 8%3A30%20PM. The last row has no
// resident, which leaves two spaces after "for".
it.each<[string, object, string, string]>([
  [
    'medicationTask.alert.missed',
    { resident, medication, medicationTask: { scheduledFor: today } },
    'Harold Lindqvist did not receive Coumadin (Warfarin) scheduled for 8:00 AM',
    missedPage,
  ],
  [
    'medicationTask.alert.missedMultipleResidents',
    { residentCount: 2, taskCount: 5, scheduledFor: today },
    '2 residents have 5 missed routine medications scheduled for 8:00 AM',
    missedPage,
  ],
  [
    'medicationTask.alert.omittedMultiple',
    { resident, omittedMedicationCount: 3, scheduledFor: yesterday },
    '3 medications scheduled for Harold Lindqvist at 8:30 PM were omitted',
    'dashboard/medications/resident-tasks?residentId=r1&time=8%3A30%20PM&date=2024-03-04',
  ],
  [
    'medicationTask.alert.omitted',
    {
      resident,
      medication: { batchId: 'b1', genericName: 'Warfarin' },
      medicationTask: { id: 't1', scheduledFor: yesterday },
    },
    'Warfarin scheduled for Harold Lindqvist at 8:30 PM on Mar 4 was omitted',
    '/residents/r1/medications/mar/b1/tasks/t1',
  ],
  [
    'careTask.alert.omitted',
    { resident, careTask: { id: 'c1', scheduledFor: today }, carePlanItem: { name: 'Shower' } },
    'The care task Shower scheduled for Harold Lindqvist at 8:00 AM was omitted',
    '/residents/r1/careplan/caretask/c1',
  ],
  [
    'prn.reminder.response',
    { resident, medication, prn: { givenAt: yesterday } },
    'Coumadin (Warfarin) given to Harold Lindqvist at 8:30 PM on Mar 4 is awaiting a response',
    '/dashboard/medications/prn',
  ],
  [
    'notebooks.alert.refusedFood',
    { resident, foodLog: { recordAt: today, mealTypeId: 'lunch' } },
    'Harold Lindqvist refused to eat their Lunch at 8:00 AM',
    '/residents/r1/notebook/food',
  ],
  [
    'notebooks.alert.noBowelMovement',
    { resident, days: 1 },
    'Harold Lindqvist has not had a bowel movement in 1 day',
    '/residents/r1/notebook/bowel-movements',
  ],
  [
    'careTask.reminder.multiple',
    { taskCount: 2, scheduledFor: today },
    '2 care tasks for  are scheduled for 8:00 AM',
    '/dashboard/care?date=2024-03-05',
  ],
])('%s reads and leads as it should', (eventName, data, message, url) => {
  const shown = formatNotification({ id: 'n1', eventName, data } as AppNotification, ft, fullName)!;
  expect([plain(shown.message), shown.url]).toEqual([message, url]);
});

it('a name stays text, and an event without words is no reason to fail', () => {
  const nickname = { ...resident, firstName: 'Harold <Hal>' };
  const data = { resident: nickname, days: 4 };
  const bowels = { eventName: 'notebooks.alert.noBowelMovement', data } as unknown as AppNotification;
  // Compares the raw HTML, since removing the tags would hide what matters: the template's own tag
  // survives while the brackets in the name become entities.
  expect(formatNotification(bowels, ft, fullName)!.message).toContain(
    '<b translate="no">Harold &lt;Hal&gt; Lindqvist</b>',
  );
  // Only the event name differs from the case above, so the missing template is what gives
  // undefined.
  expect(formatNotification({ ...bowels, eventName: 'robot.alert.lost' }, ft, fullName)).toBeUndefined();
});
