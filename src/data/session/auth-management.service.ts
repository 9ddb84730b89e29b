/*
 * Turns each account action into a function that calls `create` on one service, with empty data
 * and the action in the query. The fields are filled by `action` during construction, and the
 * service is looked up there once.
 */
import { inject, Injectable } from '@angular/core';
import { ApiClientService } from '../server/api-client.service';
import { LoginData } from './user.state';

interface SignupForm {
  signupToken: string;
  facilityId?: string;
  firstName: string;
  lastName: string;
  password: string;
}

/** Actions on the user's own account. Most of them need no session. */
@Injectable({ providedIn: 'root' })
export class AuthManagementService {
  private readonly service = inject(ApiClientService).service('auth-management');

  readonly sendResetPwd = this.action<{ email: string }>('sendResetPwd');
  readonly resetPwdLong = this.action<{ token: string; newPassword: string }>('resetPwdLong');
  readonly passwordChange = this.action<{ currentPassword: string; newPassword: string; email: string }>(
    'passwordChange',
  );
  readonly validateResetToken = this.action<{ resetToken: string }>('validateResetToken');
  readonly requestNewInvitation = this.action<{ signupToken: string; facilityId?: string }>('requestNewInvitation');
  readonly validateSignupToken = this.action<
    { signupToken: string },
    { status: string; user?: { firstName: string | null; lastName: string | null } }
  >('validateSignupToken');
  /**
   * The answer is login data, which `AuthenticationService.signup` hands to the client to enter
   * the session.
   */
  readonly completeSignup = this.action<SignupForm, LoginData>('completeSignup');

  private action<Payload, Answer = unknown>(name: string) {
    // `sendResetPwd({ email })` sends `$actions: [{ sendResetPwd: { email } }]`. The arrow
    // function keeps `this`, so callers may detach it from the class, as `signup` does. `Answer`
    // is only a cast: nothing checks the reply.
    return (payload: Payload) =>
      this.service.create({}, { query: { $actions: [{ [name]: payload }] } }) as Promise<Answer>;
  }
}
