/*
 * Connects the app's update logic to this app's server and overlays. Both classes extend
 * abstractions from the core, which thereby needs no import of the service client or the overlays.
 * One asks the server about updates, the other shows what the update logic wants to tell the user.
 */
import { inject, Injectable } from '@angular/core';
import { AppUpdate, AppUpdateServer, AppUpdateUi, UpdateAlert } from '../../core/device/app-update';
import { ServiceClient } from '../../data/server/service';
import { OverlayService } from '../../ui/overlay/overlay.service';

@Injectable({ providedIn: 'root' })
export class AppUpdateRequests extends AppUpdateServer {
  private readonly client = inject(ServiceClient);

  check() {
    return this.client.service('app-updates').get(null) as Promise<AppUpdate>;
  }
}

@Injectable({ providedIn: 'root' })
export class AppUpdateAlerts extends AppUpdateUi {
  private readonly overlays = inject(OverlayService);

  block(title: string, message: string) {
    return this.overlays.busy(`${title}\n${message}`);
  }

  announce(message: string) {
    return this.overlays.showToast('info', message, { duration: 6000 });
  }

  reload() {
    return this.overlays.reloadPage();
  }

  /**
   * Expects at least one button. A lone cancel button serves as the main one and gives a plain
   * alert; a cancel button beside another gives a question. An undismissable alert closed without
   * an answer yields `false` and is shown again, as it is when a handler returns `false`. A button
   * without a handler yields `undefined`, which ends it. A dismissal that is allowed runs the
   * cancel handler, if there is one.
   */
  async showUpdateAlert(alert: UpdateAlert): Promise<void> {
    const { title, message, buttons, allowDismiss } = alert;
    const cancel = buttons.find(({ role }) => role === 'cancel');
    const main = buttons.find(({ role }) => role !== 'cancel') ?? cancel!;
    const options = { title, primaryButtonText: main.text, backdropDismiss: allowDismiss, stays: true };
    const isOnly = !cancel || cancel === main;
    const agreed = isOnly
      ? await this.overlays.showAlert(message, options)
      : await this.overlays.ask(message, { ...options, secondaryButtonText: cancel.text });
    // Escape is an answer only where one may do without
    const hasAnswered = agreed !== undefined || allowDismiss;
    const answer = hasAnswered && (await (agreed ? main : cancel)?.handler?.());
    // the store has opened in front of the app, which still needs its update
    if (answer === false) await this.showUpdateAlert(alert);
  }
}
