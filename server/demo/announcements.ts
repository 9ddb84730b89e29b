import type { House } from './house.ts';

export const after = ['staff', 'residents'];

/** One that everybody has read, and one that only the caregiver has not. */
export default (house: House) => {
  if (!house.isMain) return;
  const { call } = house;
  const caregiver = house.idOf('staff caregiver');
  const recipients = [
    { type: 'group', id: house.idOf('group Day shift') },
    { type: 'group', id: house.idOf('group Night shift') },
    { type: 'user', id: house.idOf('staff noor') },
  ] as const;
  const garden = house.add('announcements', 'announcement garden', {
    createdAt: house.at(-4, '09:15'),
    subject: 'The garden door is repaired',
    body: 'It closes by itself again.\nPlease do not hold it open with a chair.',
    recipients,
  });
  const drill = house.add('announcements', 'announcement drill', {
    createdAt: house.at(-1, '11:00'),
    subject: 'Fire drill on Friday',
    body: 'We meet at 10:00 by the alder tree.\nResidents who need a wheelchair go first.',
    recipients,
  });
  const read = { $or: [{ announcementId: garden }, { announcementId: drill, facilityUserId: { $ne: caregiver } }] };
  for (const { id } of call.list('acknowledgements', read)) call.patch('acknowledgements', id, { isRead: true });
  call.create('announcementReplies', {
    announcementId: garden,
    createdAt: house.at(-4, '13:40'),
    body: 'Thank you! The draft in room 104 is gone too.',
    createdBy: house.idOf('staff alex'),
  });
};
