/*
 * Opens stored pictures and PDFs in modals. The service asks for a URL or a file record by id,
 * then hands the result to one of two views: the fullscreen picture component declared here, or a
 * separate viewer that shows a file with its name and actions. The methods that look something up
 * first also catch what goes wrong and show it as a message.
 */
import { Component, inject, Injectable, input } from '@angular/core';
import { FileService, FileToFetch } from '../../data/files/file.service';
import { OverlayService } from '../overlay/overlay.service';
import { VerimoModal } from '../overlay/verimo-modal';
import { VrmIcon } from './icon';

/** Shows one picture on the whole screen. */
@Component({
  selector: 'vrm-page-image-viewer',
  imports: [VrmIcon],
  template: `
    <button type="button" class="icon-button" aria-label="Close" (click)="shown.close()">
      <vrm-icon name="close" />
    </button>
    <img [src]="imgUrl()" [alt]="alt()" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      --vrm-focus: 3px solid #fff;
      background: #000;
      color: #fff;
    }
    .icon-button {
      align-self: flex-end;
      margin: var(--vrm-1);
    }
    img {
      flex: 1;
      min-height: 0;
      object-fit: contain;
    }
  `,
})
export class VrmPageImageViewerComponent {
  readonly imgUrl = input.required<string>();
  readonly alt = input('Picture');
  protected readonly shown = inject(VerimoModal);

  constructor() {
    // Passes the signal itself, not its value: inputs are not set yet while the constructor runs,
    // so `this.alt()` would give "Picture" here.
    this.shown.nameBy(this.alt);
  }
}

@Injectable({ providedIn: 'root' })
export class ImageViewerService {
  private readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);

  async openImageWithId(fileId: string, alt?: string) {
    try {
      const url = await this.files.getUrl(fileId);
      // Without a URL nothing opens and no message appears. The `await` keeps a failure to open
      // the modal inside this `try`.
      if (url) await this.openImageWithUrl(url, alt);
    } catch (error) {
      await this.overlay.showErrorMessage(error, { title: 'The picture could not be opened' });
    }
  }

  /** A stored picture on the whole screen, or a PDF with its name and actions. */
  async openPictureOrPdf(fileId: string, alt?: string) {
    try {
      const file = await this.files.getFileWithSignedUrl(fileId);
      // Only this exact content type goes to the file viewer. Whatever else is found is shown as a
      // picture.
      if (file?.contentType === 'application/pdf') await this.openFile(file);
      else if (file) await this.openImageWithUrl(file.url, alt);
    } catch (error) {
      await this.overlay.showErrorMessage(error, { title: 'The file could not be opened' });
    }
  }

  /** Opens a PDF or a picture, with its name and actions. */
  openFile(file: FileToFetch) {
    return this.openViewer({ file });
  }

  openFileWithId(fileId: string) {
    return this.openViewer({ fileId });
  }

  openImageWithUrl(imgUrl: string, alt?: string) {
    return this.overlay.showModal(VrmPageImageViewerComponent, { imgUrl, alt }, { size: 'fullscreen' });
  }

  private openViewer(inputs: object) {
    // Imported on demand, so the viewer's code is loaded only once somebody opens a file.
    const load = () => import('../files/file-viewer.modal');
    return this.overlay.showModal<Blob>(load, inputs, { size: 'xl' });
  }
}
