import { createActionGroup, createSelector } from '@ngrx/store';
import { Acknowledgement, Announcement, FacilityUser } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';
import { ById, Change, New, search } from '../shared/payloads';

/* Announcements: what staff write to each other, who has read it, and what they answer. */

const announcements = entitySelectors('announcements');
const acknowledgements = entitySelectors('acknowledgements');
const people = entitySelectors('facilityUsers');

const keyOf = ({ announcementId, facilityUserId }: Pick<Acknowledgement, 'announcementId' | 'facilityUserId'>) =>
  announcementId + facilityUserId;
const selectByAnnouncementAndUser = createSelector(
  acknowledgements.selectAll,
  (all): Readonly<Partial<Record<string, Acknowledgement>>> => Object.fromEntries(all.map((one) => [keyOf(one), one])),
);

export const AcknowledgementsSelectors = {
  ...acknowledgements,
  /** By the id of the announcement, directly followed by that of the person. */
  selectAcknowledgementsByAnnouncementAndFacilityUser: selectByAnnouncementAndUser,
  selectAnnouncementAcknowledgements: (announcementId: string) =>
    createSelector(acknowledgements.selectAll, (all) => all.filter((one) => one.announcementId === announcementId)),
};
export const AnnouncementRepliesSelectors = entitySelectors('announcementReplies');

/** Those that the user has been sent and not confirmed, the newest first. */
const selectUnread = createSelector(
  announcements.selectAll,
  selectByAnnouncementAndUser,
  UserSelectors.selectFacilityUserId,
  (all, byKey, me) =>
    all
      .filter(({ id, createdBy }) => {
        const mine = byKey[keyOf({ announcementId: id, facilityUserId: me ?? '' })];
        return mine && !mine.isRead && createdBy !== me;
      })
      .reverse(),
);
const nameOf = (person: FacilityUser | undefined) => (person ? `${person.firstName} ${person.lastName}` : '');

/** The server counts only where a list asks for it; what was not counted is not zero. */
const countsOf = ({ totalAcknowledgements, readAcknowledgements, totalReplies }: Announcement) => ({
  totalAcknowledgements: totalAcknowledgements ?? null,
  readAcknowledgements: readAcknowledgements ?? null,
  totalReplies: totalReplies ?? null,
});

export const AnnouncementsSelectors = {
  ...announcements,
  /** Of each announcement: to how many people it went, how many confirmed it, how many replies there are. */
  selectMetrics: createSelector(
    announcements.selectAll,
    (all): Readonly<Partial<Record<string, ReturnType<typeof countsOf>>>> =>
      Object.fromEntries(all.map((announcement) => [announcement.id, countsOf(announcement)])),
  ),
  selectUnread,
  selectAnnouncementsCards: createSelector(selectUnread, people.selectEntities, (unread, staff) =>
    unread.map(({ id, subject, body, createdAt, createdBy }) => ({
      id,
      subject,
      body,
      date: createdAt,
      createdBy: nameOf(staff[createdBy ?? '']),
      isRead: false,
      canConfirm: true,
    })),
  ),
};

/** Without an id the server takes the user's own acknowledgement. */
const acknowledge = (announcementId: string) => ({
  id: null,
  changes: { isRead: true },
  params: { query: { announcementId } } as RequestParams,
});

export const AnnouncementsPageActions = createActionGroup({
  source: 'Announcements Page',
  events: {
    'Get Announcements Page Info': paramsProps<object>(),
    'Get Older Announcements': paramsProps<object>(),
    'Delete Announcement': paramsProps<ById>({ toast: 'Announcement deleted successfully!' }),
    'Acknowledge Announcement': acknowledge,
  },
});
export const AnnouncementDetailPageActions = createActionGroup({
  source: 'Announcement Detail Page',
  events: {
    'Update Announcement': paramsProps<Change<'announcements'>>({ toast: 'Announcement updated successfully!' }),
    'Acknowledge Announcement': acknowledge,
    'Create Reply': paramsProps<{ reply: { announcementId: string; body: string } }>(),
  },
});
type Recipient = { type: 'user' | 'group'; id: string; name: string };
export const AnnouncementFormActions = createActionGroup({
  source: 'Announcement Form',
  events: {
    'Create Announcement': paramsProps<New<'announcements', { recipients: readonly Recipient[] }>>({
      toast: 'Announcement created successfully!',
    }),
    'Load Facility User Group Members': paramsProps<object>(),
  },
});
export const AcknowledgementsModalActions = createActionGroup({
  source: 'Acknowledgements Modal',
  events: { 'Load Acknowledgements': paramsProps<object>() },
});
export const UnreadAnnouncementModalActions = createActionGroup({
  source: 'Unread Announcement Modal',
  events: { 'Acknowledge Announcement': acknowledge },
});

export const announcementRequests = [
  // the page begins with the newest ones, and asks for older ones when somebody scrolls down to them
  ask(AnnouncementsPageActions.getAnnouncementsPageInfo).load('announcements', { allPages: false }),
  ask(AnnouncementsPageActions.getOlderAnnouncements).get('announcements'),
  ask(AnnouncementsPageActions.deleteAnnouncement).delete('announcements'),
  ask(AnnouncementDetailPageActions.updateAnnouncement).update('announcements'),
  ask(AnnouncementDetailPageActions.createReply).create('announcementReplies', {
    prepare: ({ reply, params }) => ({ announcementReply: reply, params }),
  }),
  ask(AnnouncementFormActions.createAnnouncement).create('announcements'),
  ask(AnnouncementFormActions.loadFacilityUserGroupMembers).get('facilityUserGroupMembers', search),
  ask(AcknowledgementsModalActions.loadAcknowledgements).get('acknowledgements', search),
  ask(AnnouncementsPageActions.acknowledgeAnnouncement).update('acknowledgements'),
  ask(AnnouncementDetailPageActions.acknowledgeAnnouncement).update('acknowledgements'),
  ask(UnreadAnnouncementModalActions.acknowledgeAnnouncement).update('acknowledgements'),
];
