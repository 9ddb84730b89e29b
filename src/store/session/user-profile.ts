/*
 * Gives the signed-in user's account a wider type and the page events that load and change it.
 * Replies are turned into actions of the user state, which selectUserProfile reads, so no second
 * copy of the account is kept here.
 */
import { createSelector, props } from '@ngrx/store';
import { ask, paramsProps, pageEvents } from '../../data/requests/page-events';
import { User, UserApiActions, UserSelectors } from '../../data/session/user.state';

/** The signed-in user's own account. */
export interface UserProfile extends User {
  receivePushNotifications?: boolean | null;
  /** The phones that receive push notifications. */
  fcmDevices?: readonly { deviceId: string }[] | null;
}
/**
 * Returns the same object as selectUser; only the type is wider, and the added fields can be
 * absent.
 */
export const selectUserProfile = createSelector(UserSelectors.selectUser, (user): UserProfile | null => user);

export const UserProfilePageActions = pageEvents('User Profile Page', {
  'Update User': ask.update('facilityUsers', {
    payload: paramsProps<{ id: string; changes: Partial<UserProfile> }>(),
    path: 'users',
    replyActions: (user: UserProfile) => UserApiActions.updateUserSuccess({ user }),
  }),
  'Get User': ask.fetch('facilityUsers', {
    path: 'users',
    replyActions: (user: UserProfile) => UserApiActions.fetchUserSuccess({ user }),
  }),
  'Register Push Notifications': props<{ userId: string }>(),
  'Unregister Push Notifications': props<{ userId: string }>(),
});
