/*
 * Lets the user view, remove or replace the script of a medication, as a picture or a PDF. What is
 * shown comes from the form value if there is one, otherwise from the stored file, which is loaded
 * by its id. Adding or removing only sets the value; nothing is uploaded or deleted here, so that
 * is left to whoever saves the form.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { loaded } from '../../../core/helpers/loaded';
import { blobToDataUrl } from '../../../data/files/data-url';
import { FileService, FileToFetch } from '../../../data/files/file.service';
import { VrmIcon } from '../../../ui/components/icon';
import { ImageViewerService } from '../../../ui/components/image-viewer';
import { Control } from '../../../ui/controls/control';
import { VrmFileDropboxComponent } from '../../../ui/files/file-dropbox';
import { VrmFileItemComponent } from '../../../ui/files/file-item';
import { readPicture } from '../../../ui/files/picture';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { NewScript } from './prescription';

/**
 * Compared with the type of an added file as well as with that of the shown one, to keep PDFs away
 * from the picture handling.
 */
const PDF = 'application/pdf';

/** The picture of the script. Its value is the picture that replaces the stored one. */
@Component({
  selector: 'vrm-script-image',
  imports: [VrmFileDropboxComponent, VrmFileItemComponent, VrmIcon],
  template: `
    @if (shown(); as script) {
      <section class="card">
        <div class="card-head">
          <h3>Script Image</h3>
          @if (!disabled()) {
            <button
              type="button"
              class="icon-button"
              aria-label="Remove Script Image"
              (click)="value.set({ imageUrl: null })"
            >
              <vrm-icon name="delete" />
            </button>
          }
        </div>
        @if (script.contentType === pdf) {
          <vrm-file-item name="Script" [type]="pdf">
            <button type="button" class="button button-quiet" (click)="viewer.openFile(script)">Open</button>
          </vrm-file-item>
        } @else if (script.url; as url) {
          <button type="button" class="picture" (click)="viewer.openImageWithUrl(url, 'Medication Script')">
            <img alt="Medication Script" [src]="url" />
          </button>
        }
      </section>
    } @else if (!disabled() && !isComing()) {
      <vrm-file-dropbox
        #dropbox
        accept="jpg, png, pdf"
        defaultPictureFilename="script"
        dropboxLabel="Drag script image or pdf here"
        hideDropboxOnDrop
        showCameraButton
        (filesAdded)="add($event.addedFiles[0]!, dropbox)"
      />
    }
  `,
  styleUrl: './script-image.css',
})
export class VrmScriptImage extends Control<NewScript | null> {
  /**
   * Null means that nothing has changed, so the stored script stays. An object with a null
   * imageUrl means that it is removed, and one with a data URL that it is replaced.
   */
  readonly value = model<NewScript | null>(null);
  readonly fileId = input<string | null>();

  private readonly files = inject(FileService);
  private readonly overlay = inject(OverlayService);
  protected readonly viewer = inject(ImageViewerService);
  protected readonly pdf = PDF;
  /**
   * Its error matters too: if loading fails, isComing turns false and the dropbox appears instead
   * of nothing.
   */
  private readonly stored = loaded(this.fileId, (id) => this.files.getFileWithSignedUrl(id));
  protected readonly shown = computed((): FileToFetch | null | undefined => {
    const script = this.value();
    // Must test the object and not its imageUrl, or a script that was just removed would show up
    // again from the store.
    if (!script) return this.stored.value();
    const { imageUrl: url } = script;
    // The type is read from the data URL itself: "data:application/pdf;base64,…" gives
    // "application/pdf", which selects the file item in the template. The match is taken for
    // granted, so any other kind of URL in the value would throw here.
    return url ? { id: '', path: 'Script', url, contentType: /^data:([^;]*)/.exec(url)![1]! } : null;
  });

  /** While the stored picture is loading, no new one is asked for. */
  protected readonly isComing = computed(
    () => !this.value() && !!this.fileId() && !this.stored.value() && !this.stored.error(),
  );

  protected async add(file: File, dropbox: VrmFileDropboxComponent) {
    const content = await blobToDataUrl(file);
    // A PDF is kept as it was read, while anything else goes through readPicture, which may come
    // back without a result.
    const imageUrl = file.type === PDF ? content : await readPicture(content, this.overlay);
    // Without a picture the value stays as it was, and the dropbox is emptied for another try.
    // With one, shown has a script and the dropbox gives way to the card.
    if (imageUrl) this.value.set({ imageUrl });
    else dropbox.clearFiles();
  }
}
