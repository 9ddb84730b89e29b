import { createSelector } from '@ngrx/store';
import { hasLeft } from '../../core/helpers/has-left';
import { fullName } from '../../core/helpers/person-names';
import type { Acknowledgement, Announcement, AnnouncementReply, FacilityUser } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { UserSelectors } from '../../data/session/user.state';
import {
  AcknowledgementsSelectors,
  AnnouncementRepliesSelectors,
  AnnouncementsSelectors,
} from '../../store/communication/announcements';
import { staffName } from '../../core/helpers/person-names';
import { FacilityUserGroupMembersSelectors, FacilityUsersSelectors } from '../../store/staff/staff';
import { FacilityUserGroupsSelectors } from '../../store/staff/staff-groups';
import { groupBy } from '../../store/shared/selector-helpers';

/** A text with its author, if the store has that person. */
type Signed<T> = T & { creator?: FacilityUser };

export interface AnnouncementListItem extends Signed<Announcement> {
  /** The user's own, if they are a recipient. */
  acknowledgementId?: string;
  /** Whether the user is a recipient and hasn't confirmed it. */
  canConfirm: boolean;
  isRead: boolean;
  belongsToUser: boolean;
  /** "You" for the user's own announcements. */
  author: string;
  replies: readonly Signed<AnnouncementReply>[];
  /** `undefined` until counted. */
  totalAcknowledgements?: number;
  readAcknowledgements?: number;
}

const people = entitySelectors('facilityUsers');

/** To tell whoever reads an announcement that its text has changed since (`asOpened`). */
export const byText = {
  keyOf: ({ id }: Pick<Announcement, 'id'>) => id,
  textOf: ({ subject, body }: Pick<Announcement, 'subject' | 'body'>) => `${subject}\n${body}`,
};

/** The newest first. */
export const selectAnnouncementListItems = createSelector(
  AnnouncementsSelectors.selectAll,
  AcknowledgementsSelectors.selectAcknowledgementsByAnnouncementAndFacilityUser,
  AnnouncementRepliesSelectors.selectAll,
  people.selectEntities,
  UserSelectors.selectFacilityUserId,
  (all, acknowledgements, replies, staff, me) => {
    const signed = <T extends { createdBy: string | null }>(record: T) => ({
      ...record,
      creator: staff[record.createdBy ?? ''],
    });
    const repliesTo = groupBy(replies.map(signed), ({ announcementId }) => announcementId);
    return all
      .map((announcement): AnnouncementListItem => {
        const { id, createdBy } = announcement;
        const { creator } = signed(announcement);
        const mine = acknowledgements[`${id}${me}`];
        const belongsToUser = createdBy === me;
        return {
          ...announcement,
          creator,
          acknowledgementId: mine?.id,
          canConfirm: !!mine,
          isRead: !!mine?.isRead,
          belongsToUser,
          author: belongsToUser ? 'You' : creator ? staffName(creator) : '',
          replies: repliesTo[id] ?? [],
        };
      })
      .reverse();
  },
);

/** The recipients of an announcement, by whether they have read it. */
export const selectAcknowledgementLists = (announcementId: string) =>
  createSelector(
    AcknowledgementsSelectors.selectAnnouncementAcknowledgements(announcementId),
    people.selectEntities,
    (all, staff) => {
      const listed = all.map((one) => ({ ...one, facilityUser: staff[one.facilityUserId] }));
      const those = (read: boolean) => listed.filter(({ isRead }: Acknowledgement) => isRead === read);
      return { unread: those(false), read: those(true) };
    },
  );

/** A possible recipient of an announcement. The server gets it in this form. */
export interface RecipientOption {
  type: 'user' | 'group';
  id: string;
  name: string;
  imageFileId?: string | null;
  genderId?: FacilityUser['genderId'];
  disabled?: boolean;
}

/** Upper case before lower case. Other lists of names ignore it. */
const byName = (a: RecipientOption, b: RecipientOption) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0);

export const selectRecipientOptions = createSelector(
  FacilityUsersSelectors.selectCurrentFacilityLinkedUsers,
  FacilityUserGroupsSelectors.selectAll,
  FacilityUserGroupMembersSelectors.selectAll,
  people.selectEntities,
  UserSelectors.selectFacilityUserId,
  (staff, groups, members, everybody, me) => {
    // announcements don't reach people who have left
    const present = members.filter((one) => !hasLeft.includes(everybody[one.facilityUserId]?.employmentStatus ?? ''));
    const membersOf = groupBy(present, ({ facilityUserGroupId }) => facilityUserGroupId);
    const users = staff
      .filter(({ id, employmentStatus }) => id !== me && employmentStatus === 'active')
      .map(({ id, firstName, lastName, imageFileId, genderId }): RecipientOption => ({
        type: 'user',
        id,
        name: fullName({ firstName, lastName }),
        imageFileId,
        genderId,
      }));
    const groupOptions = groups.map(({ id, name }): RecipientOption => {
      const others = membersOf[id]?.filter(({ facilityUserId }) => facilityUserId !== me).length;
      const note = others ? '' : others === 0 ? ' (Only You)' : ' (No Members)';
      return { type: 'group', id, name: name + note, disabled: !!note };
    });
    return { users: users.sort(byName), groups: groupOptions.sort(byName) };
  },
);
