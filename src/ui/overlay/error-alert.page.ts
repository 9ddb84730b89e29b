/*
 * Renders one failure as a dialog: its title and message, how often it happened and, unless the
 * message explains everything, a way to reach support and a block of request details. The failure
 * comes in as an input, while closing and naming go through the injected `VerimoModal`. One method
 * builds the details for both the screen and the clipboard, so the two differ only in the device's
 * name.
 */
import { Component, computed, inject, input } from '@angular/core';
import { copyText } from '../../core/device/copy-text';
import { VrmContactSupport } from '../components/contact-support';
import { VrmIcon } from '../components/icon';
import { FacilityDateTimePipe } from '../pipes/date-pipes';
import type { Failure } from './failures';
import { OverlayService } from './overlay.service';
import { VerimoModal } from './verimo-modal';

/**
 * An `operatingSystem` of "android" with an `osVersion` of "14" gives "(android v14)". Without an
 * operating system the result is empty, and the caller's filter drops it.
 */
const system = ({ operatingSystem, osVersion }: Record<string, string> = {}) =>
  operatingSystem ? `(${operatingSystem} v${osVersion})` : '';

/** Shows an error, with the details that support needs to find it in the server's log. */
@Component({
  selector: 'vrm-error-alert-page',
  imports: [VrmContactSupport, VrmIcon],
  providers: [FacilityDateTimePipe],
  template: `
    <header>
      <h2>{{ failure().title }}</h2>
    </header>
    <div class="body">
      <div class="told" [id]="shown.textId">
        @if (failure().message) {
          <!-- as text: the server's messages name people, and whoever has chosen their names could add a link -->
          <p class="message prose-plain">{{ failure().message }}</p>
        }
        @if (failure().errors().length > 1) {
          <p>This happened {{ failure().errors().length }} times.</p>
        }
        @if (failure().data['serverMessage']; as serverMessage) {
          <h3>Server Message</h3>
          <p class="prose-plain">{{ serverMessage }}</p>
        }
      </div>
      @if (!failure().isExplained) {
        <vrm-contact-support class="soft" />
      }
      @if (failure().data['requestId'] && !failure().isExplained) {
        <div class="request">
          <div>
            <h3>Request Info</h3>
            @for (line of lines(); track $index) {
              <p>{{ line }}</p>
            }
          </div>
          <button type="button" class="icon-button" aria-label="Copy request info" (click)="copy()">
            <vrm-icon name="content-copy" />
          </button>
        </div>
      }
    </div>
    <footer>
      <button type="button" class="button button-danger" (click)="shown.close()">Ok</button>
    </footer>
  `,
  styleUrls: ['./alert.css', './error-alert.page.css'],
})
export class VrmErrorAlertPage {
  /**
   * The object stays the same while its `errors` signal grows, so a repeated failure updates the
   * count in the open dialog.
   */
  readonly failure = input.required<Failure>();

  protected readonly shown = inject(VerimoModal);
  private readonly overlay = inject(OverlayService);
  private readonly time = inject(FacilityDateTimePipe);

  protected readonly lines = computed(() => this.requestInfo(this.failure().data['extras']?.deviceInfo?.name));

  constructor() {
    // Passes a function, because a required input can't be read yet in the constructor.
    this.shown.nameBy(() => this.failure().title);
    this.shown.describe();
  }

  protected async copy() {
    // without the device's name, which often contains the name of a person
    await copyText(this.requestInfo().join('\n'));
    void this.overlay.showToast('success', 'Copied!');
  }

  /**
   * Leaves out what is missing: without `extras`, at most the request's id and the time remain. A
   * model "T1" on android 14 gives "T1 (android v14)", with the device's name before it if one is
   * passed.
   */
  private requestInfo(deviceName?: string): string[] {
    const { data, at } = this.failure();
    const { email, version, buildNumber, deviceInfo: device = {}, userAction } = data['extras'] ?? {};
    return [
      data['requestId'],
      email,
      this.time.transform(at, 'DEBUG_TIMESTAMP'),
      version && `Verimo v${version} (${buildNumber})`,
      [deviceName, device.model, system(device)].filter(Boolean).join(' '),
      userAction,
    ].filter(Boolean);
  }
}
