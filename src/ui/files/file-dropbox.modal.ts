/*
 * Wraps the file dropbox in a modal and mirrors its list, which arrives anew with each
 * `fileChange`. Submit closes the modal with that list and is disabled while it is empty. The
 * frame's close event closes without a value, and Cancel goes through `leave`. Most inputs are
 * merely passed on to the dropbox.
 */
import { Component, inject, input, signal } from '@angular/core';
import { keepInput } from '../../core/device/unsaved-input';
import { VrmModalFrame } from '../overlay/modal-frame';
import { VerimoModal } from '../overlay/verimo-modal';
import { VrmFileDropboxComponent } from './file-dropbox';

/** Asks for files, and closes with them. */
@Component({
  selector: 'vrm-file-dropbox-modal',
  imports: [VrmFileDropboxComponent, VrmModalFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-modal-frame [title]="title()" (closeClicked)="shown.close()">
      <div class="column">
        @if (!hideDropboxOnDrop() || !files().length) {
          <p>Use the dropbox below to add your files.</p>
        }
        <vrm-file-dropbox
          [accept]="accept()"
          [browseButtonLabel]="browseButtonLabel()"
          [cameraButtonLabel]="cameraButtonLabel()"
          [dropboxLabel]="dropboxLabel()"
          [hideBrowseButton]="hideBrowseButton()"
          [hideDropboxOnDrop]="hideDropboxOnDrop()"
          [maxSize]="maxSize()"
          [multiple]="multiple()"
          [showCameraButton]="showCameraButton()"
          (fileChange)="files.set($event.files)"
        />
      </div>
      <button frame-action type="button" class="button button-outline" (click)="shown.leave()">Cancel</button>
      <button
        frame-action
        type="button"
        class="button button-main"
        [disabled]="!files().length"
        (click)="shown.close(files())"
      >
        Submit
      </button>
    </vrm-modal-frame>
  `,
  styles: `
    .column {
      display: grid;
      gap: var(--vrm-4);
    }
  `,
})
export default class VrmFileDropboxModal {
  readonly title = input('Add File');
  readonly accept = input<string | null>();
  readonly multiple = input(false);
  readonly maxSize = input<number | string | null>();
  /**
   * If left undefined, the dropbox picks its own text depending on `multiple`.
   */
  readonly dropboxLabel = input<string>();
  /**
   * Also hides the hint above the dropbox once there is a file.
   */
  readonly hideDropboxOnDrop = input(false);
  readonly hideBrowseButton = input(false);
  /**
   * The default is repeated here because a bound value, even undefined, replaces the dropbox's own
   * default.
   */
  readonly browseButtonLabel = input('Browse Files');
  readonly showCameraButton = input(false);
  readonly cameraButtonLabel = input('Take Picture');

  protected readonly shown = inject<VerimoModal<readonly File[]>>(VerimoModal);
  /**
   * A copy of the dropbox's list, which remains the owner: files are added and removed there.
   */
  protected readonly files = signal<readonly File[]>([]);

  constructor() {
    // Passed as a function, so the answer follows the list: true from the first file until the
    // last one is removed.
    keepInput(() => this.files().length > 0);
  }
}
