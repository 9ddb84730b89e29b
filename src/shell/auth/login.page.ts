import { afterNextRender, Component, DestroyRef, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { form, FormRoot, TreeValidationResult, validateTree } from '@angular/forms/signals';
import { Router, RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../core/device/device-settings';
import { logger } from '../../core/logging/logger';
import { ApiClientService } from '../../data/server/api-client.service';
import { classOf } from '../../data/server/service';
import { AuthenticationService } from '../../data/session/authentication.service';
import { AppActions } from '../../data/session/user.state';
import { VrmContactSupport } from '../../ui/components/contact-support';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { VrmAuthPage } from './auth-page';
import { VrmEmailField } from './email-field';
import { VrmPasswordInput } from './password-input';
import { reasonOf, VrmProblem } from './problem';
import { emailAddress, filled, injectOnInvalid } from './rules';
import { SignInNotice } from './sign-in-notice';

/** By class of server error: the text of the toast, and the field with its message. */
const REFUSALS: Record<string, { toast: string; field?: 'email' | 'password'; mark?: string }> = {
  'email-not-found-error': { toast: 'Email not found', field: 'email', mark: 'Email not found' },
  'invalid-password-error': { toast: 'Password is incorrect', field: 'password', mark: 'Invalid password' },
  'too-many-requests': { toast: 'Too many wrong passwords' },
  'app-out-of-date-error': { toast: 'App is out of date' },
};

const ENDED = {
  expired: 'Your session has ended. Please log in again.',
  withdrawn: 'Your session has ended. You no longer have access to this facility.',
};

@Component({
  selector: 'vrm-login-page',
  imports: [FormRoot, RouterLink, VrmAuthPage, VrmContactSupport, VrmEmailField, VrmPasswordInput, VrmProblem],
  templateUrl: './login.page.html',
  styleUrl: './public-page.css',
})
export class LoginPage {
  private readonly authentication = inject(AuthenticationService);
  private readonly device = inject(DeviceSettings);
  private readonly overlays = inject(OverlayService);

  private readonly client = inject(ApiClientService);
  private readonly router = inject(Router);
  private readonly notice = inject(SignInNotice);

  protected readonly problem = this.notice.text;
  protected readonly wanted = this.notice.wanted;
  protected readonly wantsAccount = signal(false);
  private readonly inputs = signal({ email: this.device.get('LAST_USED_EMAIL') ?? '', password: '' });
  /** The server's error for a field. Cleared when a field changes or the form is sent again. */
  protected readonly refusal = linkedSignal({
    source: this.inputs,
    computation: (): TreeValidationResult => undefined,
  });
  protected readonly form = form(
    this.inputs,
    (path) => {
      emailAddress(path.email);
      filled(path.password);
      validateTree(path, () => this.refusal());
    },
    { submission: { action: () => this.login(), onInvalid: injectOnInvalid() } },
  );

  constructor() {
    // clears the data of the previous user
    inject(Store).dispatch(AppActions.clearStore());
    // also while this page is open, after the server could not be reached
    effect(() => {
      const ended = this.client.sessionEnded();
      if (!ended) return;
      this.problem.set(ENDED[ended]);
      this.wanted.set('');
    });
    inject(DestroyRef).onDestroy(() => {
      this.problem.set('');
      this.wanted.set('');
    });
    let wasOffline = false;
    effect(() => {
      const isBack = wasOffline && this.client.online();
      wasOffline = !this.client.online();
      if (isBack && this.wanted()) untracked(() => this.goOn());
    });
    // Loads the next pages while the user types. If that fails, they are loaded again when needed, and errors are
    // reported then.
    afterNextRender(() => {
      const firstPage = import('../layout/shell.routes').then(({ loadFirstPage }) => loadFirstPage());
      for (const next of [this.overlays.ready(), firstPage]) next.catch(() => undefined);
    });
  }

  /**
   * Returns to the requested page. A user whose session is still valid doesn't have to sign in again after a lost
   * connection.
   */
  protected goOn() {
    void this.router.navigateByUrl(this.wanted(), { replaceUrl: true });
  }

  private async login() {
    const { email, password } = this.inputs();
    const address = email.trim().toLowerCase();
    this.problem.set('');
    // first, because drawing the indicator takes slow phones a moment
    const answer = this.authentication.login(address, password.trim());
    const close = this.overlays.busy('Logging you in...');
    try {
      await answer;
    } catch (error) {
      this.refused(error, address);
    } finally {
      close();
    }
    return undefined;
  }

  private refused(error: unknown, address: string) {
    const kind = classOf(error) ?? '';
    const { toast, field, mark: message } = REFUSALS[kind] ?? { toast: 'Login failed' };
    if (!REFUSALS[kind]) logger.error('Unexpected error during login', { error });
    if (kind === 'email-not-found-error') this.forget(address);
    void this.overlays.showToast('failure', toast);
    if (field) this.refusal.set({ kind, message, fieldTree: this.form[field] });
    else this.problem.set(reasonOf(error));
  }

  private forget(address: string) {
    const known = this.device.get('EMAILS_ON_THIS_DEVICE');
    this.device.set(
      'EMAILS_ON_THIS_DEVICE',
      known.filter((email) => email !== address),
    );
  }
}
