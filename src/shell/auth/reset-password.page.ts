/*
 * Checks the token from a reset link and lets the user replace the password. Each new token runs
 * `check`, which sets `state` to `loading` and then to the result of `validateToken`. Submitting
 * the form runs `resetPassword`, which either moves to another state or keeps the current one and
 * explains the failure in `problem`. Both translate server errors through `FAILURES`, but only the
 * check turns an unreachable server into a state.
 */
import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { form, FormRoot } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';
import { logger } from '../../core/logging/logger';
import { classOf } from '../../data/server/service';
import { AuthManagementService } from '../../data/session/auth-management.service';
import { VrmAuthPage } from './auth-page';
import { VrmPasswordInput } from './password-input';
import { reasonOf, VrmProblem } from './problem';
import { injectOnInvalid, newPassword, repeats } from './rules';

const HEADINGS = {
  loading: 'Reset Your Password',
  tokenValidated: 'Reset Your Password',
  resetSuccessful: 'Password Reset Successful!',
  tokenExpired: 'Reset Link Expired',
  tokenUsed: 'Link No Longer Valid',
  unreachable: 'Reset Your Password',
  error: 'An error occurred',
};
/**
 * Taken from the keys of `HEADINGS`, so a new state needs a heading before `FAILURES` or `state`
 * can use it.
 */
type State = keyof typeof HEADINGS;

/** The page's state for each class of server error. */
const FAILURES: Record<string, State> = {
  'expired-token-error': 'tokenExpired',
  'not-found': 'tokenUsed',
  'no-connection': 'unreachable',
  timeout: 'unreachable',
};

/** Sets a new password. The link in the email leads here. */
@Component({
  selector: 'vrm-reset-password-page',
  imports: [FormRoot, RouterLink, VrmAuthPage, VrmPasswordInput, VrmProblem],
  templateUrl: './reset-password.page.html',
  styleUrl: './public-page.css',
})
export default class ResetPasswordPage {
  private readonly account = inject(AuthManagementService);
  /** From the link. */
  readonly token = input<string>();

  protected readonly headings = HEADINGS;
  protected readonly problem = signal('');
  protected readonly state = signal<State>('loading');
  protected readonly form = form(
    signal({ newPassword: '', confirmPassword: '' }),
    (path) => {
      newPassword(path.newPassword);
      repeats(path.confirmPassword, path.newPassword);
    },
    { submission: { action: () => this.resetPassword(), onInvalid: injectOnInvalid() } },
  );

  constructor() {
    // Inputs are not set yet in the constructor. The effect runs once they are, and again when the
    // router supplies another token.
    effect(() => {
      this.token();
      // Untracked, so that signals read during the check do not become reasons to run it again.
      untracked(() => this.check());
    });
  }

  protected async check() {
    // Kept for the comparison after the wait: if token B replaces A meanwhile, the answer for A is
    // dropped and the check of B sets the state.
    const token = this.token();
    this.state.set('loading');
    const state = await this.validateToken(token);
    // another link may have been opened in the meantime
    if (token === this.token()) this.state.set(state);
  }

  private async validateToken(resetToken: string | undefined): Promise<State> {
    if (!resetToken) return 'error';
    try {
      await this.account.validateResetToken({ resetToken });
      return 'tokenValidated';
    } catch (error) {
      // An error without a class is looked up as an empty string, finds no entry, and is logged
      // and returned as `error`. A timeout gives `unreachable` and is not logged.
      const state = FAILURES[classOf(error) ?? ''];
      if (!state) logger.error('Unexpected error while validating token', { error });
      return state ?? 'error';
    }
  }

  private async resetPassword() {
    this.problem.set('');
    try {
      await this.account.resetPwdLong({ token: this.token()!, newPassword: this.form.newPassword().value() });
      this.state.set('resetSuccessful');
    } catch (error) {
      // Unlike in `validateToken`, expected failures such as an expired link are logged here too.
      logger.error('Error while resetting password', { error });
      const state = FAILURES[classOf(error) ?? ''];
      // after a timeout the form stays open; if the link has expired by now, it is replaced by a message
      if (state && state !== 'unreachable') this.state.set(state);
      else this.problem.set(reasonOf(error, 'Your new password may already work. Try to log in with it.'));
    }
    return undefined;
  }
}
