import { BadRequest, FeathersError, NotAuthenticated } from '@feathersjs/errors';
import { everywhere } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Fields } from '../records/relations.ts';
import type { Params, Work } from '../records/service.ts';
import { checkWait, countWrong, forgetWrong } from './attempts.ts';
import { endSession, hasEnded, isOver, login } from './login.ts';
import { opens } from './passwords.ts';
import type { Session } from './session.ts';

// Not 401, which would make clients delete the stored token that other tabs still use.
const unknownAddress = () =>
  new FeathersError('No account has this email address', 'EmailNotFoundError', 400, 'email-not-found-error', {});
const wrongPassword = () =>
  new FeathersError('Incorrect password', 'InvalidPasswordError', 400, 'invalid-password-error', {});

export const userByEmail = (call: Call, email: unknown) =>
  call.as(everywhere).list('users', { email: String(email).trim().toLowerCase() })[0];

/** Sets the session of a connection. Without a session it signs out. */
export type Enter = (connection: Params['connection'], session?: Session) => void;
/** Signs out the connections of a user whose sessions have ended. */
export type EndSessions = (user: Fields) => void;

/** Signs in with a password or an earlier token, or switches to another facility. */
export const authentication = (work: Work, enter: Enter, endSessions: EndSessions, sessionHours: number) => ({
  async create(data: Fields, { connection, extras }: Params) {
    const entered = work(everywhere, { $deviceId: extras?.deviceId }, (call) => {
      if (data.strategy === 'local') {
        const user = userByEmail(call, data.email);
        // people who were only invited have no account yet
        if (!user?.password) throw unknownAddress();
        checkWait(call, user);
        // not thrown here, which would undo the counting
        if (!opens(data.password, user.password)) return void countWrong(call, user);
        return login(call, forgetWrong(call, user));
      }
      if (data.strategy === 'jwt') {
        const { sub, facilityId, session } = call.tokens.open('app', data.accessToken);
        const user = call.get('users', sub);
        if (hasEnded(user, session) || isOver(session, sessionHours))
          throw new NotAuthenticated('You were logged out. Please log in again');
        return login(call, user, facilityId, session);
      }
      if (data.strategy) throw new BadRequest(`Unknown strategy "${data.strategy}"`);
      // a facility switch has no strategy: the connection knows the user
      if (!connection.session?.userId || !data.facilityId) throw new NotAuthenticated('Please log in');
      return login(call, call.get('users', connection.session.userId), data.facilityId, connection.session.id);
    });
    if (!entered) throw wrongPassword();
    enter(connection, entered.session);
    return entered.answer;
  },
  /** Ends the session in all tabs of its browser, and its token. */
  async remove(_: null, { connection: { session } }: Params) {
    if (session?.userId) endSessions(work(everywhere, {}, (call) => endSession(call, session)));
    return {};
  },
});
