import { BadRequest, FeathersError, NotAuthenticated } from '@feathersjs/errors';
import { everywhere, type Session } from '../records/access.ts';
import type { Call } from '../records/call.ts';
import type { Fields } from '../records/relations.ts';
import type { Params, Work } from '../records/service.ts';
import { login } from './login.ts';
import { opens } from './passwords.ts';

// Not 401: on that, clients throw away the stored token, which other tabs still use.
const unknownAddress = () =>
  new FeathersError('We know no one with this address', 'EmailNotFoundError', 400, 'email-not-found-error', {});
const wrongPassword = () =>
  new FeathersError('This is not the password', 'InvalidPasswordError', 400, 'invalid-password-error', {});

export const userByAddress = (call: Call, email: unknown) =>
  call.as(everywhere).list('users', { email: String(email).trim().toLowerCase() })[0];

/** Ties a session to a connection; without one, the connection is nobody's again. */
export type Enter = (connection: Params['connection'], session?: Session) => void;

/** Three ways in: with a password, with the token of an earlier session, and from one facility to another. */
export const authentication = (work: Work, enter: Enter) => ({
  async create(data: Fields, { connection }: Params) {
    const { session, answer } = work(everywhere, {}, (call) => {
      if (data.strategy === 'local') {
        const user = userByAddress(call, data.email);
        // invited, or only asked to sign something: there is no account yet
        if (!user?.password) throw unknownAddress();
        if (!opens(data.password, user.password)) throw wrongPassword();
        return login(call, user);
      }
      if (data.strategy === 'jwt') {
        const { sub, facilityId } = call.tokens.open('app', data.accessToken);
        return login(call, call.get('users', sub), facilityId);
      }
      if (data.strategy) throw new BadRequest(`There is no way to sign in by "${data.strategy}"`);
      // a change of facility names no strategy: who is asking is known from the connection
      if (!connection.session?.userId || !data.facilityId) throw new NotAuthenticated('Please sign in');
      return login(call, call.get('users', connection.session.userId), data.facilityId);
    });
    enter(connection, session);
    return answer;
  },
  async remove(_: null, { connection }: Params) {
    enter(connection);
    return {};
  },
});
