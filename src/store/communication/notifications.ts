import { createActionGroup, createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps, RequestParams } from '../../data/requests/requests';
import { UserSelectors } from '../../data/session/user.state';

const notifications = entitySelectors('notifications');

/** What the user has been told here; the store may hold what belongs to another facility. */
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

const list = { query: { status: { $in: ['unread', 'read'] } } };
const change = (status: 'read' | 'archived') => (id: string) => ({ id, changes: { status } });
/** Without an id, the server takes all of the user's own that the query selects. */
const changeAll = (status: 'read' | 'archived', query: object) => () => ({
  id: null,
  changes: { status },
  params: { query } as RequestParams,
});

export const NotificationMenuPageActions = createActionGroup({
  source: 'Notification Menu Page',
  events: {
    'Load Notifications': () => ({ params: list as RequestParams }),
    'Refresh Notifications': () => ({ params: list as RequestParams }),
    'Pull Refresh Notifications': (refresher: RequestParams['refresher']) => ({
      params: { ...list, refresher } as RequestParams,
    }),
    'Archive Notification': change('archived'),
    'Archive All Notifications': changeAll('archived', {}),
    'Read Notification': change('read'),
    'Read Notifications': changeAll('read', { status: 'unread' }),
  },
});

export interface PushNotificationData {
  /** Of the notification. */
  id: string;
  /** Where it leads. */
  url?: string;
  facilityId?: string;
}
export const NotificationPushActions = createActionGroup({
  source: 'Notification Push',
  // nobody has asked for it, so nobody is told if it fails
  events: {
    'Notification Received': paramsProps<{ data: PushNotificationData }>({ errorMessages: { skip: true } }),
  },
});

const menu = NotificationMenuPageActions;
export const notificationRequests = [
  ask(menu.loadNotifications).load('notifications'),
  ask(menu.refreshNotifications).load('notifications'),
  ask(menu.pullRefreshNotifications).load('notifications'),
  ask(menu.archiveNotification).update('notifications'),
  ask(menu.archiveAllNotifications).update('notifications'),
  ask(menu.readNotification).update('notifications'),
  ask(menu.readNotifications).update('notifications'),
  ask(NotificationPushActions.notificationReceived).fetch('notifications', {
    each: true,
    prepare: ({ data }) => ({ id: data.id }),
  }),
];
