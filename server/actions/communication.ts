import type { Area } from '../records/areas.ts';

export default {
  records: {
    announcements: {
      body: {
        /** People and groups: everyone gets one acknowledgement to confirm, but not the author. */
        recipients(call, announcement, recipients: { type: 'user' | 'group'; id: string }[]) {
          const members = (groupId: string) =>
            call.list('facilityUserGroupMembers', { facilityUserGroupId: groupId }).map((one) => one['facilityUserId']);
          const people = new Set(recipients.flatMap(({ type, id }) => (type === 'group' ? members(id) : [id])));
          people.delete(announcement['createdBy']);
          for (const facilityUserId of people)
            call.create('acknowledgements', { announcementId: announcement.id, facilityUserId, isRead: false });
        },
      },
      modifiers: {
        acknowledgementCount: {
          add: (reader, { id }) => ({
            totalAcknowledgements: reader.count('acknowledgements', { announcementId: id }),
            readAcknowledgements: reader.count('acknowledgements', { announcementId: id, isRead: true }),
            totalReplies: reader.count('announcementReplies', { announcementId: id }),
          }),
        },
      },
    },
    acknowledgements: { unique: ['announcementId', 'facilityUserId'] },
    notifications: {
      patchedAll(call, bulkRecords, { status }) {
        if (status === 'read') call.announce('notifications', 'readAll', { bulkRecords });
        if (status === 'archived') call.announce('notifications', 'archivedAll', { bulkRecords });
      },
    },
  },
} satisfies Area;
