/*
 * Keeps the signed-in user, their facility and their permissions in one slice of the store. Each
 * of the four ways to sign in has a start action that raises `loading`, a success that rebuilds
 * the whole state from the server's reply, and a failure that ends authentication but leaves the
 * rest of the user data standing. Replies about the user alone touch little besides `user`. Pages
 * and services read the result through the selectors exported at the end.
 */
import { createActionGroup, createFeature, createReducer, emptyProps, on, props } from '@ngrx/store';
import type { RecordOf } from '../entities/records';

/** An account. In each of their facilities, its owner is also a facility user. */
export interface User {
  id: string;
  email: string;
  firstName: string | null;
  middleName?: string | null;
  lastName: string | null;
}

/** A facility that the user can switch to. Some roles work only within its `geofence`. */
export type ReachableFacility = RecordOf<'facilities'> & {
  /**
   * `radius` comes with every geofence, but `point` may be missing, so check both levels before
   * measuring a distance.
   */
  geofence?: { point?: { latitude: number; longitude: number }; radius: number } | null;
};

/** The server's reply to every sign-in. */
export interface LoginData {
  accessToken: string;
  user: User;
  /**
   * Supplies the facility and organisation ids of the state; `user` itself carries neither.
   */
  facilityUser: RecordOf<'facilityUsers'>;
  permissions: string[];
  geofenceEnforced: boolean;
  facilityList: ReachableFacility[];
  facilitySettings?: RecordOf<'facilitySettings'>[];
  /** For devices with a wrong clock. */
  serverTime?: string;
}

/**
 * The action types become `[App] Clear Store` and `[App] Clear All Non User State`. `resetActions`
 * repeats these strings by hand, so a renamed source or event must be changed there too.
 */
export const AppActions = createActionGroup({
  source: 'App',
  events: { 'Clear Store': emptyProps(), 'Clear All Non User State': emptyProps() },
});

type Success = { loginData: LoginData };
type Fail = { error: unknown };
/**
 * All successes carry the same `loginData` and all failures the same `error`, which lets one
 * reducer case serve four actions. A new way to sign in has to be added to all three groups of the
 * reducer.
 */
export const AuthenticationActions = createActionGroup({
  source: 'Authentication',
  events: {
    Signup: emptyProps(),
    'Signup Success': props<Success>(),
    'Signup Fail': props<Fail>(),
    Login: emptyProps(),
    'Login Success': props<Success>(),
    'Login Fail': props<Fail>(),
    'Authenticate With Stored Token': emptyProps(),
    'Authenticate With Stored Token Success': props<Success>(),
    'Authenticate With Stored Token Fail': props<Fail>(),
    'Authenticate Facility Change': emptyProps(),
    'Authenticate Facility Change Success': props<Success>(),
    'Authenticate Facility Change Fail': props<Fail>(),
    Logout: props<{ userId?: string }>(),
  },
});

/**
 * A fetched user replaces the one in the state, while an update may be partial and is merged over
 * it, so fields it leaves out keep their values.
 */
export const UserApiActions = createActionGroup({
  source: 'User API',
  events: {
    'Fetch User Success': props<{ user: User }>(),
    'Fetch User Fail': props<Fail>(),
    'Update User Success': props<{ user: Partial<User> }>(),
    'Update User Fail': props<Fail>(),
    'Save FCM Token': props<{ userId?: string; fcmToken: string }>(),
  },
});

export interface UserState {
  user: User | null;
  facilityUserId: string | null;
  facilityId: string | null;
  orgId: string | null;
  /**
   * The list `['a', 'b']` is stored as `{ a: true, b: true }`, so a check is a plain lookup. An id
   * that was not granted gives undefined, not false, and duplicates collapse.
   */
  permissions: Readonly<Record<string, true>>;
  facilityList: readonly ReachableFacility[];
  /**
   * Ask this, not `user`, whether somebody is signed in: after a failed attempt `user` can still
   * be set while this is false.
   */
  isAuthenticated: boolean;
  geofenceEnforced: boolean;
  loading: boolean;
  loaded: boolean;
  /**
   * Stays through the start of another attempt; a successful sign-in sets it back to null.
   */
  error: unknown;
}

const nobody: UserState = {
  user: null,
  facilityUserId: null,
  facilityId: null,
  orgId: null,
  permissions: {},
  facilityList: [],
  isAuthenticated: false,
  geofenceEnforced: false,
  loading: false,
  loaded: false,
  error: null,
};

const { signup, login, authenticateWithStoredToken, authenticateFacilityChange } = AuthenticationActions;
const { signupSuccess, loginSuccess, authenticateWithStoredTokenSuccess, authenticateFacilityChangeSuccess } =
  AuthenticationActions;
const { signupFail, loginFail, authenticateWithStoredTokenFail, authenticateFacilityChangeFail } =
  AuthenticationActions;

/** The signed-in user, their facility and their permissions there. */
export const userFeature = createFeature({
  name: 'user',
  reducer: createReducer(
    nobody,
    on(signup, login, authenticateWithStoredToken, authenticateFacilityChange, (state): UserState => ({
      ...state,
      loading: true,
    })),
    on(
      signupSuccess,
      loginSuccess,
      authenticateWithStoredTokenSuccess,
      authenticateFacilityChangeSuccess,
      (_, { loginData: { user, facilityUser, permissions, geofenceEnforced, facilityList } }): UserState => ({
        user,
        facilityUserId: facilityUser.id,
        facilityId: facilityUser.facilityId,
        orgId: facilityUser.orgId,
        permissions: Object.fromEntries(permissions.map((id) => [id, true])),
        facilityList,
        isAuthenticated: true,
        geofenceEnforced,
        loading: false,
        loaded: true,
        error: null,
      }),
    ),
    on(
      signupFail,
      loginFail,
      authenticateWithStoredTokenFail,
      authenticateFacilityChangeFail,
      (state, { error }): UserState => ({ ...state, isAuthenticated: false, loading: false, loaded: false, error }),
    ),
    on(UserApiActions.fetchUserSuccess, (state, { user }): UserState => ({
      ...state,
      user,
      loading: false,
      loaded: true,
    })),
    on(UserApiActions.updateUserSuccess, (state, { user }): UserState => ({
      ...state,
      user: { ...state.user!, ...user },
    })),
    on(UserApiActions.updateUserFail, (state, { error }): UserState => ({ ...state, loading: false, error })),
  ),
  extraSelectors: ({ selectUser, selectFacilityList }) => ({
    // Takes any object as state, so callers need not type theirs; the cast satisfies the generated
    // selector. Gives undefined while nobody is signed in.
    selectUserId: (state: object) => selectUser(state as never)?.id,
    selectUserFacilities: selectFacilityList,
  }),
});

/**
 * The feature also holds a generated selector for each field of `UserState`, such as
 * `selectFacilityId`. Renaming a field renames its selector.
 */
export const UserSelectors = userFeature;
