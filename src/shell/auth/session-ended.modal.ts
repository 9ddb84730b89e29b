/*
 * Lets a user whose session has ended sign in again without leaving the page. Submitting runs
 * `goOn`, which closes the modal with `back` on success and otherwise keeps it open with the
 * reason in `problem`. The other way out is `leave`, which logs out once the overlay service
 * agrees. Both buttons are disabled while the form is submitting, so a logout can't be started
 * from here during a sign-in.
 */
import { Component, inject, signal } from '@angular/core';
import { form, FormRoot } from '@angular/forms/signals';
import { Store } from '@ngrx/store';
import { AuthenticationService } from '../../data/session/authentication.service';
import { UserSelectors } from '../../data/session/user.state';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { VrmPasswordInput } from './password-input';
import { reasonOf, VrmProblem } from './problem';
import { filled } from './rules';

/** Asks for the password above the page, so that nothing that was typed there is lost. */
@Component({
  selector: 'vrm-session-ended',
  imports: [FormRoot, VrmModalFrame, VrmPasswordInput, VrmProblem],
  template: `
    @let isSending = form().submitting();
    <vrm-modal-frame title="Log In Again" [hideClose]="true">
      <form id="session-ended" [formRoot]="form">
        <p>Your session has ended. Enter your password to continue where you were.</p>
        <input type="email" autocomplete="username" aria-label="Email" readonly [value]="user()?.email" />
        <vrm-password-input id="session-password" [field]="form.password" />
        <vrm-problem [text]="problem()" />
      </form>
      <button frame-action type="button" class="button button-outline" [disabled]="isSending" (click)="leave()">
        Log Out
      </button>
      <button frame-action class="button button-main" form="session-ended" [disabled]="isSending">Login</button>
    </vrm-modal-frame>
  `,
  styles: `
    form {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--vrm-4);
      padding: var(--vrm-6) var(--vrm-gutter);
    }
    input {
      border: 0;
      background: none;
      color: inherit;
      font: var(--vrm-label);
      text-overflow: ellipsis;
    }
  `,
})
export default class VrmSessionEndedModal {
  private readonly authentication = inject(AuthenticationService);
  private readonly frame = inject<VerimoModal<'back'>>(VerimoModal);
  private readonly overlays = inject(OverlayService);

  /**
   * May be empty, hence the `?.` in the template. The address is read-only there, because only the
   * password is asked for.
   */
  protected readonly user = inject(Store).selectSignal(UserSelectors.selectUser);
  protected readonly problem = signal('');
  /**
   * There is no `onInvalid` here: an empty password keeps `goOn` from running, but no toast
   * appears.
   */
  protected readonly form = form(signal({ password: '' }), (path) => filled(path.password), {
    submission: { action: () => this.goOn() },
  });

  private async goOn() {
    this.problem.set('');
    try {
      // Spaces at the ends are dropped, as on the login page, so "Abc12345 " is sent as
      // "Abc12345".
      await this.authentication.continueSession(this.form().value().password.trim());
      // Reached only when the session was continued; an error skips it, and what was typed stays
      // in the form.
      this.frame.close('back');
    } catch (error) {
      this.problem.set(reasonOf(error));
    }
    return undefined;
  }

  /**
   * If `mayLeave` resolves to false, nothing happens and the modal stays open.
   */
  protected async leave() {
    // without a session, nothing can be saved first
    if (await this.overlays.mayLeave('app', { canSave: false })) await this.authentication.logout();
  }
}
