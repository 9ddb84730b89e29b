/*
 * Gives each account of the facility the same set of notifications about residents and due tasks.
 * The list `news` is built once, with excerpts of resident records as they are at that moment, and
 * is then written for one account after the other. Its order matters: the first two entries are
 * stored as read, the rest as unread.
 */
import type { Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';

export const after = ['staff', 'residents'];

/** Five different notifications for every user, three of them unread. */
export default (facility: DemoFacility) => {
  // Fetches only the fields named in `$select`, so the stored notification doesn't carry the whole
  // resident record.
  const resident = (index: number) => {
    const $select = ['firstName', 'lastName', 'imageFileId', 'roomId'];
    return facility.call.get('residents', facility.idOf(`resident ${index}`), { $select });
  };
  const yesterday = facility.ago(1, '15:30');
  const breakfast = facility.ago(0, '07:45');
  const morning = facility.ago(0, '10:00');
  // If noon is still ahead, `createdAt` is capped at the present, while `scheduledFor` keeps this
  // time.
  const noon = facility.ago(0, '12:00');
  /** Each comes some minutes after what it tells. */
  const news: [eventName: string, at: string, data: Fields][] = [
    ['notebooks.alert.noBowelMovement', facility.ago(1, '07:00'), { resident: resident(2), days: 4 }],
    ['notebooks.alert.refusedWater', yesterday, { resident: resident(0), waterLog: { recordAt: yesterday } }],
    [
      'notebooks.alert.refusedFood',
      breakfast,
      { resident: resident(1), foodLog: { recordAt: breakfast, mealTypeId: 'breakfast' } },
    ],
    ['careTask.reminder.multiple', morning, { resident: resident(0), scheduledFor: morning, taskCount: 3 }],
    ['medicationTask.reminder.multipleResidents', noon, { scheduledFor: noon, taskCount: 4, residentCount: 3 }],
  ];
  for (const account of facility.place.accounts)
    news.forEach(([eventName, at, data], index) =>
      facility.call.create('notifications', {
        facilityUserId: facility.idOf(`staff ${account}`),
        createdAt: new Date(Math.min(Date.parse(at) + 5 * 60_000, Date.now())).toISOString(),
        eventName,
        status: index < 2 ? 'read' : 'unread',
        data,
      }),
    );
};
