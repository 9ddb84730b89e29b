import { createActionGroup, createSelector, props } from '@ngrx/store';
import { ask, paramsProps } from '../../data/requests/requests';
import { User, UserApiActions, UserSelectors } from '../../data/session/user.state';

/** What the signed-in user can see and change of their own account. */
export interface UserProfile extends User {
  receivePushNotifications?: boolean | null;
  /** The phones that get them. */
  fcmDevices?: readonly { deviceId: string }[] | null;
}
export const selectUserProfile = createSelector(UserSelectors.selectUser, (user): UserProfile | null => user);

export const UserProfilePageActions = createActionGroup({
  source: 'User Profile Page',
  events: {
    'Update User': paramsProps<{ id: string; changes: Partial<UserProfile> }>(),
    'Register Push Notifications': props<{ userId: string }>(),
    'Unregister Push Notifications': props<{ userId: string }>(),
  },
});

export const userProfileRequests = [
  // Accounts are no records of the store: the session holds the one that matters. Its changes keep their order among
  // those of staff, whose ids are others.
  ask(UserProfilePageActions.updateUser).update('facilityUsers', {
    path: 'users',
    answer: (user: UserProfile) => UserApiActions.updateUserSuccess({ user }),
  }),
];
