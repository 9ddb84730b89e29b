/*
 * Shows the facility's logo, or a drop box for a new one if there is none and the user may update
 * the facility. An uploaded picture is read and redrawn before it is sent; removing one asks
 * first. Neither method changes the view itself: the template depends on `logoFileId` of the
 * record passed in, and switches between picture and drop box when that changes.
 */
import { Component, inject, input, viewChild } from '@angular/core';
import type { FacilityRecord } from '../../../data/entities/records';
import { blobToDataUrl } from '../../../data/files/data-url';
import { FacilityProfilePageActions } from '../../../store/facility/facility-pages';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmPermissionDirective } from '../../../ui/directives/permission';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { dataUrlToFile } from '../../../ui/files/file-rules';
import { fileUrl } from '../../../ui/files/file-url';
import { readPicture } from '../../../ui/files/picture';
import { sender } from '../../../ui/forms/send';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/** The picture on the facility's documents. */
@Component({
  selector: 'vrm-facility-logo',
  imports: [VrmFileDropboxComponent, VrmInfoCardComponent, VrmMenuButtonComponent, VrmPermissionDirective],
  template: `
    <vrm-info-card title="Facility Logo">
      @if (facility().logoFileId) {
        <vrm-menu-button
          info-card-button
          label="More options for the logo"
          [options]="options"
          (optionSelected)="remove()"
        />
      }
      <div class="logo">
        @if (facility().logoFileId) {
          @if (url(); as url) {
            <img alt="Logo of the facility" [src]="url" />
          }
        } @else {
          <vrm-file-dropbox
            *vrmPermission="'facility.facilities.update'; else none"
            accept="image"
            hideDropboxOnDrop
            (fileChange)="upload($event.files[0])"
          />
          <ng-template #none><p class="soft">No logo</p></ng-template>
        }
      </div>
    </vrm-info-card>
  `,
  styles: `
    :host {
      display: block;
      margin-top: var(--vrm-4);
    }
    .logo {
      padding: 0 var(--vrm-4) var(--vrm-4);
    }
    img {
      display: block;
      max-width: 100%;
      max-height: 240px;
      margin: auto;
    }
  `,
})
export class VrmFacilityLogo {
  readonly facility = input.required<FacilityRecord>();

  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  /**
   * Not required, because the drop box exists only while there is no logo and the user has the
   * permission.
   */
  private readonly dropbox = viewChild(VrmFileDropboxComponent);
  /**
   * Takes a function rather than a value, so that the address can follow the record when the logo
   * changes.
   */
  protected readonly url = fileUrl(() => this.facility().logoFileId);
  /**
   * The only option, which is why the template calls `remove()` without looking at what was
   * selected.
   */
  protected readonly options: readonly MenuOption[] = [
    { id: 'delete', label: 'Remove Logo', icon: 'delete', danger: true, permission: 'facility.facilities.update' },
  ];

  /**
   * The chosen file becomes a data URL, then a redrawn picture, then a file named 'logo'. If no
   * file comes out of that, nothing is sent. The drop box is cleared in either case, so it is
   * ready for another try.
   */
  protected async upload(chosen: File | undefined) {
    // The template passes the first file of the drop box, which is undefined when its list is
    // empty.
    if (!chosen) return;
    // Read before the first `await`, so the logo goes to the facility for which it was chosen,
    // even if the input changes meanwhile.
    const { id } = this.facility();
    // reports print the logo: drawn anew, it is what its name says
    const file = dataUrlToFile(await readPicture(await blobToDataUrl(chosen), this.overlay), 'logo');
    if (file) await this.send((params) => FacilityProfilePageActions.uploadLogoFile({ id, file, params }));
    this.dropbox()?.clearFiles();
  }

  protected async remove() {
    const { id, logoFileId: fileId } = this.facility();
    const message = 'The logo image will be permanently deleted.';
    // The check on `fileId` also narrows its type, so the request below always names a file.
    if (!fileId || !(await this.overlay.confirm(message, { title: 'Remove Logo?', danger: true }))) return;
    // The file is removed by this action, while `logoFileId: null` in the changes clears the
    // reference to it. Both travel in one request.
    const params = { query: { $actions: [{ removeFile: { fileId } }] } };
    // `params` is spread last, so its query wins over one that `send` may supply.
    await this.send((more) =>
      FacilityProfilePageActions.removeLogoFile({ id, changes: { logoFileId: null }, params: { ...more, ...params } }),
    );
  }
}
