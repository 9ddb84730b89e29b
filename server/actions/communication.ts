import { Forbidden } from '@feathersjs/errors';
import type { Area } from '../records/areas.ts';
import type { Reader } from '../records/reader.ts';
import type { Entry } from '../records/relations.ts';
import { hasLeft } from '../session/login.ts';

const counts = (reader: Reader, { id }: Entry) => ({
  totalAcknowledgements: reader.count('acknowledgements', { announcementId: id }),
  readAcknowledgements: reader.count('acknowledgements', { announcementId: id, isRead: true }),
  totalReplies: reader.count('announcementReplies', { announcementId: id }),
});

export default {
  records: {
    announcements: {
      body: {
        /** People and groups: everyone gets one acknowledgement to confirm, but not the author. */
        recipients(call, announcement, recipients: { type: 'user' | 'group'; id: string }[]) {
          const members = (groupId: string) =>
            call.list('facilityUserGroupMembers', { facilityUserGroupId: groupId }).map((one) => one['facilityUserId']);
          const meant = recipients.flatMap(({ type, id }) => (type === 'group' ? members(id) : [id]));
          // who has left can stay in a group, and would never confirm
          const people = { id: { $in: meant, $ne: announcement['createdBy'] }, employmentStatus: { $nin: hasLeft } };
          for (const { id } of call.list('facilityUsers', people))
            call.create('acknowledgements', { announcementId: announcement.id, facilityUserId: id, isRead: false });
        },
      },
      modifiers: { acknowledgementCount: { add: counts } },
      news: { created: counts },
    },
    acknowledgements: {
      unique: ['announcementId', 'facilityUserId'],
      rule({ session }, before, after) {
        if (before && after && !session.isServer && before['facilityUserId'] !== session.facilityUserId)
          throw new Forbidden('Only they themselves can confirm that');
      },
      /** How many have read it by now, for everyone who looks at it. */
      news: {
        patched: (reader, { announcementId }) => ({
          announcement: reader.list('announcements', { id: announcementId, $modify: 'acknowledgementCount' })[0],
        }),
      },
    },
    announcementReplies: {
      rule({ session }, before, after) {
        if (!before || session.isServer || before['createdBy'] === session.facilityUserId) return;
        if (!session.rights.has(`communication.announcements.${after ? 'update' : 'delete'}`))
          throw new Forbidden('This reply is by another');
      },
    },
    notifications: {
      patchedAll(call, bulkRecords, { status }) {
        if (status === 'read') call.announce('notifications', 'readAll', { bulkRecords });
        if (status === 'archived') call.announce('notifications', 'archivedAll', { bulkRecords });
      },
    },
  },
} satisfies Area;
