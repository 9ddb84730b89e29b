import type { House } from './house.ts';

export const after = ['staff', 'residents'];

/** One that everybody has read, and one that still waits for the caregiver. */
export default (house: House) => {
  if (!house.isMain) return;
  const { call } = house;
  const group = (name: string) => ({ type: 'group', id: house.idOf(`group ${name}`) });
  const garden = house.add('announcements', 'announcement garden', {
    subject: 'The garden door is repaired',
    body: '<p>It closes by itself again. Please do not hold it open with a chair.</p>',
    recipients: [group('Day shift'), group('Night shift')],
  });
  for (const { id } of call.list('acknowledgements', { announcementId: garden }))
    call.patch('acknowledgements', id, { isRead: true });
  call.create('announcementReplies', {
    announcementId: garden,
    body: 'Thank you! The draft in room 104 is gone too.',
    createdBy: house.idOf('staff alex'),
  });
  house.add('announcements', 'announcement drill', {
    subject: 'Fire drill on Friday',
    body: '<p>We meet at 10:00 by the alder tree. Residents who need a wheelchair go first.</p>',
    recipients: [{ type: 'user', id: house.idOf('staff caregiver') }],
  });
};
