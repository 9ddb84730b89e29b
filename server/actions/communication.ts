/*
 * Decides who is asked to confirm an announcement and who may change confirmations and replies.
 * Recipients become acknowledgements, one per person, and these then serve as the list of readers:
 * the counts, the addressees and the reset after a corrected text are all read from them. Creating
 * an announcement and correcting one both go through the same function, which leaves out its
 * author and former staff.
 */
import { Conflict, Forbidden } from '@feathersjs/errors';
import type { PermissionId } from '../../src/core/permissions/permissions.ts';
import type { Announcement, AnnouncementReply } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Reader } from '../records/reader.ts';
import { isChanged } from '../records/relations.ts';
import { hasLeft } from '../../src/core/helpers/has-left.ts';

/**
 * Used for the modifier and for the news alike, so a screen gets the same three numbers whether it
 * asks for them or is told of a change.
 */
const counts = (reader: Reader, { id }: { id: string }) => ({
  totalAcknowledgements: reader.count('acknowledgements', { announcementId: id }),
  readAcknowledgements: reader.count('acknowledgements', { announcementId: id, isRead: true }),
  totalReplies: reader.count('announcementReplies', { announcementId: id }),
});

/** Asks these people to confirm an announcement, unless they have left, and returns whether that is anybody. */
function address(call: Call, { id, createdBy }: Announcement, people: readonly string[]) {
  // former staff can still be in a group
  const present = { id: { $in: people, $ne: createdBy }, employmentStatus: { $nin: hasLeft } };
  // The people are looked up as users instead of being taken from the list, so somebody who is in
  // two groups, or chosen both alone and through a group, gets one acknowledgement.
  const reached = call.list('facilityUsers', present);
  // a colleague who corrects it knows the text
  for (const { id: facilityUserId } of reached)
    call.create('acknowledgements', { announcementId: id, facilityUserId, isRead: facilityUserId === call.author });
  return reached.length > 0;
}

/**
 * Authors need no permission for their own replies. For those of others, the caller names the
 * permission that fits the change.
 */
function checkAuthor(call: Call, { createdBy }: AnnouncementReply, permission: PermissionId) {
  if (createdBy !== call.author && !call.may(permission)) throw new Forbidden('You can only change your own replies');
}

export default {
  records: {
    announcements: {
      /** Nobody has read a corrected text. With new ids, a late confirmation of the earlier one finds nothing. */
      rule(call, before, after) {
        // A new announcement has no `before`. Its acknowledgements come from `recipients` below.
        if (!before || !isChanged(before, after, 'subject', 'body')) return;
        const earlier = { announcementId: after.id };
        // The people have to be read before the removal, because the acknowledgements are the
        // record of who was addressed.
        const people = call.list('acknowledgements', earlier).map(({ facilityUserId }) => facilityUserId);
        call.removeAll('acknowledgements', earlier);
        address(call, after, people);
      },
      body: {
        /** Creates one acknowledgement for every recipient except the author. */
        recipients(call, announcement, recipients) {
          const members = (groupId: string) =>
            call.list('facilityUserGroupMembers', { facilityUserGroupId: groupId }).map((one) => one.facilityUserId);
          // A group is resolved to those who are its members now. Whoever joins later isn't added
          // by this.
          const meant = recipients.flatMap(({ type, id }) => (type === 'group' ? members(id) : [id]));
          // An empty list of recipients is accepted. The conflict is for a choice that leaves
          // nobody, such as a group whose one member is the author.
          if (!address(call, announcement, meant) && recipients.length)
            throw new Conflict('This would reach nobody. Choose other recipients.');
        },
      },
      modifiers: { acknowledgementCount: { add: counts } },
      news: { created: counts, patched: counts },
      addressees: (reader, { id }) =>
        reader.list('acknowledgements', { announcementId: id }).map(({ facilityUserId }) => facilityUserId),
    },
    acknowledgements: {
      unique: ['announcementId', 'facilityUserId'],
      fixed: ['announcementId'],
      addressees: (_, { facilityUserId }) => [facilityUserId],
      // Creation passes, since there is no `before`, and so does the server itself, which may
      // change the acknowledgements of others.
      rule({ session }, before) {
        if (before && !session.isServer && before.facilityUserId !== session.facilityUserId)
          throw new Forbidden('You can only confirm announcements for yourself');
      },
      /** Updates the number of readers for everyone who views the announcement. */
      news: {
        patched: (reader, { announcementId }) => ({
          announcement: reader.list('announcements', { id: announcementId, $modify: 'acknowledgementCount' })[0],
        }),
      },
    },
    announcementReplies: {
      // Writing a new reply isn't checked here, just changing an existing one.
      rule(call, before) {
        if (before) checkAuthor(call, before, 'communication.announcements.update');
      },
      removal: (call, reply) => checkAuthor(call, reply, 'communication.announcements.delete'),
    },
    notifications: {
      fixed: ['eventName', 'data'],
      // Other changes of status are not announced in bulk.
      patchedAll(call, bulkRecords, { status }) {
        if (status === 'read') call.announce('notifications', 'readAll', { bulkRecords });
        if (status === 'archived') call.announce('notifications', 'archivedAll', { bulkRecords });
      },
    },
  },
} satisfies Area;
