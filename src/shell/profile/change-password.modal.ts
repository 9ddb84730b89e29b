/*
 * Changes the user's password in a modal with three fields: the current password, the new one and
 * its repetition. Submitting the form checks the rules first; valid input is sent to the account
 * service, and invalid input only brings up an alert. Success closes the modal, while after a
 * failure it stays open with the typed text, so the user can try again. While a submission runs,
 * the frame is busy and both buttons are disabled.
 */
import { Component, inject, input, signal } from '@angular/core';
import { form, FormRoot } from '@angular/forms/signals';
import { INVALID_FORM_MESSAGE } from '../../core/constants/invalid-form';
import { keepInput } from '../../core/device/unsaved-input';
import { logger } from '../../core/logging/logger';
import { classOf } from '../../data/server/service';
import { AuthManagementService } from '../../data/session/auth-management.service';
import type { User } from '../../data/session/user.state';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { VrmPasswordInput } from '../auth/password-input';
import { reasonOf } from '../auth/problem';
import { filled, newPassword, repeats } from '../auth/rules';

/**
 * For a request without a reply: the server may have carried it out all the same.
 */
const MAY_WORK = 'Your new password may already work. If it does not at your next login, use the old one.';

@Component({
  selector: 'vrm-change-password',
  imports: [FormRoot, VrmModalFrame, VrmPasswordInput],
  template: `
    @let isSending = form().submitting();
    <vrm-modal-frame title="Change Password" [busy]="isSending" (closeClicked)="frame.close()">
      <form id="change-password" [formRoot]="form">
        <!-- tells password managers whose password it is -->
        <input type="email" autocomplete="username" hidden readonly [value]="user().email" />
        <vrm-password-input label="Current Password" id="current-password" [field]="form.currentPassword" />
        <vrm-password-input
          label="New Password"
          id="new-password"
          autocomplete="new-password"
          [field]="form.newPassword"
        />
        <vrm-password-input
          label="Confirm Password"
          id="password-confirmation"
          autocomplete="new-password"
          [field]="form.passwordConfirmation"
        />
      </form>
      <button frame-action type="button" class="button button-outline" [disabled]="isSending" (click)="frame.leave()">
        Cancel
      </button>
      <button frame-action class="button button-main" form="change-password" [disabled]="isSending">Submit</button>
    </vrm-modal-frame>
  `,
  styles: `
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-6);
      padding: var(--vrm-6) var(--vrm-gutter);
    }
  `,
})
export default class VrmChangePasswordModal {
  /**
   * Only the email is needed, for the hidden username field and for the request.
   */
  readonly user = input.required<Pick<User, 'email'>>();

  protected readonly frame = inject(VerimoModal);
  private readonly account = inject(AuthManagementService);
  private readonly overlays = inject(OverlayService);

  /**
   * All fields start as empty strings, which is how typed input is told from an untouched form.
   */
  protected readonly form = form(
    signal({ currentPassword: '', newPassword: '', passwordConfirmation: '' }),
    (path) => {
      filled(path.currentPassword);
      newPassword(path.newPassword);
      // The repetition matters only for this rule and is not sent to the server.
      repeats(path.passwordConfirmation, path.newPassword);
    },
    {
      submission: {
        // Runs only for valid input. The form counts as submitting until the returned promise
        // settles, which keeps a second click from sending the change twice.
        action: () => this.submit(),
        onInvalid: () => void this.overlays.showAlert(INVALID_FORM_MESSAGE, 'Form fields invalid'),
      },
    },
  );

  constructor() {
    // Passes a function, not its result, so that text typed later counts as well.
    keepInput(() => this.isTyped());
  }

  private isTyped() {
    // One filled field is enough, and even a single space counts.
    return Object.values(this.form().value()).some(Boolean);
  }

  private async submit() {
    const { currentPassword, newPassword } = this.form().value();
    try {
      await this.account.passwordChange({ currentPassword, newPassword, email: this.user().email });
      // Not awaited, so the modal closes at once while the toast appears.
      void this.overlays.showToast('success', 'Password Changed Successfully!');
      this.frame.close();
    } catch (error) {
      logger.error('Change Password Error', { error });
      // Only a timeout leaves it open which password is valid now, so only then does the message
      // mention both. Other failures get just a title here, and the error itself is passed along
      // for the rest.
      const texts =
        classOf(error) === 'timeout'
          ? { title: 'No Response', message: reasonOf(error, MAY_WORK) }
          : { title: 'Password Change Failed' };
      // Awaited, so the buttons stay disabled until this call has ended.
      await this.overlays.showErrorMessage(error, texts);
    }
    // Gives the form no errors to attach to its fields, because failures have already been shown
    // as a message.
    return undefined;
  }
}
