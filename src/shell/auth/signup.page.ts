/*
 * Turns an invitation into an account. For each new token, `check` asks the server about the
 * invitation, fills in the names it knows and stores the outcome in `status`. The user can then
 * submit the form, which runs `signUp`, or ask for another invitation with `requestNewInvitation`.
 * Both send the token together with the facility, if there is one, and leave the reason for a
 * failure in `problem`.
 */
import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { form, FormRoot } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';
import { logger } from '../../core/logging/logger';
import { classOf } from '../../data/server/service';
import { AuthManagementService } from '../../data/session/auth-management.service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { VrmContactSupport } from '../../ui/components/contact-support';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmAuthPage } from './auth-page';
import { VrmPasswordInput } from './password-input';
import { reasonOf, VrmProblem } from './problem';
import { filled, injectOnInvalid, newPassword, repeats } from './rules';
import { VrmTextField } from './text-field';

/**
 * Taken from the service, so the results that `validateToken` makes up itself must fit the same
 * type as the server's.
 */
type Answer = Awaited<ReturnType<AuthManagementService['validateSignupToken']>>;

/** Creates an account. The link in an invitation leads here; it may have expired. */
@Component({
  selector: 'vrm-signup-page',
  imports: [FormRoot, RouterLink, VrmAuthPage, VrmContactSupport, VrmPasswordInput, VrmProblem, VrmTextField],
  templateUrl: './signup.page.html',
  styleUrl: './public-page.css',
})
export default class SignupPage {
  private readonly account = inject(AuthManagementService);
  private readonly authentication = inject(AuthenticationService);
  private readonly overlays = inject(OverlayService);
  /** Both come from the link. */
  readonly facilityId = input<string>();
  readonly token = input<string>();

  protected readonly problem = signal('');
  /**
   * Needed besides the form's own `submitting`, because a new invitation is requested without
   * submitting the form.
   */
  protected readonly isAsking = signal(false);
  protected readonly status = signal('Loading');
  private readonly person = signal({ firstName: '', lastName: '', password: '', confirmPassword: '' });
  protected readonly form = form(
    this.person,
    (path) => {
      filled(path.firstName);
      filled(path.lastName);
      newPassword(path.password);
      repeats(path.confirmPassword, path.password);
    },
    { submission: { action: () => this.signUp(), onInvalid: injectOnInvalid() } },
  );

  constructor() {
    // Waits until the inputs are set. Only the token is tracked, so a change of `facilityId` alone
    // does not start another check.
    effect(() => {
      this.token();
      untracked(() => this.check());
    });
  }

  protected async check() {
    const token = this.token();
    this.status.set('Loading');
    const { status, user } = await this.validateToken(token);
    // another link may have been opened in the meantime
    if (token !== this.token()) return;
    if (user) {
      // A missing name becomes an empty string, which the `filled` rule then asks the user to
      // complete.
      const firstName = user.firstName ?? '';
      const lastName = user.lastName ?? '';
      // Replaces both names but keeps the passwords, so a repeated check overwrites names that
      // were edited.
      this.person.update((person) => ({ ...person, firstName, lastName }));
    }
    // Set after the names, so that they are in the form by the time the status changes.
    this.status.set(status);
  }

  protected async requestNewInvitation() {
    this.problem.set('');
    this.isAsking.set(true);
    try {
      await this.account.requestNewInvitation({ signupToken: this.token()!, ...this.facility() });
      this.status.set('InvitationSent');
    } catch (error) {
      logger.error('Error requesting a new invitation', { error });
      this.problem.set(reasonOf(error, 'Your invitation may be on its way. Check your inbox before you try again.'));
    } finally {
      // Runs after success and failure alike; otherwise a failed request would leave `isAsking`
      // true.
      this.isAsking.set(false);
    }
  }

  private async validateToken(signupToken: string | undefined): Promise<Answer> {
    if (!signupToken) {
      logger.warn('Signup token missing');
      return { status: 'Missing' };
    }
    try {
      const result = await this.account.validateSignupToken({ signupToken });
      logger.debug('Token validation result', result);
      return result;
    } catch (error) {
      // Failures become a status instead of a rejection, which is why `check` has no catch. A
      // timeout gives `Unreachable`; an error without a class gives `UnknownError`.
      const isUnreachable = ['no-connection', 'timeout'].includes(classOf(error) ?? '');
      return { status: isUnreachable ? 'Unreachable' : 'UnknownError' };
    }
  }

  private async signUp() {
    const { firstName, lastName, password } = this.person();
    // phones add a space after a word
    const name = { firstName: firstName.trim(), lastName: lastName.trim() };
    this.problem.set('');
    const close = this.overlays.busy('Completing signup...');
    try {
      const signupToken = this.token()!;
      await this.authentication.signup({ signupToken, ...this.facility(), ...name, password });
    } catch (error) {
      logger.error('Signup failed', { error });
      // Closes the indicator before the failure is shown. The `finally` block calls it again, so
      // `close` has to tolerate a second call.
      close();
      this.problem.set(reasonOf(error, 'Your account may already exist. Try to log in with your new password.'));
      void this.overlays.failed(error, { title: 'Signup Failed' });
    } finally {
      close();
    }
    return undefined;
  }

  private facility() {
    const facilityId = this.facilityId();
    // Leaves the key out instead of sending it as undefined: "f1" gives an object with
    // `facilityId`, while undefined or an empty string gives an empty object to spread.
    return facilityId ? { facilityId } : {};
  }
}
