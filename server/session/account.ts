/*
 * Runs account actions, one per request, which `create` picks from the query. The action runs
 * inside `work` with access everywhere, finds its user by email, by the token of a link or by the
 * open session, and changes records through the same `call`. Its result decides what follows: an
 * error is thrown once `work` has returned, a session is entered on the connection, and anything
 * else is the answer. Resetting and changing a password both end in `change`.
 */
import { BadRequest, NotAuthenticated, NotFound } from '@feathersjs/errors';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Fields } from '../records/relations.ts';
import { actionsOf, type Params, type Work } from '../records/service.ts';
import { userByEmail, type EndSessions, type Enter } from './authentication.ts';
import { checkWait, countWrong, forgottenCounts } from './attempts.ts';
import { holder, sendLink, sentLately, useUp } from './links.ts';
import { login } from './login.ts';
import { opens, sealed } from './passwords.ts';

type Action = (call: Call, payload: Fields, connection: Params['connection']) => unknown;

/** Account actions that work without signing in: the service `auth-management`. */
export const accountActions = (work: Work, enter: Enter, endSessions: EndSessions) => {
  /**
   * Signs out whoever used the old password, except the session that changed it. A lost phone gets no more messages, which
   * name residents.
   */
  function change(call: Call, { id }: Fields, password: unknown, keptSession: string | null = null) {
    const passwordChangedAt = new Date().toISOString();
    // Read before the patch, which derives the remaining devices and the cleared counts from the
    // old record.
    const user = call.get('users', id);
    endSessions(
      call.patch('users', id, {
        password: sealed(password),
        passwordChangedAt,
        keptSession,
        fcmDevices: user.fcmDevices?.filter(({ deviceId }) => deviceId === call.options.$deviceId) ?? null,
        ...forgottenCounts(user),
      }),
    );
    useUp(call, 'reset-password', user);
  }
  const actions: Record<string, Action> = {
    sendResetPwd(call, { email }) {
      const user = userByEmail(call, email);
      if (!user?.password) throw new NotFound('User not found.'); // the app recognizes this text
      if (!sentLately(call, user, 'reset-password')) sendLink(call, user, 'reset-password');
    },
    // `void` drops the user, so the answer is `{}` and reveals no fields of the record.
    validateResetToken: (call, { resetToken }) => void holder(call, 'reset-password', resetToken),
    resetPwdLong(call, { token, newPassword }) {
      const user = holder(call, 'reset-password', token);
      change(call, user, newPassword);
    },
    passwordChange(call, { currentPassword, newPassword }, { session }) {
      if (!session?.userId) throw new NotAuthenticated('Please log in');
      const user = call.get('users', session.userId);
      // Comes before the password is compared, so even the right one is refused during a wait.
      // After 10 wrong ones the wait is min(10 - 10 + 1, 15) = 1 minute from the last attempt, and
      // from 24 on it is 15.
      checkWait(call, user, 'wrongCurrentPasswords');
      if (!opens(currentPassword, user.password)) {
        countWrong(call, user, 'wrongCurrentPasswords');
        // not thrown here, which would undo the counting
        return new BadRequest('Current password is incorrect');
      }
      change(call, user, newPassword, session.id);
    },
    validateSignupToken(call, { signupToken }) {
      try {
        const { firstName, lastName } = holder(call, 'signup', signupToken);
        return { status: 'Valid', user: { firstName, lastName } };
      } catch (error: any) {
        // Every other error counts as invalid too, so the caller gets a status instead of a
        // failure.
        return { status: error.className === 'expired-token-error' ? 'Expired' : 'Invalid' };
      }
    },
    requestNewInvitation(call, { signupToken, facilityId }) {
      sendLink(call, holder(call, 'signup', signupToken, { evenExpired: true }), 'signup', facilityId);
    },
    completeSignup(call, { signupToken, facilityId, firstName, lastName, password }) {
      const user = holder(call, 'signup', signupToken);
      // Missing, null and blank names such as "  " all become empty here and are refused.
      if (![firstName, lastName].every((name) => String(name ?? '').trim())) throw new BadRequest('Enter your name');
      const changed = call.patch('users', user.id, { firstName, lastName, password: sealed(password) });
      useUp(call, 'signup', user);
      // Covers all pending memberships of the user, not just the one in `facilityId`.
      for (const member of call.list('facilityUsers', { userId: user.id, isPendingSignup: true }))
        call.patch('facilityUsers', member.id, { firstName, lastName, isPendingSignup: false });
      return login(call, changed, facilityId);
    },
  };
  return {
    async create(_: unknown, { query, extras, connection }: Params) {
      const [[name, payload] = ['', {}], ...more] = actionsOf(query);
      // A query without an action gives the name "", which is refused like a second action.
      // `hasOwn` keeps out inherited names such as "toString".
      if (more.length || !Object.hasOwn(actions, name)) throw new BadRequest(`Unknown action "${name}"`);
      const done: any =
        work(everywhere, { $deviceId: extras?.deviceId }, (call) => actions[name]!(call, payload ?? {}, connection)) ??
        {};
      if (done instanceof Error) throw done;
      if (!done.session) return done;
      enter(connection, done.session); // signing up also signs in
      return done.answer;
    },
  };
};
