/*
 * Creates two announcements for the same recipients, then marks acknowledgements as read and adds
 * one reply. It creates no acknowledgements itself but lists those that exist once the
 * announcements do, so the announcements have to come first. Does nothing outside the main
 * facility.
 */
import type { DemoFacility } from './demo-facility.ts';

export const after = ['staff', 'residents'];

/** One announcement that everyone has read, and one that the caregiver has not. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const { call } = facility;
  const caregiver = facility.idOf('staff caregiver');
  const recipients = [
    { type: 'group', id: facility.idOf('group Day shift') },
    { type: 'group', id: facility.idOf('group Night shift') },
    { type: 'user', id: facility.idOf('staff noor') },
  ] as const;
  const garden = facility.add('announcements', 'announcement garden', {
    createdAt: facility.at(-4, '09:15'),
    subject: 'The garden door is repaired',
    body: 'It closes by itself again.\nPlease do not hold it open with a chair.',
    recipients,
  });
  const drill = facility.add('announcements', 'announcement drill', {
    createdAt: facility.at(-1, '11:00'),
    subject: 'Fire drill on Friday',
    body: 'We meet at 10:00 by the alder tree.\nResidents who need a wheelchair go first.',
    recipients,
  });
  // Matches each acknowledgement of the first announcement, but for the second one only those of
  // people other than the caregiver, whose own is left as it is.
  const read = { $or: [{ announcementId: garden }, { announcementId: drill, facilityUserId: { $ne: caregiver } }] };
  for (const { id } of call.list('acknowledgements', read)) call.patch('acknowledgements', id, { isRead: true });
  call.create('announcementReplies', {
    announcementId: garden,
    createdAt: facility.at(-4, '13:40'),
    body: 'Thank you! The draft in room 104 is gone too.',
    createdBy: facility.idOf('staff alex'),
  });
};
