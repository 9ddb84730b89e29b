/*
 * Takes an email address, requests a reset link for it and then replaces the form with a
 * confirmation. Submitting the form runs `send`, which has three outcomes. Success fills `sentTo`,
 * which switches the template; an unknown address sets `refusal`, which marks the email field;
 * other failures put a text in `problem` above the button.
 */
import { Component, inject, linkedSignal, signal } from '@angular/core';
import { form, FormRoot, TreeValidationResult, validateTree } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';
import { logger } from '../../core/logging/logger';
import { ServerError } from '../../data/server/service';
import { AuthManagementService } from '../../data/session/auth-management.service';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmAuthPage } from './auth-page';
import { VrmEmailField } from './email-field';
import { reasonOf, VrmProblem } from './problem';
import { emailAddress, injectOnInvalid } from './rules';

@Component({
  selector: 'vrm-forgot-password-page',
  imports: [FormRoot, RouterLink, VrmAuthPage, VrmEmailField, VrmProblem],
  template: `
    @if (sentTo()) {
      <vrm-auth-page heading="Reset Password Email Sent!">
        <p role="status">
          An email with the reset password link has been sent to <b>{{ sentTo() }}</b>
        </p>
        <a class="button button-main" routerLink="/login">Go to Login</a>
      </vrm-auth-page>
    } @else {
      <vrm-auth-page heading="Forgot Your Password?">
        <p>Enter your email below and we'll send you a reset password link.</p>
        <form [formRoot]="form">
          <vrm-email-field [field]="form.email" />
          <vrm-problem [text]="problem()" />
          <button class="button button-main" [disabled]="form().submitting()" (click)="refusal.set(undefined)">
            Reset My Password
          </button>
        </form>
        <p>If you were invited, open the link in that email first.</p>
        <p class="soft">
          Actually, I do remember my password.<br />
          Go back to <a class="text-link" routerLink="/login">login</a>
        </p>
      </vrm-auth-page>
    }
  `,
  styleUrl: './public-page.css',
})
export default class ForgotPasswordPage {
  private readonly account = inject(AuthManagementService);
  private readonly overlays = inject(OverlayService);

  /**
   * Empty means that the form is shown; an address means that the confirmation is shown.
   */
  protected readonly sentTo = signal('');
  protected readonly problem = signal('');
  private readonly inputs = signal({ email: '' });
  /** The server's error for the email address. Cleared when the address changes or is sent again. */
  protected readonly refusal = linkedSignal({
    source: this.inputs,
    // Runs again whenever `inputs` changes, which replaces an error set by `send` with undefined.
    computation: (): TreeValidationResult => undefined,
  });
  protected readonly form = form(
    this.inputs,
    (path) => {
      emailAddress(path.email);
      // While a refusal is set, the form is invalid and `send` is not run. The button's click
      // handler therefore clears it before the submit event, so that the same address can be sent
      // twice.
      validateTree(path, () => this.refusal());
    },
    { submission: { action: () => this.send(), onInvalid: injectOnInvalid() } },
  );

  private async send() {
    const email = this.inputs().email.trim().toLowerCase();
    this.problem.set('');
    try {
      await this.account.sendResetPwd({ email });
      this.sentTo.set(email);
    } catch (error) {
      // The message is compared as exact text; with other wording the error is logged and shown in
      // `problem`.
      if ((error as ServerError).message === 'User not found.') {
        void this.overlays.showToast('failure', 'Email not found');
        // The validator is attached to the whole form, so `fieldTree` is needed to place the error
        // on the email field.
        this.refusal.set({ kind: 'emailNotFound', message: 'Email not found', fieldTree: this.form.email });
      } else {
        logger.error('Error sending reset password email', { error });
        this.problem.set(reasonOf(error, 'The email may be on its way. Check your inbox before you try again.'));
      }
    }
    // Tells the form that there are no further errors to add; they were already reported through
    // the signals.
    return undefined;
  }
}
