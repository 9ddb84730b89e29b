import type { Fields } from '../records/relations.ts';
import type { DemoFacility } from './demo-facility.ts';

export const after = ['staff', 'residents'];

/** Five different notifications for every user, three of them unread. */
export default (facility: DemoFacility) => {
  const resident = (index: number) => {
    const $select = ['firstName', 'lastName', 'imageFileId'];
    return facility.call.get('residents', facility.idOf(`resident ${index}`), { $select });
  };
  const news: [eventName: string, hoursAgo: number, data: Fields][] = [
    ['notebooks.alert.noBowelMovement', 30, { resident: resident(2), days: 4 }],
    ['notebooks.alert.refusedWater', 28, { resident: resident(0), waterLog: { recordAt: facility.at(-1, '15:30') } }],
    [
      'notebooks.alert.refusedFood',
      3,
      {
        resident: resident(1),
        foodLog: { recordAt: facility.at(0, '07:45'), mealTypeId: 'breakfast' },
      },
    ],
    ['careTask.reminder.multiple', 2, { resident: resident(0), scheduledFor: facility.at(0, '10:00'), taskCount: 3 }],
    [
      'medicationTask.reminder.multipleResidents',
      1,
      {
        scheduledFor: facility.at(0, '12:00'),
        taskCount: 4,
        residentCount: 3,
      },
    ],
  ];
  for (const account of facility.place.accounts)
    news.forEach(([eventName, hoursAgo, data], index) =>
      facility.call.create('notifications', {
        facilityUserId: facility.idOf(`staff ${account}`),
        createdAt: new Date(Date.now() - hoursAgo * 3_600_000).toISOString(),
        eventName,
        status: index < 2 ? 'read' : 'unread',
        data,
      }),
    );
};
