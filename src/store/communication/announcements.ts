/*
 * Combines announcements with the acknowledgements of their recipients and declares the requests
 * of the announcement screens. An acknowledgement is found by a key made of announcement and
 * person; the unread list looks up the user's own with it, and the cards are built from that list.
 * Confirming goes the other way: a card's `acknowledgementId` can be handed to the shared
 * `acknowledge` request, which names the exact acknowledgement that the user saw.
 */
import { createSelector } from '@ngrx/store';
import { fullName } from '../../core/helpers/person-names';
import { Acknowledgement, Announcement } from '../../data/entities/records';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents, New } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';

/* Announcements to staff, with their confirmations and replies. */

const announcements = entitySelectors('announcements');
const acknowledgements = entitySelectors('acknowledgements');
const people = entitySelectors('facilityUsers');

/**
 * Builds the key for both writing and reading the index, so the order of the two ids must be the
 * same everywhere. Announcement 'a1' and person 'u2' give 'a1u2'.
 */
const keyOf = ({ announcementId, facilityUserId }: Pick<Acknowledgement, 'announcementId' | 'facilityUserId'>) =>
  announcementId + facilityUserId;
/**
 * Keeps one acknowledgement for each announcement and person, and an unconfirmed one wins over a
 * confirmed one. Otherwise a corrected text could pass for confirmed because of the confirmation
 * of its earlier wording.
 */
const selectByAnnouncementAndUser = createSelector(
  acknowledgements.selectAll,
  (all): Readonly<Partial<Record<string, Acknowledgement>>> => {
    // that of an earlier text may still be there, confirmed
    const latestLast = all.toSorted((a, b) => Number(b.isRead) - Number(a.isRead));
    // With equal keys, `Object.fromEntries` keeps the last entry. The sort puts `isRead: true` (1)
    // before `false` (0), so of a confirmed and an unconfirmed one with the key 'a1u2', the
    // unconfirmed one remains.
    return Object.fromEntries(latestLast.map((one) => [keyOf(one), one]));
  },
);

export const AcknowledgementsSelectors = {
  ...acknowledgements,
  /** The key is the announcement's id, directly followed by that of the person. */
  selectAcknowledgementsByAnnouncementAndFacilityUser: selectByAnnouncementAndUser,
  // Each call creates a new selector with its own cache. Keep the result while the id stays the
  // same, or the filter runs again for each new selector.
  selectAnnouncementAcknowledgements: (announcementId: string) =>
    createSelector(acknowledgements.selectAll, (all) => all.filter((one) => one.announcementId === announcementId)),
};
export const AnnouncementRepliesSelectors = entitySelectors('announcementReplies');

/** Announcements that the user has received and not confirmed, newest first. */
const selectUnread = createSelector(
  announcements.selectAll,
  selectByAnnouncementAndUser,
  UserSelectors.selectFacilityUserId,
  (all, byKey, me) =>
    all
      .map((one) => ({ ...one, mine: byKey[keyOf({ announcementId: one.id, facilityUserId: me ?? '' })] }))
      .filter(({ mine, createdBy }) => mine && !mine.isRead && createdBy !== me)
      .reverse(),
);

/** The server only sends counts if the query asks for them. Missing counts are not zero. */
const countsOf = ({ totalAcknowledgements, readAcknowledgements, totalReplies }: Announcement) => ({
  totalAcknowledgements: totalAcknowledgements ?? null,
  readAcknowledgements: readAcknowledgements ?? null,
  totalReplies: totalReplies ?? null,
});

/**
 * Cards come from `selectUnread`, which is why `isRead` and `canConfirm` are constants: a
 * confirmed announcement leaves the list instead of changing its card. In the metrics, a count of
 * 0 stays 0 and only a missing one becomes `null`, so a view can tell "none" from "not asked for".
 */
export const AnnouncementsSelectors = {
  ...announcements,
  /** For each announcement, the numbers of recipients, confirmations and replies. */
  selectMetrics: createSelector(
    announcements.selectAll,
    (all): Readonly<Partial<Record<string, ReturnType<typeof countsOf>>>> =>
      Object.fromEntries(all.map((announcement) => [announcement.id, countsOf(announcement)])),
  ),
  selectUnread,
  selectAnnouncementsCards: createSelector(selectUnread, people.selectEntities, (unread, staff) =>
    unread.map(({ id, subject, body, createdAt, createdBy, editedBy, editedAt, mine }) => ({
      id,
      acknowledgementId: mine?.id,
      subject,
      body,
      date: createdAt,
      createdBy: fullName(staff[createdBy ?? '']),
      editedBy,
      editedAt,
      isRead: false,
      canConfirm: true,
    })),
  ),
};

/**
 * Without an id, the server changes the user's own acknowledgement, if it is still the one that they saw: a corrected text
 * has another.
 */
const acknowledge = ask.update('acknowledgements', {
  // With 'a1' and 'k9' the query is `{ announcementId: 'a1', id: 'k9' }`. Without the second
  // argument the `id` key is absent, not `undefined`, and the query names the announcement alone.
  payload: (announcementId: string, acknowledgementId?: string) => ({
    id: null,
    changes: { isRead: true },
    params: { query: { announcementId, ...(acknowledgementId && { id: acknowledgementId }) } } as RequestParams,
  }),
});

export const AnnouncementsPageActions = pageEvents('Announcements Page', {
  'Get Announcements Page Info': ask.load('announcements', { allPages: false }),
  'Get Older Announcements': ask.get('announcements'),
  'Delete Announcement': ask.delete('announcements', { params: { toast: 'Announcement deleted successfully!' } }),
  'Acknowledge Announcement': acknowledge,
});
export const AnnouncementDetailPageActions = pageEvents('Announcement Detail Page', {
  'Update Announcement': ask.update('announcements', { params: { toast: 'Announcement updated successfully!' } }),
  'Acknowledge Announcement': acknowledge,
  'Create Reply': ask.create('announcementReplies', {
    payload: paramsProps<{ reply: { announcementId: string; body: string } }>(),
    // The caller passes `reply`, but the request carries it as `announcementReply`, with the
    // params unchanged.
    prepare: ({ reply, params }) => ({ announcementReply: reply, params }),
  }),
});
/**
 * The `id` alone doesn't tell a person from a group, so `type` has to go with it.
 */
type Recipient = { type: 'user' | 'group'; id: string; name: string };
export const AnnouncementFormActions = pageEvents('Announcement Form', {
  'Create Announcement': ask.create('announcements', {
    payload: paramsProps<New<'announcements', { recipients: readonly Recipient[] }>>({
      toast: 'Announcement created successfully!',
    }),
  }),
  'Load Facility User Group Members': ask.search('facilityUserGroupMembers'),
});
export const AcknowledgementsModalActions = pageEvents('Acknowledgements Modal', {
  'Load Acknowledgements': ask.search('acknowledgements'),
});
export const UnreadAnnouncementModalActions = pageEvents('Unread Announcement Modal', {
  'Acknowledge Announcement': acknowledge,
});
