/*
 * Shows the release notes in a modal and remembers, on request, that this version was read. Both
 * ways out close the frame; they differ only in whether the running version is stored in the
 * device settings. Nothing else is saved, so the expanded state of the email disclaimer starts
 * anew each time.
 */
import { Component, inject, input, signal } from '@angular/core';
import { DeviceSettings } from '../../../core/device/device-settings';
import { settings } from '../../../core/settings';
import { VrmStateLabelComponent } from '../../../ui/components/state-label';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmReleaseHighlightComponent, VrmReleaseItemComponent } from '../../../ui/releases/change';
import {
  VrmReleaseComponent,
  VrmReleaseFooterComponent,
  VrmReleaseParagraphComponent,
} from '../../../ui/releases/release';
import { VrmCalloutComponent } from '../../../ui/states/callout';

/** What each version brings, the newest first. A new minor version gets a section at the top of the template. */
@Component({
  selector: 'vrm-release-notes',
  imports: [
    VrmCalloutComponent,
    VrmModalFrame,
    VrmReleaseComponent,
    VrmReleaseFooterComponent,
    VrmReleaseHighlightComponent,
    VrmReleaseItemComponent,
    VrmReleaseParagraphComponent,
    VrmStateLabelComponent,
  ],
  templateUrl: './release-notes.modal.html',
  styles: `
    .column {
      max-width: 640px;
    }
    h3 {
      margin: var(--vrm-4) 0 0;
      font: var(--vrm-title);
      text-align: center;
    }
    .disclaimer {
      display: grid;
      gap: var(--vrm-3);
      padding-top: var(--vrm-3);
    }
    .disclaimer ul {
      margin: 0;
      padding-left: var(--vrm-5);
      list-style: disc;
    }
    .disclaimer p {
      margin: 0;
    }
    vrm-callout .button {
      display: flex;
      margin-left: auto;
    }
  `,
})
export default class VrmReleaseNotesModal {
  /** "automatic" if the notes opened by themselves: then they can be postponed. */
  readonly trigger = input<'manual' | 'automatic'>('manual');

  /**
   * Settings of this device, so having read the notes here says nothing about the user's other
   * devices.
   */
  private readonly device = inject(DeviceSettings);
  private readonly frame = inject(VerimoModal);
  protected readonly expandEmailDisclaimer = signal(false);

  /**
   * Stores the version before closing. What is kept is the full version, not just the major and
   * minor part that names a section.
   */
  protected markRead() {
    this.device.set('RELEASE_NOTES_APP_VERSION', settings.version);
    this.frame.close();
  }

  /**
   * Closes without storing anything, so the version recorded earlier stays as it was.
   */
  protected dismiss() {
    this.frame.close();
  }
}
