/*
 * Selects the user's notifications in the current facility and declares the requests that load,
 * read and archive them. The selectors build on one filtered list, so the unread count leaves out
 * other facilities' notifications even when the store holds them. Changes come in two forms: one
 * names a single notification by id, the other has a `null` id and lets a query choose.
 */
import { createSelector } from '@ngrx/store';
import { oldestNotification } from '../../core/helpers/oldest-notification';
import { now } from '../../core/time/clock';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';

const notifications = entitySelectors('notifications');

/** The user's notifications in this facility. The store can contain others. */
const selectNotifications = createSelector(
  notifications.selectAll,
  UserSelectors.selectFacilityUserId,
  UserSelectors.selectFacilityId,
  (all, me, here) => all.filter(({ facilityUserId, facilityId }) => facilityUserId === me && facilityId === here),
);

export const NotificationsSelectors = {
  ...notifications,
  selectNotifications,
  selectUnArchived: createSelector(selectNotifications, (all) => all.filter(({ status }) => status !== 'archived')),
  selectUnreadCount: createSelector(
    selectNotifications,
    (all) => all.filter(({ status }) => status === 'unread').length,
  ),
};

/**
 * A function rather than a constant, because the oldest date depends on the time of the request.
 * In an app that stays open for days, a fixed object would keep asking from the first day's limit.
 */
const list = () => ({ query: { status: { $in: ['unread', 'read'] }, createdAt: { $gte: oldestNotification(now()) } } });
/**
 * Takes the status first and returns the payload function, so one definition serves both `read`
 * and the archive event.
 */
const change = (status: 'read' | 'archived') => (id: string) => ({ id, changes: { status } });
/** Marks one as read, unless it is archived. The user doesn't need to know of a failure. */
const read = (id: string) => ({
  ...change('read')(id),
  params: { query: { status: 'unread' }, errorMessages: { skip: true } } as RequestParams,
});
/** Without an id, the server changes all of the user's own that the query selects. */
const changeAll = (status: 'read' | 'archived', query: object) => () => ({
  id: null,
  changes: { status },
  params: { query, ...(status === 'read' && { errorMessages: { skip: true } }) } as RequestParams,
});

export const NotificationMenuPageActions = pageEvents('Notification Menu Page', {
  'Load Notifications': ask.load('notifications', { payload: () => ({ params: list() as RequestParams }) }),
  'Refresh Notifications': ask.load('notifications', { payload: () => ({ params: list() as RequestParams }) }),
  'Pull Refresh Notifications': ask.load('notifications', {
    // The refresher travels beside the query in `params`, so it isn't part of what selects the
    // notifications.
    payload: (refresher: RequestParams['refresher']) => ({
      params: { ...list(), refresher } as RequestParams,
    }),
  }),
  'Archive Notification': ask.update('notifications', { payload: change('archived') }),
  'Archive All Notifications': ask.update('notifications', { payload: changeAll('archived', {}) }),
  'Read Notification': ask.update('notifications', { payload: read }),
  'Read Notifications': ask.update('notifications', {
    // `changeAll` returns a payload function, hence the call at the end. The ids go into the
    // query, not into `id`, so one request covers them all. Asking for 'unread' as well keeps a
    // notification that was archived meanwhile from turning back into a read one.
    payload: (ids: readonly string[]) => changeAll('read', { id: { $in: ids }, status: 'unread' })(),
  }),
});

export interface PushNotificationData {
  /** The id of the notification. */
  id: string;
  /** The page to open. */
  url?: string;
  facilityId?: string;
}
export const NotificationPushActions = pageEvents('Notification Push', {
  'Notification Received': ask.fetch('notifications', {
    payload: paramsProps<{ data: PushNotificationData }>({ errorMessages: { skip: true } }),
    keepAllReplies: true,
    // Only the notification's id is taken from the pushed data to form the request; `url` and
    // `facilityId` stay in the event's payload.
    prepare: ({ data }) => ({ id: data.id }),
  }),
});
