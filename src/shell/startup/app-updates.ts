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

  async showUpdateAlert({ title, message, buttons, allowDismiss }: UpdateAlert): Promise<void> {
    const cancel = buttons.find(({ role }) => role === 'cancel');
    const main = buttons.find(({ role }) => role !== 'cancel') ?? cancel!;
    const options = { title, primaryButtonText: main.text, backdropDismiss: allowDismiss };
    const isOnly = !cancel || cancel === main;
    const agreed = isOnly
      ? await this.overlays.showAlert(message, options).then(() => true)
      : await this.overlays.confirm(message, { ...options, secondaryButtonText: cancel.text });
    const answer = await (agreed ? main : cancel!).handler?.();
    // the store has opened in front of the app, which still needs its update
    if (answer === false) await this.showUpdateAlert({ title, message, buttons, allowDismiss });
  }
}
