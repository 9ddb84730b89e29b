/*
 * Checks who is offered as a recipient, in which order, and which groups can't be chosen. It fills
 * a test store with a session, colleagues, groups and memberships, then reads the selector once
 * and compares the names and flags.
 */
import { added, startStore } from '../../data/testing/store';
import { AuthenticationActions, LoginData, userFeature } from '../../data/session/user.state';
import { selectRecipientOptions } from './announcement-views';

it('offers active colleagues who can sign in, and groups with somebody else in them', () => {
  const { read, store } = startStore();
  store.addReducer('user', userFeature.reducer);
  // Each of the three who must be missing fails for one reason: `me` is the user, `left` is
  // terminated and `guest` has no user id.
  const people = {
    me: ['Robin Vega', 'active', 'u1'],
    ann: ['ann Ode', 'active', 'u2'],
    zoe: ['Zoe Lind', 'active', 'u3'],
    left: ['Carl Ostrow', 'terminated', 'u4'],
    guest: ['Dr. Reed', 'active', null],
  } as const;
  const facilityUsers = Object.entries(people).map(([id, [name, employmentStatus, userId]]) => {
    const [firstName, lastName] = name.split(' ');
    return { id, facilityId: 'here', firstName, lastName, employmentStatus, userId };
  });
  // One group for each outcome. `Former` has a member on record, but that person has left, so it
  // must end up like `Empty`.
  const groups = { Night: ['me', 'ann'], Alone: ['me'], Empty: [], Former: ['left'] };
  const members = Object.entries(groups).flatMap(([group, ids]) =>
    ids.map((id) => ({ id: group + id, facilityUserGroupId: group, facilityUserId: id })),
  );
  const loginData = { user: { id: 'u1' }, facilityUser: { id: 'me', facilityId: 'here' }, permissions: [] };
  store.dispatch(AuthenticationActions.loginSuccess({ loginData: loginData as unknown as LoginData }));
  store.dispatch(added('facilityUsers', facilityUsers));
  const facilityUserGroups = Object.keys(groups).map((name) => ({ id: name, name }));
  store.dispatch(added('facilityUserGroups', facilityUserGroups));
  store.dispatch(added('facilityUserGroupMembers', members));

  const options = read(selectRecipientOptions);
  // The lower case of "ann" is deliberate: names are compared by character code, so "Z" comes
  // before "a".
  expect(options.users.map(({ name }) => name)).toEqual(['Zoe Lind', 'ann Ode']);
  expect(options.groups.map(({ name, disabled }) => [name, disabled])).toEqual([
    ['Alone (Only You)', true],
    ['Empty (No Members)', true],
    ['Former (No Members)', true],
    ['Night', false],
  ]);
});
